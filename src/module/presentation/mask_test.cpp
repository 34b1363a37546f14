/*
 * Checks mask items from loading to saving. The base attribute lists below are usable as they
 * stand; a case adds to one or overrides part of it with `+`, wraps it in the mask sequence and
 * loads it into a set. The tests then look at which image frames a mask applies to, how a viewing
 * mode passes between items, what is written back and what the setters refuse.
 */
#include "module/presentation/mask.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

using ndl::MaskOperation;

constexpr auto kModule = ndl::ModuleNumber::kMask;
constexpr TanTag kMode = tags::kRecommendedViewingMode;
constexpr TanTag kOperation = 0x0028'6101;
constexpr TanTag kRanges = 0x0028'6102;
constexpr TanTag kMasks = 0x0028'6110;
constexpr TanTag kAveraging = 0x0028'6112;
constexpr TanTag kShift = 0x0028'6114;
constexpr TanTag kOffset = 0x0028'6120;

const Attributes kAverage = {{kOperation, "AVG_SUB"}, {kMasks, "1\\2"}};
const Attributes kTID = {{kOperation, "TID"}, {kOffset, "2"}};
// This operation needs a range, because it counts backwards from the range's first frame.
const Attributes kReverse = {{kOperation, "REV_TID"}, {kOffset, "1"}, {kRanges, "5\\8"}};

Attributes Masks(std::vector<Attributes> masks) {
  return {Sequence(tags::kMaskSubtractionSequence, std::move(masks))};
}

// Frames passed to the calls count from 0, those in attributes from 1. With TID and offset 2,
// frame 2 takes 0, and frames 0 and 1 have nothing before them. The reverse with range 5 to 8 and
// offset 1 starts at frame 4 with 3 and goes down to 0 at frame 7. Averaging 4 frames ends at
// frame 6, since 6 to 9 are the last four. A frame that is itself a mask is left out.
TEST(Mask, FindsTheMaskOfEachFrame) {
  const struct {
    Attributes mask;
    Attributes changes;
    const char* want;  // for each of ten frames `GetMaskFrame`, or a dot where the mask doesn't apply
  } cases[] = {
      {kAverage, {}, "..11111111"},
      {kAverage, {{kAveraging, "4"}}, "..11111..."},
      {kAverage, {{kAveraging, "11"}}, ".........."},
      {kAverage, {{kMasks, "4"}, {kRanges, "5\\3\\9\\9"}}, "..4.4...4."},
      {kTID, {}, "..01234567"},
      {kTID, {{kOffset, "-2"}}, "23456789.."},
      {kTID, {{kRanges, "2\\4"}}, "..01......"},
      {kReverse, {}, "....3210.."},
      {kReverse, {{kOffset, "2"}}, "....210..."},
      {kAverage, {{kMasks, "1\\0\\3"}}, "no item"},
      {kAverage, {{kMasks, ""}}, "no item"},
      {kAverage, {{kRanges, "1\\2\\3"}}, "no item"},
      {kTID, {{kOffset, "0"}}, "no item"},
      {kTID, {{kOperation, "tid"}}, "no item"},
      {kTID, {{kShift, "0.5"}}, "no item"},
      {kReverse, {{kRanges, ""}}, "no item"},
  };
  for (const auto& c : cases) {
    const auto set = Loaded<kModule>(Masks({c.mask + c.changes}));
    std::string masks = set->IsEmpty() ? "no item" : "";
    // The emptiness test belongs in the condition: without an item there is no `Front` to ask.
    for (int frame = 0; frame < 10 && !set->IsEmpty(); ++frame) {
      masks +=
          set->Front().IsApplicable(frame, 10) ? std::to_string(set->Front().GetMaskFrame(frame, 10)) : ".";
    }
    EXPECT_EQ(masks, c.want) << Dumped(c.mask + c.changes);
  }
}

TEST(Mask, AViewingModeRulesTheItemsBehindItButNotTheNextFile) {
  // One set serves the three loads, so that a mode left over from an earlier file would show.
  TanDICOMObjectModuleSet<kModule> set;
  const auto modes = [&](const Attributes& attributes) {
    set.Load(FileWith(attributes));
    std::string letters;
    // The enum's value picks the letter: 0 is a dash, 1 is S and 2 is N.
    for (const auto& mask : set) letters += "-SN"[static_cast<int>(mask.GetRecommendedViewingMode())];
    return letters;
  };
  const auto in = [](const char* mode) { return kTID + Attributes{{kMode, mode}}; };
  // The first item has an empty mode and takes the file's SUB. The third has none and reads as N,
  // like the item before it and not like the file.
  EXPECT_EQ(modes(Masks({in(""), in("NAT"), kTID, in("SUB")}) + Attributes{{kMode, "SUB"}}), "SNNS");
  // The first item is N, not S, so the SUB that ended the last load is gone. An unknown text gives
  // a dash for its own item.
  EXPECT_EQ(modes(Masks({kTID, in("sub"), kTID})), "N-N");
  EXPECT_EQ(modes({{kMode, "SUB"}}), "");
}

TEST(Mask, SavesAllThatItRead) {
  const Attributes more = {
      {kAveraging, "3"}, {kShift, "0.5\\-1.25"}, {0x0028'6190, "why"}, {0x0028'9416, "40000"}};
  const Attributes once = {{kAveraging, "1"}};
  const Attributes file = Masks({kAverage + more, kTID + more, kReverse + once}) + Attributes{{kMode, "SUB"}};
  const auto set = Loaded<kModule>(file);
  EXPECT_EQ(set->Front().SubPixelShift().GetRowShift(), 0.5);
  // The target already holds NAT, which the saved SUB must replace.
  EXPECT_EQ(Saved(*set, {{kMode, "NAT"}}), Dumped(file));

  // The item added here has no operation, so saving fails, and the mode is written without a
  // sequence.
  set->Insert(ndl::kAtEnd);
  EXPECT_EQ(Saved(*set), "failed\n" + Dumped({{kMode, "SUB"}}));
}

TEST(Mask, TakesOnlyWhatItsOperationCanUse) {
  const std::uint16_t frames[] = {1, 2};
  TanMaskModuleImpl mask;
  EXPECT_FALSE(mask.SetAverageSubtraction({.operation = MaskOperation::kTID}, frames));
  EXPECT_FALSE(mask.SetTIDSubtraction({.operation = MaskOperation::kAverage}, 2));
  ASSERT_TRUE(mask.SetTIDSubtraction({.id = 5, .operation = MaskOperation::kTID, .explanation = u"why"}, 2));
  // The id and the explanation don't count in `Equals`, but the shift does, as the next check
  // shows.
  EXPECT_TRUE(mask.Equals({{.operation = MaskOperation::kTID}, 2}));
  EXPECT_FALSE(mask.Equals({{.operation = MaskOperation::kTID, .shift = {0, 0.5}}, 2}));

  // The constructor accepts a reverse TID without a range, yet asking it for a mask frame throws,
  // and the factory's copy comes out without an operation.
  const TanMaskModuleImpl without_range({.id = 5, .operation = MaskOperation::kReverseTID}, 1);
  EXPECT_THROW(without_range.GetMaskFrame(0, 10), std::out_of_range);
  EXPECT_EQ(ndl::TanMaskFactory::CreateCopy(without_range)->GetMaskOperation(), MaskOperation::kNone);
}

}  // namespace
}  // namespace ndl_impl
