/*
 * Cuts a plane or slab of any slant out of a stack of slices, behind a COM interface. The setters
 * just store what they are given; each query builds a new `Volume` from it, so an unsound format
 * or geometry shows there as false. The size and the pixel grid both take their pixel pitch from
 * the volume's spacing, so a slice of the size reported spans the whole stack. `ComputeSlice`
 * sorts the frames, centres the grid on the plane and leaves the sampling to `sampling::Reslice`.
 */
#include "include/components/reconstruction.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "components/sampling/reslice.h"
#include "platform/com/com_server.h"

namespace {

using namespace components;
using platform::Size;
using sampling::Volume;

// What rounding leaves of a zero, in a direction or a number of pixels.
constexpr double kNearlyZero = 1e-6;

// Two opposite corners.
struct Box {
  // Never greater than `far` on any axis; `DistanceToEdge` picks a face by sign and relies on
  // that.
  Vector near;
  Vector far;
};

// The nearest of the faces that `direction` heads for. From x = 4 in a box that ends at 10, a
// direction of 0.5 gives (10 - 4) / 0.5 = 12. An axis with almost no movement is skipped, as its
// division would blow up. A start already past a face gives 0.
double DistanceToEdge(const Box& box, const Vector& from, const Vector& direction) {
  double distance = std::numeric_limits<double>::max();
  for (const Axis axis : {kX, kY, kZ}) {
    if (std::abs(direction[axis]) < kNearlyZero) continue;
    distance =
        std::min(distance, ((direction[axis] > 0 ? box.far : box.near)[axis] - from[axis]) / direction[axis]);
  }
  return std::max(distance, 0.0);
}

// The absolute components measure the box between the two corners that lie farthest apart along
// `direction`. Both ends get a pixel: 100 mm at 0.5 mm makes 201. The small addition keeps
// 200.9999999 from being cut to 200.
std::int32_t PixelsAcross(const Box& box, const Vector& direction, double spacing) {
  const Vector slant{std::abs(direction[kX]), std::abs(direction[kY]), std::abs(direction[kZ])};
  return platform::Truncate(Dot(box.far - box.near, slant) / spacing + 1 + kNearlyZero);
}

class Reconstruction final : public platform::ComObject<IImageSetsReconstruction> {
 public:
  void SetVolumeFormat(const StackFormat& format) override { format_ = format; }
  void SetVolumeGeometry(const StackGeometry& geometry) override { geometry_ = geometry; }
  void SetPlane(const CuttingPlane& plane) override { plane_ = plane; }
  void SetSignedOutput(bool is_signed) override { is_signed_ = is_signed; }
  void Reserved() override {}

  bool GetSagittalLine(ViewLine& line) override { return GetLine(kY, kZ, line); }
  bool GetCoronalLine(ViewLine& line) override { return GetLine(kX, kZ, line); }
  bool GetAxialLine(ViewLine& line) override { return GetLine(kX, kY, line); }

  bool GetPlaneRange(PlaneRange& range) override {
    const auto volume = MakeVolume();
    if (!volume) return false;
    const Box box = BoxAround(*volume);
    // First the way along the normal, then the way against it.
    range = {DistanceToEdge(box, plane_.centre, plane_.normal),
             DistanceToEdge(box, plane_.centre, plane_.normal * -1)};
    return true;
  }

  bool GetSliceSize(Size& size) override {
    const auto volume = MakeVolume();
    if (!volume) return false;
    const Box box = BoxAround(*volume);
    size = {PixelsAcross(box, plane_.right, volume->spacing()[kX]),
            PixelsAcross(box, plane_.down, volume->spacing()[kY])};
    // `size` is already written when this returns false.
    return volume->CanFill(size);
  }

  bool ComputeSlice(const void* const* frames, SlabMode mode, double thickness, std::uint16_t* output,
                    Size size) override {
    // Checked before any frame is touched, because `LowestFirst` reads as many pointers as the
    // format has images.
    const auto described = MakeVolume(nullptr, mode);
    if (!frames || !output || !described || !described->CanFill(size)) return false;
    return platform::S_OK == platform::Guarded([&] {
             // Must outlive `volume`, which keeps only the pointer to this array.
             const std::vector<const void*> slices = LowestFirst(frames);
             const Volume volume = *MakeVolume(slices.data(), mode);
             sampling::Reslice(volume, PixelsOf(volume, size, thickness), output);
             return platform::S_OK;
           });
  }

 private:
  // Without `slices` the result is good for measuring only. The slice step changes sign together
  // with the order of the frames, so that it leads from each slice to the next higher one.
  std::optional<Volume> MakeVolume(const void* const* slices = nullptr, SlabMode mode = {}) const {
    return Volume::From(
        {.slices = slices,
         .mode = mode,
         .columns = format_.columns,
         .rows = format_.rows,
         .count = format_.images,
         .bits_allocated = format_.bits_allocated,
         .is_signed = is_signed_,
         .column_spacing = geometry_.spacing[kX],
         .row_spacing = geometry_.spacing[kY],
         .slice_spacing = geometry_.spacing[kZ],
         .fill = format_.lowest,
         .sliding = SlidingSlices{.columns = format_.columns,
                                  .rows = format_.rows,
                                  .step = geometry_.slice_step * (IsLowestFirst() ? 1 : -1)}});
  }

  // Runs between the centres of the outermost voxels, then widens by the whole sideways slide.
  // With 11 slices that slide 2 mm each in x, `slide` is -20 and the far side moves out by 20; at
  // -2 mm the near side does.
  Box BoxAround(const Volume& volume) const {
    Box box{{}, volume.Centre() * 2};
    const Vector slide = volume.Straightened(box.far) - box.far;
    for (const Axis axis : {kX, kY}) (slide[axis] > 0 ? box.near : box.far)[axis] -= slide[axis];
    return box;
  }

  // A step at right angles to the stack's normal counts as upward, which keeps the given order.
  bool IsLowestFirst() const {
    const Vector up = Cross(geometry_.row_direction, geometry_.column_direction);
    return Dot(geometry_.slice_step, up) >= 0;
  }

  std::vector<const void*> LowestFirst(const void* const* frames) const {
    std::vector<const void*> slices(frames, frames + format_.images);
    if (!IsLowestFirst()) std::ranges::reverse(slices);
    return slices;
  }

  // Starts half a grid before the centre: 5 columns put the middle one on it, 4 leave it between
  // two.
  sampling::Plane PixelsOf(const Volume& volume, Size size, double thickness) const {
    const Vector right = plane_.right * volume.spacing()[kX], down = plane_.down * volume.spacing()[kY];
    const Vector first = plane_.centre - (right * (size.width - 1) + down * (size.height - 1)) * 0.5;
    return {size, first, right, down, plane_.normal, thickness};
  }

  // Turns the normal's part in the u-v plane by a quarter, which gives the direction of the cut,
  // and goes that far to both sides of the centre. A normal of (1, 0) gives the points (u, v + 1)
  // and (u, v - 1). A plane parallel to the view has no such part, hence no line.
  bool GetLine(Axis u, Axis v, ViewLine& line) const {
    const Vector &centre = plane_.centre, &normal = plane_.normal;
    if (!MakeVolume() || std::hypot(normal[u], normal[v]) < kNearlyZero) return false;
    line = {centre[u] - normal[v], centre[v] + normal[u], centre[u] + normal[v], centre[v] - normal[u]};
    return true;
  }

  StackFormat format_;
  StackGeometry geometry_;
  CuttingPlane plane_;
  bool is_signed_ = false;
};

}  // namespace

PLATFORM_EXPORT platform::Result DllGetClassObject(const platform::Guid& class_id,
                                                   const platform::Guid& interface_id, void** out) {
  return platform::ServeClass<Reconstruction>(CLSID_ImageSetsReconstruction, class_id, interface_id, out);
}
