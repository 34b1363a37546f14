/*
 * Checks that inserting and erasing leave the other members where they are, and which indices are
 * refused.
 */
#include "stack/info/visual_info_sets.h"

#include <gtest/gtest.h>

namespace NUV_image {
namespace {

TEST(VisualInfoSet, KeepsItsObjectsInOrder) {
  iVISUAL_DICOM_INFO_OBJECT_SET set;
  set.Resize(1);
  const auto* middle = &set.Front();
  const auto* last = &set.Insert(ndl::kAtEnd);
  const auto* first = &set.Insert(0);
  EXPECT_EQ(std::tuple(&set.Front(), &set.At(1), &set.Back()), std::tuple(first, middle, last));

  set.Erase(ndl::kAtEnd);
  set.Erase(0);
  EXPECT_EQ(&set.Back(), middle);
  EXPECT_THROW(set.At(1), std::out_of_range);
  EXPECT_THROW(set.Erase(1), std::out_of_range);
  // As a `std::size_t`, -1 is the largest value, so the upper bound refuses it too.
  EXPECT_FALSE(set.Find(1) || set.Find(-1));
}

}  // namespace
}  // namespace NUV_image
