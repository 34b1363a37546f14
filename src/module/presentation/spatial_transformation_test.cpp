/*
 * Checks how a rotation with a flip is read from attributes, saved over older ones, and set from
 * other items. The first test sends each data set through Loaded and Saved; the second works on
 * items in memory and looks at the error they keep.
 */
#include "module/presentation/spatial_transformation.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

Attributes Turned(const char* rotation, const char* flip) {
  return {{tags::kImageHorizontalFlip, flip}, {0x0070'0042, rotation}};
}

TEST(SpatialTransformation, IsReadAndSavedOverTheOldOne) {
  const Attributes old = Turned("180", "?");
  // Only a capital "Y" flips, so "y" is saved as "N". An angle of 45 or a blank value gives
  // nothing to save, and the old attributes stay.
  const std::pair<Attributes, Attributes> cases[] = {
      {Turned("90", "Y"), Turned("90", "Y")},
      {Turned("0", "N"), Turned("0", "N")},
      {Turned("270", "y"), Turned("270", "N")},
      {Turned("45", "Y"), old},
      {Turned("90", ""), old},
      {Turned("", "Y"), old},
  };
  for (const auto& [read, want] : cases) {
    EXPECT_EQ(Saved(*Loaded<ndl::ModuleNumber::kSpatialTransformation>(read), old), Dumped(want));
  }
}

TEST(SpatialTransformation, TakingAnEmptyOneIsAnError) {
  TanSpatialTransformation empty, item(90, true);
  EXPECT_FALSE(empty.Set(TanSpatialTransformation::kUnset, true));
  // Taking an empty item also empties the taker, and the error stays with it, not with its copy.
  EXPECT_FALSE(item.SetFrom(empty));
  EXPECT_TRUE(item.IsEmpty());
  EXPECT_FALSE(item.GetHorizontalFlip());
  EXPECT_EQ(item.GetLastError(), "spatial-transformation-initialization-error");
  EXPECT_EQ(ndl::TanSpatialTransformationFactory::CreateCopy(item)->GetLastError(), "");
  EXPECT_EQ(item.Assign({45, false}).GetLastError(), "");
  EXPECT_FALSE(ndl::TanSpatialTransformationFactory::Create(TanSpatialTransformation::kUnset, false));
}

}  // namespace
}  // namespace ndl_impl
