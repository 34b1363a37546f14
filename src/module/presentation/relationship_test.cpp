/*
 * Loads a sequence of good and bad series, checks which survive a save, and then checks how a
 * change of UID affects the images.
 */
#include "module/presentation/relationship.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

constexpr TanTag kClass = 0x0008'1150;
constexpr TanTag kInstance = 0x0008'1155;

Attributes Series(const char* uid, const Attributes& image) {
  return {{tags::kSeriesInstanceUID, uid}, Sequence(tags::kReferencedImageSequence, {image})};
}

TEST(Relationship, ASeriesThatCannotBeReadLosesOnlyItself) {
  const Attributes image = {{kClass, "1.2"}, {kInstance, "3.4"}};
  const Attributes whole = Series("5.6", image);
  const Attributes without_images = {{tags::kSeriesInstanceUID, "7.8"}};
  // The second series has no UID and the last has an image without its class, so both are lost. A
  // series without images is complete and stays.
  const auto set = Loaded<ndl::ModuleNumber::kRelationship>(
      {Sequence(tags::kReferencedSeriesSequence,
                {whole, Series("", image), without_images, Series("9", Without(image, kClass))})});
  EXPECT_EQ(Saved(*set), Dumped({Sequence(tags::kReferencedSeriesSequence, {whole, without_images})}));

  auto& item = set->Front();
  // A refused UID must leave the images alone; only an accepted one drops them.
  EXPECT_FALSE(item.Set(""));
  EXPECT_EQ(item.ReferencedImages().Count(), 1);
  EXPECT_TRUE(item.Set("1.1"));
  EXPECT_EQ(item.ReferencedImages().Count(), 0);
}

}  // namespace
}  // namespace ndl_impl
