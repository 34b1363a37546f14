/*
 * Checks the alignment, zero filling and refusal of regions, and that a `PageSupply` working on
 * another thread leaves written bytes alone.
 */
#include "platform/system/memory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <span>

#include "platform/system/page_supply.h"

namespace platform {
namespace {

TEST(Memory, RegionsAreAlignedAndZero) {
  // One byte more than whole pages, an alignment greater than a page, and a size that asks for
  // large pages.
  const struct {
    std::uint64_t size, alignment;
  } cases[] = {{3 * PageSize() + 1, 1}, {3 * PageSize(), 1 << 20}, {kLargePageSize + 5, 1}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.size);
    const std::span bytes(static_cast<std::uint8_t*>(AllocateRegion(c.size, c.alignment)), c.size);
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(bytes.data()) % c.alignment, 0u);
    EXPECT_EQ(std::ranges::count(bytes, 0), c.size);
    std::ranges::fill(bytes, 1);
    FreeRegion(bytes.data(), c.size);
  }
}

TEST(Memory, PagesSuppliedAheadKeepWhatWasWritten) {
  constexpr std::uint64_t kSize = 3 * kLargePageSize + 5;
  const std::span bytes(static_cast<std::uint8_t*>(AllocateRegion(kSize)), kSize);
  {
    // The inner block ends the supply, and so joins its thread, before the bytes are counted and
    // unmapped.
    PageSupply supply;
    supply.Start(bytes);
    std::ranges::fill(bytes, 1);
    // Goes over pages that are already written, which must not be cleared again.
    supply.Start(bytes);
  }
  EXPECT_EQ(std::ranges::count(bytes, 1), kSize);
  FreeRegion(bytes.data(), kSize);
}

TEST(Memory, AnswersNullForWhatCannotBeHad) {
  // The first and last are refused before any mapping is tried; 2^60 passes that check, and `mmap`
  // turns it down as more than the address space holds.
  for (const std::uint64_t size : {std::uint64_t{0}, std::uint64_t{1} << 60, UINT64_MAX}) {
    EXPECT_EQ(AllocateRegion(size), nullptr);
  }
}

}  // namespace
}  // namespace platform
