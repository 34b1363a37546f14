/*
 * Checks the sort keys of a record and the notices that a set gives. The fixture counts the
 * notices, and Add() appends a record with its VOI view switched on and resets the count, so that
 * a test sees just what its own steps cause.
 */
#include "stack/states/presentation_state_set.h"

#include <gtest/gtest.h>

namespace ndl {
namespace {

// Digits replace the latest date or time from the left, and the rest of it stays: "10" makes 9999
// into 1099, and the six digits of "10:15:30" leave the day at 31. Eight nines give the same keys
// as no text.
TEST(PresentationState, MakesSortKeysOfTheDigitsThatItIsGiven) {
  const struct {
    const char *text, *date_key, *time_key;
  } cases[] = {{"", "99991231", "235959.999999"},         {"99999999", "99991231", "235959.999999"},
               {"10", "10991231", "105959.999999"},       {"2024.02.30", "20240230", "202402.309999"},
               {"10:15:30", "10153031", "101530.999999"}, {"101530.123456789", "10153012", "101530.123456"}};
  TanStackViewPresentationState state;
  for (const auto& c : cases) {
    state.SetCreationDate(c.text).SetCreationTime(c.text);
    EXPECT_EQ(state.CreationDateKey, c.date_key);
    EXPECT_EQ(state.CreationTimeKey, c.time_key);
    EXPECT_EQ(state.CreationTime, c.text);
  }
}

class PresentationStateSet : public testing::Test {
 protected:
  PresentationStateSet() {
    window.SetLinearWindow(40, 400);
    table.SetTable8(std::array<std::uint8_t, 2>{1, 2}, 0);
  }

  TanStackViewPresentationState& Add(iDICOM_VOI_LUT* voi = nullptr) {
    auto& record = set.InsertPresentationState(kAtEnd);
    if (voi) record.LookupTables.VOILUT.Insert(*voi, kAtEnd);
    record.LookupTables.VOILUT.SetEnabled(true);
    // Switching on a table is itself reported, and that mustn't count.
    notices = 0;
    return record;
  }

  // Declared before the set, and so destroyed after it, because its views borrow them.
  iDICOM_VOI_LUT window, table;
  std::int32_t notices = 0;
  TanStackViewPresentationStateSet set{[this] { ++notices; }};
};

TEST_F(PresentationStateSet, SortsNewestFirstAndItsViewsStillReport) {
  const char* const records[][3] = {{"e", "20230101", "12"},
                                    {"a", "", ""},
                                    {"c", "20240101", "08"},
                                    {"d", "20240101", "08"},
                                    {"b", "20240101", "09"}};
  for (const auto& [label, date, time] : records)
    Add(&table).SetCreationDate(date).SetCreationTime(time).Label = label;

  std::string labels;
  for (auto& record : SortPresentationStates(set).Records) {
    labels += record.Label;
    record.LookupTables.VOILUT.SetEnabled(false);
  }
  // The record "a" has no date and gets the latest keys; "c" and "d" tie and keep their order.
  EXPECT_EQ(labels, "abcde");
  EXPECT_EQ(set.ActiveIndex, 0);
  EXPECT_EQ(notices, 5);
}

TEST_F(PresentationStateSet, AsksForANewFrameWhenTheSelectionChangesItsTables) {
  enum { kWindow, kOtherWindow, kBare, kTable, kRescaled };
  iDICOM_VOI_LUT other_window = window;
  iDICOM_MODALITY_LUT rescale;
  for (iDICOM_VOI_LUT* voi : {&window, &other_window, static_cast<iDICOM_VOI_LUT*>(nullptr), &table})
    Add(voi);
  // This modality LUT isn't switched on; that it is there is enough to need a frame on the way in
  // and out.
  Add().LookupTables.ModalityLUT.Insert(rescale, kAtEnd);
  // The other window differs from the first but is of the same kind, so it needs no frame. The
  // second kTable in a row is the active index already and returns at once.
  const std::pair<std::int32_t, bool> steps[] = {{kOtherWindow, false}, {kBare, false},    {kTable, true},
                                                 {kTable, false},       {kBare, true},     {kTable, true},
                                                 {kWindow, true},       {kRescaled, true}, {kBare, true}};
  for (const auto& step : steps) {
    SCOPED_TRACE(&step - steps);
    set.SelectPresentationState(step.first);
    EXPECT_EQ(set.ActiveIndex, step.first);
    EXPECT_EQ(std::exchange(notices, 0), step.second);
  }
  EXPECT_THROW(set.SelectPresentationState(kRescaled + 1), std::out_of_range);
  EXPECT_EQ(set.ActiveIndex, kBare);
}

}  // namespace
}  // namespace ndl
