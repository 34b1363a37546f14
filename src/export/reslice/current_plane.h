#pragma once

#include <optional>

#include "export/reslice/reconstruction_client.h"
#include "mpr/views/control_basis.h"

namespace NUV_image {

// An angle, a length or a part of a direction up to this counts as none.
inline constexpr double kPlaneTolerance = 0.001;

// The plane that the oblique view shows, and a reconstruction object that knows it and its volume. All is in
// the axes of the views, in mm from the first pixel of their lowest image.
class CurrentPlane {
 public:
  // Nothing when the images make no volume, or the component is missing. `lowest` is for pixels outside.
  static std::optional<CurrentPlane> Of(const TgbDrawMPRControlBasis& control, std::int32_t lowest);

  components::IImageSetsReconstruction& component() const { return *client_.GetReconstructionInterface(); }
  // Its centre lies among the images, unless it is turned.
  const components::CuttingPlane& plane() const { return plane_; }
  components::PlaneRange range() const { return range_; }
  // The point in the middle of the orthogonal views.
  const components::Vector& middle() const { return middle_; }

  MprView base() const { return base_; }
  // The view in which its line is turned, if it is, and by how much clockwise.
  std::optional<MprView> turned_in() const { return turned_in_; }
  double radians() const { return radians_; }

 private:
  CurrentPlane() = default;
  void Place(const TgbDrawMPRControlBasis& control);
  void Turn(MprView view, double degrees);

  NUV_image_reconstruction::TgbComImageSetsReconstructionClient client_;
  components::CuttingPlane plane_;
  components::PlaneRange range_;
  components::Vector middle_{};
  MprView base_ = kAxialView;
  std::optional<MprView> turned_in_;
  double radians_ = 0;
};

}  // namespace NUV_image
