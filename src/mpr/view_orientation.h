#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "display/instance/view_settings.h"

namespace ndl {
class TanDICOMInstanceStack;
}

namespace NUV_image {

// The sides of the patient, one bit each.
enum PatientSide : std::uint8_t {
  kNoSide = 0,
  kRight = 1,
  kLeft = 2,
  kAnterior = 4,
  kPosterior = 8,
  kFeet = 16,
  kHead = 32
};

// The four sides that surround a plane. Any other sum of sides is no plane.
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
  // A direction runs from one side toward the opposite one.
  struct Direction {
    PatientSide from = kNoSide;
    PatientSide to = kNoSide;
    PatientSide also_from = kNoSide;
    PatientSide also_to = kNoSide;
  };

  // Throws `std::out_of_range` for an image that a loaded set doesn't have.
  TgbViewImageOrientation(const ndl::TanDICOMInstanceStack& image_set, std::int32_t image);
  // From the cosines of rows and columns, and the step from the first slice to the second.
  using Vector = std::array<double, 3>;
  TgbViewImageOrientation(const Vector& row, const Vector& column, const Vector& slice_step = {});

  // False for an image without a plane, which has no sides and is no kind of plane.
  bool IsValid() const { return row_.from != kNoSide; }
  const Direction& row() const { return row_; }
  const Direction& column() const { return column_; }
  const Direction& slice() const { return slice_; }

  bool IsAxial() const { return Is(VolumePlane::kRowColumn, PlaneCode::kAxial); }
  bool IsCoronal() const { return Is(VolumePlane::kRowColumn, PlaneCode::kCoronal); }
  bool IsSagittal() const { return Is(VolumePlane::kRowColumn, PlaneCode::kSagittal); }
  bool Is(VolumePlane plane, PlaneCode code) const;
  PlaneCode CodeOf(VolumePlane plane) const;
  // The plane of the volume that is the axial, coronal or sagittal one.
  std::optional<VolumePlane> FindPlane(PlaneCode code) const;

  EdgeLetters GetLetters(VolumePlane plane = VolumePlane::kRowColumn) const;
  // The value of Patient Orientation, such as "L\P".
  std::string GetPatientOrientationText() const;
  // Whether the images follow each other toward the side at which `slice` starts.
  bool IsSliceOrderPositive() const { return slice_order_positive_; }

 private:
  std::pair<const Direction&, const Direction&> DirectionsOf(VolumePlane plane) const;
  void FindSliceDirection(bool right_handed);

  Direction row_, column_, slice_;
  bool slice_order_positive_ = false;
};

// "Axial", "Coronal" or "Sagittal"; empty for any other code.
std::u16string PlaneName(PlaneCode code);

}  // namespace NUV_image
