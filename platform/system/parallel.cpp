#include "platform/system/parallel.h"

#include <algorithm>
#include <atomic>
#include <system_error>
#include <thread>
#include <vector>

#include "platform/system/thread_name.h"

namespace platform {
namespace {

// Nanoseconds: several times what it takes to start a thread.
constexpr std::int64_t kWorthAThread = 250'000;
// Neighbouring indices tend to read the same memory, but a core that others keep busy must not hold up the
// end with a long run of them.
constexpr std::int64_t kRunsPerThread = 8;

}  // namespace

void ParallelFor(std::int32_t count, std::int64_t cost, const std::function<void(std::int32_t)>& work) {
  static const std::int64_t cores = std::max(1u, std::thread::hardware_concurrency());
  const std::int64_t threads = std::clamp<std::int64_t>(count * cost / kWorthAThread, 1, cores);
  const std::int64_t run = std::max<std::int64_t>(count / (threads * kRunsPerThread), 1);
  std::atomic<std::int64_t> next = 0;
  const auto take_runs = [&] {
    for (std::int64_t first; (first = next.fetch_add(run)) < count;) {
      for (auto index = first; index < std::min<std::int64_t>(first + run, count); ++index) work(index);
    }
  };
  std::vector<std::jthread> helpers;
  try {
    while (std::ssize(helpers) < threads - 1) {
      helpers.emplace_back([&] {
        NameThread("dicom-helper");
        take_runs();
      });
    }
  } catch (const std::system_error&) {
    // The threads that could be started do it all.
  }
  take_runs();
}

}  // namespace platform
