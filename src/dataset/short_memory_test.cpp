// Memory runs out at every allocation in turn.
#include <gtest/gtest.h>

#include <cstdlib>
#include <new>

#include "dataset/factories.h"
#include "tests/wire.h"

namespace {

constexpr int kPlenty = -1;
// At 0 each further allocation is refused; a negative value means no limit. It is kept per thread,
// so allocations on other threads neither use up the count nor fail by it.
thread_local int allocations_left = kPlenty;

}  // namespace

[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
  if (allocations_left == 0) return nullptr;
  if (allocations_left > 0) --allocations_left;
  return std::malloc(size);
}
// Goes through the form above, so that both draw on the same count.
[[gnu::noinline]] void* operator new(std::size_t size) {
  if (void* memory = operator new(size, std::nothrow)) return memory;
  throw std::bad_alloc();
}
// Must match the malloc above. Freeing gives nothing back to the count, which is of allocations
// made and not of memory in use.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace NUV_dicom {
namespace {

using enum TransferSyntaxKind;

// How often `attempt` answers false before it has memory enough.
int Refusals(const auto& attempt) {
  // Lifts the limit on every way out, also by an exception, since the test framework allocates
  // too.
  struct Restore {
    ~Restore() { allocations_left = kPlenty; }
  } restore;
  // Allows one allocation more each round. An attempt that needs three fails with 0, 1 and 2 and
  // succeeds with 3, so 3 is returned.
  for (int refusals = 0;; ++refusals) {
    allocations_left = refusals;
    if (attempt()) return refusals;
    // The -1 makes the callers' check for more than 0 fail.
    if (allocations_left != 0) return -1;  // it fails for another reason
  }
}

TEST(ShortMemory, FactoriesAnswerNullOrFalse) {
  const std::string sequence = "0800 4011 'SQ' 0000 10000000 FEFF00E0 08000000  0800 6000 'CS' 0000";
  const Blob record = Wire(sequence);
  const Blob wire =
      Wire(sequence + "2800 0800 'IS' 0200 '2 ' E07F 1000 'OB' 0000 FFFFFFFF FEFF00E0 00000000" +
           "FEFF00E0 02000000 0102  FEFF00E0 02000000 0304  FEFFDDE0 00000000");
  const TanIODFactory holder(kRle);
  iIODFactory& sets = *holder.Get();
  TanIOD source;
  source.SetTransferSyntaxKind(kRle);
  ASSERT_TRUE(sets.ParseBuffer(source, wire, false));
  // Each attempt gets a new set, so nothing that a failed one left behind can help or disturb the
  // next.
  const auto into_new_set = [](const auto& fill) {
    return Refusals([&] {
      TanIOD target;
      return static_cast<bool>(fill(target));
    });
  };
  const TanDDESet* const sources[] = {&source};
  EXPECT_GT(into_new_set([&](TanIOD& target) { return sets.ParseBuffer(target, wire, false); }), 0);
  EXPECT_GT(into_new_set([&](TanIOD& target) { return sets.CopySet(target, source, false); }), 0);
  EXPECT_GT(into_new_set([&](TanIOD& target) { return sets.AddDDEsFromSets(target, sources); }), 0);

  const TanDDEFactory element_holder(kRle);
  iDDEFactory& elements = *element_holder.Get();
  const platform::Bytes fragments[] = {record};
  EXPECT_GT(Refusals([&] { return elements.MakeFromRecord(record); }), 0);
  EXPECT_GT(Refusals([&] { return elements.MakeFromDDE(source.At(0)); }), 0);
  EXPECT_GT(Refusals([&] { return elements.MakeItem(true); }), 0);
  // The text is too long for the usual small-string buffers, so it takes an allocation of its own.
  EXPECT_GT(Refusals([&] { return elements.MakeByTag(0x0010, 0x0010, "A name that needs room of its own"); }),
            0);
  EXPECT_GT(Refusals([&] { return elements.MakePixelDataFromFragments("OB", fragments); }), 0);
}

}  // namespace
}  // namespace NUV_dicom
