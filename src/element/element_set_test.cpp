/*
 * Checks an element set through lists of short text elements with bare numbers as tags. One set is
 * filled by sorted insertion, the others by plain appending, which keeps the order of the calls.
 * The cursor is state that insertions, forward searches and removals share, so the order of calls
 * within a test matters.
 */
#include "element/element_set.h"

#include <gtest/gtest.h>

#include "element/value_buffer.h"

namespace NUV_dicom {
namespace {

std::unique_ptr<iDDE> Text(TanTag tag, std::string_view text = "") {
  auto element = MakeElement(EncodingOf(TransferSyntaxKind::kExplicitLittle), tag, "LO");
  element->SetText(text);
  return element;
}

TEST(ElementSet, InsertsInTagOrderBehindEqualTags) {
  TanDDEItemValue set;
  for (const auto& [tag, text] : {std::pair{0xFFFFFFFFu, "e"}, {30, "c"}, {10, "a"}, {30, "d"}, {20, "b"}}) {
    set.Insert(Text(tag, text));
  }
  EXPECT_EQ(set.cursor(), 1);
  std::string texts;
  for (const iDDE& element : set) texts += element.AsText();
  EXPECT_EQ(texts, "abcde");
  EXPECT_EQ(set.Find(30)->AsText(), "c");
  EXPECT_EQ(set.IndexOf(25), -1);
  // Each value is one character padded to two bytes behind an 8-byte header: 5 * (8 + 2) = 50.
  EXPECT_EQ(set.GetEncodedLength(), 50u);
  EXPECT_THROW(set.At(5), std::out_of_range);
  EXPECT_THROW(set.RemoveAt(5), std::out_of_range);
}

TEST(ElementSet, ASearchEndsAtTheFirstGreaterTag) {
  TanDDEItemValue set;
  for (const TanTag tag : {10, 40, 20, 20, 20, 50}) set.Append(Text(tag));
  EXPECT_EQ(set.IndexOf(40), 1);  // halving would miss it
  EXPECT_EQ(set.IndexOf(20), -1);
  EXPECT_EQ(set.IndexOf(50), 5);
}

TEST(ElementSet, TheCursorOnlyMovesForwardAndFollowsRemovals) {
  TanDDEItemValue set;
  EXPECT_FALSE(set.FindForward(0));
  for (const TanTag tag : {10, 20, 30}) set.Append(Text(tag));
  set.set_cursor(0);
  EXPECT_EQ(set.FindIndexForward(20), 1);
  // Neither miss moves the cursor: tag 10 lies behind it, and for 25 the search meets 30.
  EXPECT_FALSE(set.FindForward(10) || set.FindForward(25));
  EXPECT_EQ(set.cursor(), 1);
  set.Delete(10);
  // Removing index 0 shifts tag 20 down, so the cursor must drop from 1 to 0 to stay on it.
  EXPECT_EQ(set.At(set.cursor()).Tag(), 20u);
  set.DeleteAt(1);
  set.DeleteAt(0);
  EXPECT_EQ(set.cursor(), -1);
  EXPECT_FALSE(set.RemoveAt(0));
}

TEST(ElementSet, TellsOfAnInvalidElement) {
  TanDDEItemValue set;
  set.Append(Text(10));
  auto broken = Text(20);
  broken->AsBuffer()->Invalidate("Broken.");
  set.Append(std::move(broken));
  EXPECT_EQ(set.ErrorText(), "Some elements is not initialized-Broken.");
  set.Append(Text(30));
  EXPECT_TRUE(set.IsValid());
  set.Delete(30);
  EXPECT_FALSE(set.IsValid());
  set.Delete(20);
  EXPECT_TRUE(set.IsValid());
}

}  // namespace
}  // namespace NUV_dicom
