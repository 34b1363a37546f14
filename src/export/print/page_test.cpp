/*
 * Checks FitPageSize against both limits, both orientations and a page that zoom reduces to
 * nothing.
 */
#include "export/print/page.h"

#include <gtest/gtest.h>

namespace NUV_image {
namespace {

TEST(Page, FollowsTheImageWithinWhatAPrinterCanUse) {
  const struct {
    const char* name;
    platform::Size image;
    double zoom;
    platform::Size page, want;
  } cases[] = {
      {"at most twice the image", {512, 512}, 1, {1600, 1200}, {1364, 1024}},
      {"standing", {512, 512}, 1, {1200, 1600}, {1024, 1364}},
      {"never small", {64, 64}, 2, {400, 300}, {1024, 770}},
      {"never huge", {4000, 4000}, 0.1, {800, 400}, {3072, 1536}},
      {"nothing left", {512, 512}, 10, {8, 8}, {}},
  };
  // In the first case 1200 is cut to 1024, twice the image; 1600 follows to 1365 and is made even,
  // 1364.
  for (const auto& c : cases) EXPECT_EQ(FitPageSize(c.image, c.zoom, c.page), c.want) << c.name;
}

}  // namespace
}  // namespace NUV_image
