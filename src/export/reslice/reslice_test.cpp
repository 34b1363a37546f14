/*
 * Tests the reconstruction component through its client, for the samples and for the size of a
 * slice, and the bytes of an MPR record. The component keeps its format, geometry and plane until
 * they are set again, so a test may change just one of them. Where `Create` fails the test ends at
 * once.
 */
#include <gtest/gtest.h>

#include "export/records/mpr_data.h"
#include "export/reslice/reconstruction_client.h"

namespace {

using namespace components;

TEST(Reconstruction, FindsTheLowestImageByTheStep) {
  NUV_image_reconstruction::TgbComImageSetsReconstructionClient client;
  ASSERT_TRUE(client.Create());
  IImageSetsReconstruction& component = *client.GetReconstructionInterface();
  platform::Size size;
  EXPECT_FALSE(component.GetSliceSize(size));

  const std::uint8_t first[] = {10, 20}, second[] = {30, 40};
  const void* const frames[] = {first, second, nullptr};
  component.SetVolumeFormat({.rows = 1, .columns = 2, .bits_allocated = 8, .images = 3, .lowest = 7});
  component.SetPlane({{0.5, 0, 2}, {1, 0, 0}, {0, 0, -1}, {0, 1, 0}});
  // Rows run from z = 4 down to 0, 1 mm apart. With step 2 the row at z = 1 mixes 10 and 30 to 20.
  // With step -2 the missing third image is the lowest, and its 7s come last.
  const std::pair<double, std::vector<std::uint16_t>> cases[] = {
      {2, {7, 7, 7, 7, 30, 40, 20, 30, 10, 20}},
      {-2, {10, 20, 20, 30, 30, 40, 7, 7, 7, 7}},
  };
  for (const auto& [step, wanted] : cases) {
    component.SetVolumeGeometry({{1, 1, 2}, {}, {0, 0, step}, {1, 0, 0}, {0, 1, 0}});
    ASSERT_TRUE(component.GetSliceSize(size));
    std::vector<std::uint16_t> slice(size.Area());
    EXPECT_TRUE(component.ComputeSlice(frames, SlabMode::kMiddle, 1, slice.data(), size));
    EXPECT_EQ(slice, wanted);
  }
  // The plane is itself coronal and has no line in that view.
  ViewLine line;
  EXPECT_FALSE(component.GetCoronalLine(line));
}

TEST(Reconstruction, RefusesASliceOfFarMorePixelsThanTheVolumeHasVoxels) {
  NUV_image_reconstruction::TgbComImageSetsReconstructionClient client;
  ASSERT_TRUE(client.Create());
  IImageSetsReconstruction& component = *client.GetReconstructionInterface();
  component.SetVolumeFormat({.rows = 32, .columns = 32, .images = 3});
  component.SetVolumeGeometry({{0.001, 1, 7000}, {}, {0, 0, 7000}, {1, 0, 0}, {0, 1, 0}});
  platform::Size size;
  component.SetPlane({{}, {1, 0, 0}, {0, 0, -1}, {0, 1, 0}});
  EXPECT_TRUE(component.GetSliceSize(size));
  // 31 steps of 0.001 mm across and 14000 of 1 mm down. The next plane would have 31001 columns,
  // some 434 million pixels for 3072 voxels.
  EXPECT_EQ(size, (platform::Size{32, 14001}));
  component.SetPlane({{}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}});
  EXPECT_FALSE(component.GetSliceSize(size));
}

TEST(MprData, IsReadBackWholeOrNotAtAll) {
  const NUV_pelorin::TanPixelMacro description{{.rows = 1}, "MONOCHROME2"};
  const NUV_pelorin::TanSecondaryMprData record{
      description, {{1, 2, 3}, {}, {}, 1, -2}, {5, 3}, {400, 40}, {1, 2, 3, 4}};
  const std::vector<std::uint8_t> bytes = record.Write();
  EXPECT_EQ(bytes.size(), 164u);

  NUV_pelorin::TanSecondaryMprData read;
  // Every shorter piece has to be refused, and what the failed reads leave in the record mustn't
  // show after the whole one.
  for (std::size_t size = 0; size <= bytes.size(); ++size) {
    platform::ByteCursor cursor({bytes.data(), size});
    EXPECT_EQ(read.Read(cursor), size == bytes.size()) << size;
  }
  EXPECT_EQ(read.Write(), bytes);
  // Sources start at 5 and there are 3: 5 + 2 = 7, and index 3 is past the end.
  EXPECT_EQ(read.sources.GetSourceIndex(2), 7);
  EXPECT_EQ(read.sources.GetSourceIndex(3), -1);
}

}  // namespace
