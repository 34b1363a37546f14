// A host that does anything at all to two viewers. Nothing may crash, throw, hang or grow without end, and
// afterwards a reset view must look like a fresh one. It finds most under the sanitizers.
//
//   RANDOM_HOST_SEED=1000 RANDOM_HOST_SECONDS=1200 build/asan/bin/random_host_test
//
// plays that seed and the following ones for so long; without the seconds, only that seed.
#include <gtest/gtest.h>

#include <chrono>
#include <iostream>

#include "platform/system/swallowed.h"
#include "tests/random_host/play.h"
#include "tests/random_host/random_input.h"
#include "tests/random_host/watchdog.h"

namespace random_host {
namespace {

constexpr std::uint32_t kUsualSeeds = 3;
// Of the heap, once all viewers are gone: the dictionary, fonts and glyphs stay.
constexpr std::int64_t kMostBytesLeft = 64'000'000;

std::optional<std::uint32_t> Setting(const char* name) {
  const char* text = std::getenv(name);
  return text ? std::optional(std::stoul(text)) : std::nullopt;
}

void PlaySeed(std::uint32_t seed) {
  std::cout << "seed " << seed << std::endl;
  const Script script = RandomScript(seed);
  const std::string difference = Play(script);
  EXPECT_LT(HeapInUse(), kMostBytesLeft);
  if (difference.empty()) return;
  ADD_FAILURE() << "Seed " << seed << ": " << difference << "These steps are enough for that:";
  for (const Step& step : Shrink(script)) std::cout << "  " << Describe(step) << std::endl;
}

TEST(RandomHost, BreaksNothing) {
  setenv(platform::kSwallowNothingSetting, "1", true);
  using Clock = std::chrono::steady_clock;
  const auto first = Setting("RANDOM_HOST_SEED");
  const auto end = Clock::now() + std::chrono::seconds(Setting("RANDOM_HOST_SECONDS").value_or(0));
  const std::uint32_t last = first.value_or(kUsualSeeds);
  for (std::uint32_t seed = first.value_or(1); seed <= last || Clock::now() < end; ++seed) PlaySeed(seed);
}

}  // namespace
}  // namespace random_host
