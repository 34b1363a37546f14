/*
 * Computes the planes of the reconstructed views and stores them in the control's buffers,
 * together with the slab and geometry they belong to. LacksPlane compares a buffer with the
 * control to tell whether its plane is out of date. Reconstruct fills the orthogonal views asked
 * for in one run, ReconstructOblique the oblique one, which takes its geometry from the buffer of
 * its base view. Both clear their planes on failure.
 */
#include "render/mpr/reconstruction.h"

namespace NUV_image {
namespace {

// The component makes a plane whole in this pass.
constexpr std::int32_t kOnlyPass = 0;

platform::Size SizeOf(const components::VolumeDescription& volume, MprView view) {
  // Indexed by volume axis, so the order must stay x, y, z.
  const std::int32_t counts[] = {volume.columns, volume.rows, volume.count};
  return {counts[kViewAxes[view].horizontal], counts[kViewAxes[view].vertical]};
}

}  // namespace

bool LacksPlane(const TgbDrawMPRControlBasis& control, MprView view) {
  const platform::Size whole{control.GetVoxelCount(kViewAxes[view].horizontal),
                             control.GetVoxelCount(kViewAxes[view].vertical)};
  const TgbMPRBuffer& buffer = control.GetBuffer(view);
  return buffer.plane().size() != whole || buffer.slab() != control.GetSlabInVolume(view);
}

bool Reconstruct(TgbDrawMPRControlBasis& control, std::span<const MprView> views,
                 components::IMprOperations& operations) {
  const StackVolume stack(control, control.GetSliceRange());
  const components::VolumeDescription& volume = stack.description();
  bool done = operations.SetVolume(volume);
  if (done) {
    // Views that aren't asked for keep their value-initialised entry.
    components::IMprOperations::Outputs outputs{};
    for (const MprView view : views) {
      TgbMPRBuffer& buffer = control.GetBuffer(view);
      outputs[view] = buffer.plane().Resize(SizeOf(volume, view), volume.is_signed);
      buffer.SetMeaning(stack.meaning());
      buffer.SetSlab(control.GetSlabInVolume(view));
      PlaneGeometry geometry = buffer.geometry();
      // Only the offset of the images is renewed; the rest of the geometry stays.
      geometry.images = control.GetImagesOffset();
      buffer.SetGeometry(geometry);
    }
    // All three slabs are passed, whichever views are wanted.
    operations.SetPlanes(control.GetSlabInVolume(kSagittalView), control.GetSlabInVolume(kCoronalView),
                         control.GetSlabInVolume(kAxialView));
    done = operations.ComputePass(outputs, kOnlyPass);
    // Runs after a failed pass too; only FinalPass depends on success.
    operations.EndPasses(outputs);
    done = done && operations.FinalPass(outputs, kOnlyPass);
  }
  if (!done) {
    // The new slabs are already stored, so without clearing, LacksPlane could take a failed plane
    // for a current one.
    for (const MprView view : views) control.GetBuffer(view).plane().Clear();
  }
  return done;
}

bool ReconstructOblique(TgbDrawMPRControlBasis& control, const components::ObliquePlane& plane,
                        components::IObliqueOperations& operations) {
  TgbMPRBuffer& buffer = control.GetBuffer(kObliqueView);
  PlaneGeometry geometry = control.GetBuffer(static_cast<MprView>(plane.base)).geometry();
  // Replaces the flips of the base view; they depend on the axis of the plane and, for z, on a
  // coronal base.
  geometry.flips = {.flip_horizontal = plane.axis == kAxisY,
                    .flip_vertical = plane.axis == kAxisZ && plane.base == kCoronalView};
  buffer.SetGeometry(geometry);
  buffer.SetSlab(plane.slab);

  const StackVolume stack(control, control.GetSliceRange());
  bool done = operations.SetVolume(stack.description()) && operations.SetPlane(plane);
  if (done) {
    // The size is asked for only after SetPlane has succeeded, since it belongs to that plane.
    std::uint16_t* output =
        buffer.plane().Resize({operations.GetWidth(), operations.GetHeight()}, stack.description().is_signed);
    done = operations.ComputePass(output, kOnlyPass) && operations.FinalPass(output, kOnlyPass) &&
           operations.Finish(output);
  }
  if (!done) buffer.plane().Clear();
  return done;
}

}  // namespace NUV_image
