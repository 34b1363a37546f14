/*
 * Checks how image references are read, compared and changed, and how their collection treats
 * indices. Reading is tested from whole sequences, with the result described as text or as
 * "refused". The last test uses the reference list as an example of the collection.
 */
#include "module/referenced_images.h"

#include <gmock/gmock.h>

#include "tests/data_sets.h"
#include "tests/modules/fields.h"

namespace ndl_impl {
namespace {

using testing::StrEq;
using testing::ThrowsMessage;

constexpr TanTag kClass = 0x0008'1150;
constexpr TanTag kInstance = 0x0008'1155;
constexpr TanTag kFrames = 0x0008'1160;

const Attributes kImage = {{kClass, "1.2"}, {kInstance, "3"}};

TEST(ReferencedImages, AreReadCompletelyOrNotAtAll) {
  // An empty item is passed over, and an image without frame numbers gets frame 0. Where a later
  // item is bad, the sound one before it is lost too. The UID of 200 digits exceeds the limit of
  // 128.
  const struct {
    std::vector<Attributes> items;
    const char* want;
  } cases[] = {
      {{}, ""},
      {{{}, kImage}, R"( image="3",0)"},
      {{kImage + Attributes{{kFrames, "1\\ \\3"}}}, R"( image="3",1 image="3",3)"},
      {{kImage, kImage + Attributes{{kFrames, ""}}}, "refused"},
      {{kImage, kImage + Attributes{{kFrames, "-1"}}}, "refused"},
      {{kImage + Attributes{{kInstance, std::string(200, '1')}}}, "refused"},
      {{kImage, Without(kImage, kClass)}, "refused"},
      {{kImage, {{kClass, "1.2"}, {kFrames, " \\ "}}}, "refused"},
  };
  for (const auto& c : cases) {
    const auto file = FileWith({Sequence(tags::kReferencedImageSequence, c.items)});
    ndl::ReferencedImageList images;
    const bool read = ReadReferencedImageSequence(AttributeReader(&file.GetContent()), images);
    EXPECT_EQ((read ? "" : "refused") + Describe(images), c.want) << Dump(file.GetContent());
  }
}

TEST(ReferencedImages, FrameZeroStandsForEveryFrame) {
  // Frame 0 matches from both sides, whether it is in the list or in the reference looked for. The
  // class UID must still agree.
  const ndl::ReferencedImageList images({{"1.2", "all", 0}, {"1.2", "one", 4}});
  EXPECT_TRUE(images.Contains({"1.2", "all", 7}));
  EXPECT_TRUE(images.Contains({"1.2", "one", 0}));
  EXPECT_TRUE(images.Contains({"1.2", "one", 4}));
  EXPECT_FALSE(images.Contains({"1.2", "one", 3}));
  EXPECT_FALSE(images.Contains({"1.3", "all", 0}));
}

TEST(ReferencedImages, RefusedValuesChangeNothing) {
  TanImageSOPInstanceReferenceMacro image;
  image.Assign(TanSOPUIDPair("1.2", "3"));
  // A negative frame and a missing class UID are refused, and the reference still names frame 1 of
  // "3".
  EXPECT_FALSE(image.Set("1.2", "4", -1));
  EXPECT_FALSE(image.Set("", "4"));
  EXPECT_EQ(Describe(ndl::ReferencedImageList({image})), R"( image="3",1)");
  // Assigning an empty pair, unlike a refused Set, does clear the reference.
  image.Assign(TanSOPUIDPair());
  EXPECT_EQ(image.GetFrameNumber(), -1);
}

TEST(Collection, AWrongIndexChangesNothing) {
  ndl::ReferencedImageList images;
  images.Erase(ndl::kAtEnd);
  EXPECT_THAT([&] { images.Back(); }, ThrowsMessage<std::out_of_range>(StrEq("out-of-bounds")));
  // Insert adds an item with nothing in it, and a list of nothing else still counts as empty.
  images.Insert(0);
  EXPECT_TRUE(images.IsEmpty());
  images.Insert(0).Set("1.2", "first");
  images.Insert(1).Set("1.2", "second");
  // The list has three items by now, so 4 lies beyond its end. Insert throws for both indices,
  // while Erase ignores them.
  for (const std::int32_t index : {4, -2}) {
    EXPECT_THAT([&] { images.Insert(index); }, ThrowsMessage<std::out_of_range>(StrEq("vector")));
    images.Erase(index);
  }
  images.Erase(ndl::kAtEnd);
  EXPECT_EQ(Describe(images), R"( image="first",1 image="second",1)");
}

}  // namespace
}  // namespace ndl_impl
