#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "display/instance/view_settings.h"
#include "include/components/vector.h"

namespace ndl {
class TanDICOMInstanceStack;
}

namespace NUV_image {

// The sum of the four sides that surround a plane: right 1, left 2, front 4, back 8, feet 16, head 32.
enum class PlaneCode : std::uint8_t { kAxial = 15, kCoronal = 51, kSagittal = 60 };

// The three planes of a volume, by the directions that span them.
enum class VolumePlane : std::uint8_t { kRowColumn, kRowSlice, kColumnSlice };

// What stands at the edges of a view: the side of the patient, and behind it a second one for a slanted view.
struct EdgeLetters {
  // As they stand after the view was turned and mirrored.
  EdgeLetters Turned(const ViewOrientation& orientation) const;

  std::u16string left, top, right, bottom;
};

// How an image, and the volume that it belongs to, lie in the patient.
class TgbViewImageOrientation {
 public:
  // Throws `std::out_of_range` for an image that a loaded set doesn't have.
  TgbViewImageOrientation(const ndl::TanDICOMInstanceStack& image_set, std::int32_t image);
  // From the cosines of rows and columns, and the step from the first slice to the second.
  using Vector = components::Vector;
  TgbViewImageOrientation(const Vector& row, const Vector& column, const Vector& slice_step = {});

  // False for an image without a plane, which has no sides and is no kind of plane.
  bool IsValid() const { return row_ != Vector{}; }
  // The patient's axes, 0 to 2, that rows, columns and slices come nearest to: each its own.
  struct Axes {
    std::uint8_t row = 0, column = 1, slice = 2;
  };
  const Axes& axes() const { return axes_; }

  bool IsAxial() const { return CodeOf(VolumePlane::kRowColumn) == PlaneCode::kAxial; }
  bool IsCoronal() const { return CodeOf(VolumePlane::kRowColumn) == PlaneCode::kCoronal; }
  bool IsSagittal() const { return CodeOf(VolumePlane::kRowColumn) == PlaneCode::kSagittal; }
  PlaneCode CodeOf(VolumePlane plane) const;
  // The plane of the volume that is the axial, coronal or sagittal one.
  std::optional<VolumePlane> FindPlane(PlaneCode code) const;

  EdgeLetters GetLetters(VolumePlane plane = VolumePlane::kRowColumn) const;
  // The value of Patient Orientation, such as "L\P", for an image that is turned like that.
  std::string GetPatientOrientationText(const ViewOrientation& view = {}) const;
  // Whether the images follow each other toward the top of the planes across them.
  bool IsSliceOrderPositive() const { return slice_order_positive_; }

 private:
  Vector row_{}, column_{};
  Vector up_{};  // across the images, toward the top of the other two planes
  Axes axes_;
  bool slice_order_positive_ = false;
};

// "Axial", "Coronal" or "Sagittal"; empty for any other code.
std::u16string PlaneName(PlaneCode code);

}  // namespace NUV_image
