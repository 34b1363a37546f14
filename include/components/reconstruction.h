// The reconstruction component: slices along any plane through a stack. For one thread at a time.
//
// Points are in mm from the first pixel of the lowest image: x along a row, y along a column, and z along
// their cross product. The volume is the box around the centres of all voxels. Where the step also leads
// along x or y, as with a tilted gantry, it is larger than an image.
#pragma once

#include <cstdint>

#include "include/components/vector.h"
#include "include/components/volume.h"
#include "platform/com/com.h"
#include "platform/geometry.h"

namespace components {

inline constexpr char kReconstructionLibrary[] = "ReconProvider.dll";
inline constexpr platform::Guid CLSID_ImageSetsReconstruction{
    0x7C1E52B4, 0x3A9D, 0x4F60, {0x9B, 0x27, 0x61, 0xD8, 0x0E, 0x45, 0xA3, 0xF9}};

struct StackFormat {
  std::int32_t rows = 0;
  std::int32_t columns = 0;
  std::int32_t bits_allocated = 16;
  std::int32_t bits_stored = 16;
  std::int32_t images = 0;
  std::int32_t lowest = 0;  // for pixels outside the volume
};

// Of the step, only the part along z is taken from the spacing. When it runs against z, the last image is the
// lowest.
struct StackGeometry {
  Vector spacing{};  // between columns, rows and slices
  Vector origin{};
  Vector slice_step{};
  Vector row_direction{};
  Vector column_direction{};
};

// The directions are of length 1, and at right angles.
struct CuttingPlane {
  Vector centre{};
  Vector right{};
  Vector down{};
  Vector normal{};
};

// Two points, by the two axes of a view in the order x, y, z.
struct ViewLine {
  double u1 = 0, v1 = 0, u2 = 0, v2 = 0;
};

// How far it is from a plane's centre to the end of the volume, along its normal and against it.
struct PlaneRange {
  double positive = 0;
  double negative = 0;
};

// Every question is answered with false until format and geometry describe a volume that it can read.
class IImageSetsReconstruction : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId{
      0xD04B96E1, 0x58C2, 0x4A7B, {0x86, 0x3F, 0xB2, 0x19, 0x7A, 0xE0, 0x5D, 0x4C}};

  virtual void SetVolumeFormat(const StackFormat& format) = 0;
  virtual void SetVolumeGeometry(const StackGeometry& geometry) = 0;
  virtual void SetPlane(const CuttingPlane& plane) = 0;
  // Where the plane cuts the view across x, y or z that goes through its centre. False when they are
  // parallel.
  virtual bool GetSagittalLine(ViewLine& line) = 0;
  virtual bool GetCoronalLine(ViewLine& line) = 0;
  virtual bool GetAxialLine(ViewLine& line) = 0;
  virtual bool GetPlaneRange(PlaneRange& range) = 0;
  // As wide and high as the volume looks from the normal, in pixels as large as those of the images.
  virtual bool GetSliceSize(platform::Size& size) = 0;
  // The slab about the plane's centre, top row first, interpolated between the eight nearest voxels. There is
  // a frame for each image, bottom row first, or null where one is missing.
  virtual bool ComputeSlice(const void* const* frames, SlabMode mode, double thickness, std::uint16_t* output,
                            platform::Size size) = 0;
  // Does nothing, and keeps the next operation in its place.
  virtual void Reserved() = 0;
  // Whether samples of 16 bits have a sign, in frames and slices alike.
  virtual void SetSignedOutput(bool is_signed) = 0;

 protected:
  ~IImageSetsReconstruction() = default;
};

}  // namespace components
