/*
 * Checks the views of a presentation state on their own, without a record or an image. Plain
 * characters serve as items where just identity, index and switch matter. Lookup tables and masks
 * come from module sets, which are declared before the views that list them.
 */
#include "stack/states/stack_view.h"

#include <gtest/gtest.h>

#include "module/presentation/voi_lut.h"
#include "stack/states/lookup_table_view.h"
#include "stack/states/mask_operations.h"

namespace ndl_impl {
namespace {

using ndl::kAtEnd;

TEST(StackView, KeepsItsActiveIndexWhileItemsComeAndGo) {
  char a = 'a', b = 'b';
  TanStackViewActiveTemplateContainer<char> view;
  EXPECT_THROW(view.GetActive(), std::out_of_range);
  EXPECT_THROW(view.SetActiveIndex(0), std::out_of_range);

  view.Insert(a, kAtEnd);
  // The first item set the index to 0 and it stays there, so the item put in front becomes the
  // active one.
  view.Insert(b, 0);
  EXPECT_EQ(&view.GetActive(), &b);
  EXPECT_FALSE(view.IsShown());

  view.SetActiveIndex(1);
  // Leaves index 1 in a list of one item, so GetActive() throws although the view isn't empty.
  view.Erase(kAtEnd);
  EXPECT_EQ(&view.Back(), &b);
  EXPECT_THROW(view.GetActive(), std::out_of_range);
  view.Erase(0);
  EXPECT_EQ(view.GetActiveIndex(), -1);
}

TEST(StackView, IsCopiedAndComparedWithItsSwitches) {
  char a = 'x', twin = 'x';
  TanStackViewActiveTemplateContainer<char> view, other;
  const auto empty = view;
  view.Insert(a, kAtEnd);
  view.Insert(a, kAtEnd);
  view.SetActiveIndex(1);
  view.SetEnabled(true);
  other.Assign(view);
  EXPECT_TRUE(other.IsShown() && other.Equals(view));
  other.SetActiveIndex(0);
  EXPECT_FALSE(other.Equals(view));
  other = view;
  other.Erase(0);
  // Both views now have two items, index 1 and the switch on. They differ just in the address of
  // the first item, whose value is the same.
  other.Insert(twin, 0);
  EXPECT_FALSE(other.Equals(view));

  other.Assign(empty);
  // Equals() takes the left switch as it is and the right one through IsShown(), so the two
  // directions differ.
  EXPECT_TRUE(empty.Equals(other));
  EXPECT_FALSE(other.Equals(empty));  // it is still switched on
  other.AssignFrom(empty);
  EXPECT_TRUE(other.Equals(empty));
}

TEST(LookupTableView, CallsBackOnlyWhenATableComesIntoUseOrLeavesIt) {
  TanDICOMObjectModuleSet<ndl::ModuleNumber::kVOILUT> set;
  set.Insert(kAtEnd).SetLinearWindow(40, 400);
  set.Insert(kAtEnd).SetSigmoidWindow(12, 40, 400);
  set.Insert(kAtEnd).SetTable8(std::array<std::uint8_t, 2>{1, 2}, 0);
  constexpr std::int32_t kTable = 2;
  // Each step sets the index first and the switch second. Going from the table to item 0 counts
  // once, as the table leaves; choosing the table while the switch is off counts nothing.
  const struct {
    std::int32_t index;
    bool enabled;
    std::int32_t calls;
  } steps[] = {{1, true, 0},      {1, false, 0},     {kTable, false, 0},
               {kTable, true, 1}, {kTable, true, 0}, {kTable, false, 1},
               {kTable, true, 1}, {0, true, 1},      {kTable, true, 1}};
  TanDICOMStackViewLookupTablesImpl<ndl::iDICOM_VOI_LUT> view;
  std::vector<const void*> seen;
  // Reads the view during the call, so its new state must be in place before the callback runs.
  view.SetCallback([&] { seen.push_back(view.GetTableInUse()); });
  view.SetFromModuleSet(set);
  for (const auto& step : steps) {
    SCOPED_TRACE(&step - steps);
    view.SetActiveIndex(step.index);
    view.SetEnabled(step.enabled);
    const void* in_use = step.enabled && step.index == kTable ? &set.Back() : nullptr;
    EXPECT_EQ(std::exchange(seen, {}), std::vector(step.calls, in_use));
  }
  EXPECT_THROW(view.SetActiveIndex(3), std::out_of_range);
  EXPECT_EQ(view.GetActiveIndex(), kTable);
}

class MaskView : public testing::Test {
 protected:
  MaskView() {
    using enum ndl::MaskOperation;
    masks.Insert(kAtEnd).SetAverageSubtraction(
        {.operation = kAverage, .viewing_mode = ndl::ViewingMode::kSubtracted, .averaging = 1},
        std::array<std::uint16_t, 4>{5, 7, 7, 7});
    masks.Insert(kAtEnd).SetTIDSubtraction({.operation = kTID, .averaging = 1}, 2);
    view.SetFromModuleSet({masks, 10, 8});
  }

  TanDICOMObjectModuleSet<ndl::ModuleNumber::kMask> masks;
  TanDICOMPresentationStateMaskOperations view;
};

TEST_F(MaskView, TellsTheMaskFramesOfItsFrame) {
  // Frame numbers count from 1 and indices from 0: 5, 7, 7, 7 become one 4 and three 6. For frame
  // 8, an offset of 2 gives 8 - 2 = 6.
  const auto average = view.Front().MaskFrames(), offset = view.Back().MaskFrames();
  EXPECT_EQ(std::tuple(average.Count(), average.Front(), average.Back()), std::tuple(4, 4, 6));
  EXPECT_EQ(average.Weights(), (std::map<std::int32_t, std::uint32_t>{{4, 1}, {6, 3}}));
  EXPECT_EQ(std::tuple(offset.Count(), offset.FrameAt(5)), std::tuple(1, 6));
  EXPECT_TRUE(view.Front().IsSubtractionEnabled() && !view.Back().IsSubtractionEnabled());
  EXPECT_EQ(ndl::MASK_OBJECT_CONTAINER(masks, 10, 4).Count(), 1);  // a mask frame itself

  EXPECT_TRUE(view.Front().Shift().Set(0, 0));
  EXPECT_TRUE(view.Front().Shift().SetRowShift(1.5));
  // A shift that is set through the view ends up in the item of the module set.
  EXPECT_EQ(masks.Front().SubPixelShift(), TanSubPixelShiftImpl(0, 1.5));
}

TEST_F(MaskView, OwnsItsObjectsAndStartsAnewWithEachChange) {
  const auto second = view.Back();
  view.SetActiveIndex(1);
  view.SetEnabled(false);
  auto copy = view;
  view.Clear();
  // The copy is switched on and at index 0, though the original was off and at 1.
  EXPECT_TRUE(copy.IsShown() && copy.GetActiveIndex() == 0 && copy.Back() == second);

  copy.SetActiveIndex(1);
  // Inserts an item of the view itself. The index falls back from 1 to 0, where the second mask
  // now is; at 1 there would be the first.
  copy.Insert(copy.Back(), 0);
  copy.AssignFrom(copy);
  EXPECT_TRUE(copy.Count() == 3 && copy.GetActive() == second);
  copy.Erase(0);
  copy.Erase(0);
  EXPECT_EQ(copy.GetActive(), second);
  copy.Erase(kAtEnd);
  EXPECT_TRUE(copy.IsEmpty() && copy.GetActiveIndex() == -1);
}

}  // namespace
}  // namespace ndl_impl
