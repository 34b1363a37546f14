// The component's three classes.
#include "include/components/mpr_operations.h"

#include <algorithm>

#include "components/mpr_operations/oblique.h"
#include "components/mpr_operations/orthogonal.h"
#include "platform/com/com_server.h"

namespace mpr_operations {
namespace {

using components::Slab;
using components::VolumeDescription;
using sampling::Volume;

// Starting threads needs memory.
template <typename Work>
bool Succeeds(Work work) {
  // The comma drops whatever `work` returns, so running to its end is what counts as success.
  return platform::Guarded([&] { return work(), platform::S_OK; }) == platform::S_OK;
}

class MprOperations final : public platform::ComObject<components::IMprOperations> {
 public:
  bool SetVolume(const VolumeDescription& volume) override {
    // The slabs go with the old volume. Until the planes are set again, ComputePass skips their
    // views.
    slabs_ = {};
    volume_ = Volume::From(volume);
    return volume_.has_value();
  }

  void SetPlanes(Slab across_x, Slab across_y, Slab across_z) override {
    // Stored by the number of the view, which runs against the order of the arguments: view 0 cuts
    // across z, view 2 across x.
    slabs_ = {across_z, across_y, across_x};
  }
  void SetView0(Slab across_z) override { slabs_[0] = across_z; }
  void SetView1(Slab across_y) override { slabs_[1] = across_y; }
  void SetView2(Slab across_x) override { slabs_[2] = across_x; }

  bool ComputePass(const Outputs& outputs, std::int32_t pass) override {
    if (!volume_) return false;
    // Pass 0 does all the work, and other passes just report success. A volume without slices also
    // gives true, with the outputs left untouched.
    return pass != 0 || !volume_->HasSlices() || Succeeds([&] {
             for (std::size_t view = 0; view < outputs.size(); ++view) {
               // A view that has no slab or no output is skipped and doesn't make the pass fail.
               if (slabs_[view] && outputs[view])
                 CutView(*volume_, kViews[view], *slabs_[view], outputs[view]);
             }
           });
  }
  bool FinalPass(const Outputs&, std::int32_t) override { return volume_.has_value(); }
  void EndPasses(const Outputs&) override {}

  bool CopyPlanes(const Outputs& outputs, const Outputs& copies) override {
    if (!volume_) return false;
    for (std::size_t view = 0; view < outputs.size(); ++view) {
      if (!outputs[view] || !copies[view]) continue;
      // Copies as many pixels as the view has, so both buffers need room for the full picture.
      std::copy_n(outputs[view], SizeOf(*volume_, kViews[view]).Area(), copies[view]);
    }
    return true;
  }

 private:
  std::optional<Volume> volume_;
  std::array<std::optional<Slab>, std::size(kViews)> slabs_;
};

// What the two classes that work on a turned view share.
template <typename Interface>
class TurnedViewObject : public platform::ComObject<Interface> {
 public:
  bool SetVolume(const VolumeDescription& volume) final {
    // The view was computed from the size and spacing of the old volume, so it must not outlive
    // it. SetPlane has to follow.
    view_.reset();
    volume_ = Volume::From(volume);
    return volume_.has_value();
  }
  bool SetPlane(const components::ObliquePlane& plane) final {
    // A plane that is refused also drops the view set before it.
    view_ = volume_ ? ObliqueView::Of(*volume_, plane) : std::nullopt;
    return view_.has_value();
  }

 protected:
  std::optional<Volume> volume_;
  std::optional<ObliqueView> view_;  // only with a volume
};

class ObliqueOperations final : public TurnedViewObject<components::IObliqueOperations> {
 public:
  // Width and height are 0 until a plane has been accepted, and they size the buffers for
  // ComputePass and CopyPlane.
  std::int32_t GetWidth() override { return view_ ? view_->size().width : 0; }
  std::int32_t GetHeight() override { return view_ ? view_->size().height : 0; }

  bool ComputePass(std::uint16_t* output, std::int32_t pass) override {
    if (!view_ || !output) return false;
    // `volume_` is read without a test of its own. That holds because SetPlane makes a view only
    // from a volume, and SetVolume clears the view before it changes the volume.
    return pass != 0 || !volume_->HasSlices() ||
           Succeeds([&] { Reslice(*volume_, view_->Pixels(), output); });
  }
  bool FinalPass(std::uint16_t*, std::int32_t) override { return view_.has_value(); }
  bool Finish(std::uint16_t*) override { return view_.has_value(); }

  bool CopyPlane(const std::uint16_t* output, std::uint16_t* copy) override {
    if (!view_ || !output || !copy) return false;
    std::copy_n(output, view_->size().Area(), copy);
    return true;
  }
};

class TriangulationOperations final : public TurnedViewObject<components::ITriangulationOperations> {
 public:
  bool Locate(double u, double v, Location& location) override {
    // One test covers both numbers, since a NaN or an infinity in either leaves a sum that isn't
    // finite.
    if (!view_ || !volume_->HasSlices() || !std::isfinite(u + v)) return false;
    const auto voxel = VoxelBehind(*volume_, view_->PixelAt(u, v));
    // Where the ray meets no voxel, `location` keeps its old content.
    if (!voxel) return false;
    const sampling::Vector place = volume_->PlaceOf(*voxel);
    // In a view turned about z, `v` itself is the slice, with its fraction. In the others the
    // slice comes from the voxel that was found.
    location.slice = view_->axis() == sampling::kZ ? v : place[sampling::kZ];
    // Rows count from the far end of y: with 512 voxels along y, a place of 100 becomes row 412.
    location.row = volume_->size()[sampling::kY] - place[sampling::kY];
    location.column = place[sampling::kX];
    return true;
  }
};

}  // namespace
}  // namespace mpr_operations

PLATFORM_EXPORT platform::Result DllGetClassObject(const platform::Guid& class_id,
                                                   const platform::Guid& interface_id, void** out) {
  using namespace components;
  using namespace mpr_operations;
  using platform::ServeClass;
  if (class_id == CLSID_MprOperations)
    return ServeClass<MprOperations>(class_id, class_id, interface_id, out);
  if (class_id == CLSID_ObliqueOperations)
    return ServeClass<ObliqueOperations>(class_id, class_id, interface_id, out);
  // The id asked for is compared with this class's own inside ServeClass, so an id that matches
  // none of the three ends up there too.
  return ServeClass<TriangulationOperations>(CLSID_TriangulationOperations, class_id, interface_id, out);
}
