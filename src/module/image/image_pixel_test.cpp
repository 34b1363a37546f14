/*
 * Checks how pixel descriptions are read from a data set, saved to one and set by hand. Each test
 * starts from the same complete grey description and changes parts of it. Items that were read are
 * compared through the text of `Describe`, saved ones through a dump of the whole data set, so
 * that leftover attributes show up too.
 */
#include "module/image/image_pixel.h"

#include <gmock/gmock.h>

#include "tests/data_sets.h"
#include "tests/modules/image.h"

namespace ndl_impl {
namespace {

constexpr auto kModule = ndl::ModuleNumber::kImagePixel;
constexpr TanTag kAspectRatio = 0x0028'0034;

const Attributes kGrey = {{tags::kSamplesPerPixel, "1"},
                          {tags::kPhotometricInterpretation, "MONOCHROME2"},
                          {tags::kRows, "3"},
                          {tags::kColumns, "4"},
                          {tags::kBitsAllocated, "16"},
                          {tags::kBitsStored, "12"},
                          {tags::kHighBit, "11"},
                          {tags::kPixelRepresentation, "0"}};

TEST(ImagePixel, ReadsOnlyAWholeDescription) {
  // Dropping a single one of these attributes must leave no item at all, rather than one with an
  // unset value.
  for (const Attribute& needed : kGrey)
    EXPECT_TRUE(Loaded<kModule>(Without(kGrey, needed.tag))->IsEmpty()) << needed.tag;
  // A ratio of 3\2 gives 1.5, while 0\0 or three values give 1, and 1\0 spoils the item. Padding
  // follows the sign of the pixels: -1 becomes 65535 for unsigned ones, and 65535 becomes -1 for
  // signed ones. With no range limit, the limit equals the padding value.
  const struct {
    Attributes changes;
    const char* want;  // null: no item
  } cases[] = {
      {{{tags::kPhotometricInterpretation, " PALETTE COLOR "}}, "\"PALETTE COLOR\""},
      {{{tags::kPhotometricInterpretation, "monochrome2"}}, nullptr},
      {{{tags::kPhotometricInterpretation, "RGB"}}, nullptr},
      {{{tags::kPhotometricInterpretation, "RGB"}, {tags::kPlanarConfiguration, "1"}}, "planar=1"},
      {{{tags::kRows, ""}}, nullptr},
      {{{tags::kBitsAllocated, "1"}}, nullptr},
      {{{kAspectRatio, "3\\2"}}, "aspect=1.5"},
      {{{kAspectRatio, "0\\0"}}, "aspect=1"},
      {{{kAspectRatio, "3\\2\\1"}}, "aspect=1"},
      {{{kAspectRatio, "1\\0"}}, nullptr},
      {{{tags::kPixelPaddingValue, "-1", "SS"}}, "padding=65535,65535"},
      {{{tags::kPixelRepresentation, "1"},
        {tags::kPixelPaddingValue, "65535"},
        {tags::kPixelPaddingRangeLimit, "7"}},
       "padding=-1,7"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(Dumped(c.changes));
    const auto set = Loaded<kModule>(kGrey + c.changes);
    // An assertion, because `Front` below needs an item.
    ASSERT_EQ(set->IsEmpty(), c.want == nullptr);
    if (c.want) {
      // The space added to both sides ends the match at a whole word, so `aspect=1` isn't found in
      // `aspect=1.5`.
      EXPECT_THAT(Describe(set->Front()) + ' ', testing::HasSubstr(std::string(c.want) + ' '));
    }
  }
}

TEST(ImagePixel, SavesRatioAndPaddingOnlyWhenItHasThem) {
  const Attributes odd = kGrey + Attributes{{tags::kPixelRepresentation, "1"},
                                            {kAspectRatio, "4\\3"},
                                            {tags::kPixelPaddingValue, "-5", "SS"}};
  // The ratio is saved over 1000, so 4\3 comes back as 1333\1000. The limit is written even where
  // it was only derived from the padding value.
  EXPECT_EQ(
      Saved(*Loaded<kModule>(odd)),
      Dumped(odd + Attributes{{kAspectRatio, "1333\\1000"}, {tags::kPixelPaddingRangeLimit, "-5", "SS"}}));
  // Saving over a data set that has a ratio and padding must remove both.
  EXPECT_EQ(Saved(*Loaded<kModule>(kGrey), odd), Dumped(kGrey));
}

TEST(ImagePixel, SetRefusesLoudlyAndLeavesThePadding) {
  TanImagePixelMacro item = Loaded<kModule>(kGrey)->Front();
  const TanImagePixelMacro unpadded = item;
  item.PixelPadding().Set(1, 2);
  // `{}` holds only unset values. The refusal must leave the old values in place, which the next
  // line checks.
  EXPECT_THROW(item.Set({}), std::runtime_error);
  EXPECT_TRUE(item.Equals(unpadded));
  EXPECT_TRUE(item.Set(unpadded.Values()));
  EXPECT_EQ(item.PixelPadding(), TanPixelPadding(1, 2));
}

}  // namespace
}  // namespace ndl_impl
