// The request for a new stack, and the snapshot from which a host lets its user plan one. Little endian.
#pragma once

#include <cstdint>

namespace NUV_image {

#pragma pack(push, 1)

// Behind it stands the job's folder, with a zero at its end.
struct StackCreationRequest {
  double first_extent = 0;  // mm to the two sides of the plane
  double second_extent = 0;
  double spacing = 0;  // must be above 0, but the step follows from the extents
  std::int32_t count = 0;
};
static_assert(sizeof(StackCreationRequest) == 28);

// A snapshot is this, a picture of the plane, and two pictures of views, each with its line behind it.
struct SnapshotHeader {
  double thickness = 0;             // of the slab, in mm
  double view_pixel_sizes[2] = {};  // mm
};
static_assert(sizeof(SnapshotHeader) == 24);

enum class SnapshotPlane : std::int32_t { kUnknown, kAxial, kCoronal, kSagittal };

// Behind it stand three equal bytes for each pixel, the top row first, without padding.
struct SnapshotPictureHeader {
  SnapshotPlane plane = SnapshotPlane::kUnknown;
  std::int32_t height = 0;
  std::int32_t width = 0;
};
static_assert(sizeof(SnapshotPictureHeader) == 12);

// In pixels of the picture.
struct SnapshotLine {
  double x1 = 0, y1 = 0, x2 = 0, y2 = 0;  // x1 <= x2
  double range1 = 0, range2 = 0;          // how far the plane can move to its two sides
};
static_assert(sizeof(SnapshotLine) == 48);

#pragma pack(pop)

}  // namespace NUV_image
