/*
 * Derives from the row and column cosines of an image how the planes of its volume lie in the
 * patient. The constructor assigns rows, columns and slices a patient axis each and settles which
 * way across the images is up; plane codes, edge letters and orientation text are then read from
 * these. Without an image plane the row stays zero, and codes and orientation text come out empty.
 */
#include "mpr/view_orientation.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/text.h"
#include "stack/images/volume.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using Vector = TgbViewImageOrientation::Vector;
using Axes = TgbViewImageOrientation::Axes;

constexpr double kSlanted = 0.5;  // a second component above this has its letter too

// The axes grow toward the patient's left, back and head, so a negative y gives A.
char LetterOf(std::size_t axis, bool forward) { return (forward ? "LPH" : "RAF")[axis]; }

// The letters of the sides that `direction` points to, the main one first.
std::u16string LettersToward(const Vector& direction) {
  std::array<std::size_t, 3> axes{0, 1, 2};
  // Being stable, the sort keeps x before y before z among equals: (0.7, -0.7, 0) gives "LA".
  std::ranges::stable_sort(axes, std::greater{}, [&](std::size_t axis) { return std::abs(direction[axis]); });
  std::string letters(1, LetterOf(axes[0], direction[axes[0]] > 0));
  if (std::abs(direction[axes[1]]) > kSlanted) letters += LetterOf(axes[1], direction[axes[1]] > 0);
  return platform::Widen(letters);
}

// Rows and columns can both come nearest to the same axis: then the best pair counts.
Axes NearestAxes(const Vector& row, const Vector& column) {
  Axes best;
  double most = 0;
  for (std::uint8_t across = 0; across < 3; ++across) {
    for (std::uint8_t down = 0; down < 3; ++down) {
      const double share = std::abs(row[across]) + std::abs(column[down]);
      // An equal share doesn't replace an earlier pair. Rows (0.7, 0.5, 0.5) and columns (0.7,
      // -0.5, -0.5) both favour x; several pairs reach 1.2, and the first, rows x and columns y,
      // stays.
      if (across == down || share <= most) continue;
      most = share;
      // The axes add up to 3, so this is the one left over.
      best = {across, down, static_cast<std::uint8_t>(3 - across - down)};
    }
  }
  return best;
}

}  // namespace

EdgeLetters EdgeLetters::Turned(const ViewOrientation& orientation) const {
  const std::int32_t degrees = platform::Truncate(orientation.rotation);
  EdgeLetters turned = *this;
  // Only whole quarters count: 89 degrees turn nothing, and -90 becomes 270, three turns.
  for (std::int32_t turns = (degrees < 0 ? degrees + 360 : degrees) / 90 % 4; turns > 0; --turns) {
    // One quarter clockwise: left, top, right, bottom of R, A, L, P become P, R, A, L.
    turned = {turned.bottom, turned.left, turned.top, turned.right};
  }
  // Mirroring comes after the turn, since it swaps the sides as they then stand on the screen.
  if (orientation.flip_horizontal) turned.left.swap(turned.right);
  if (orientation.flip_vertical) turned.top.swap(turned.bottom);
  return turned;
}

TgbViewImageOrientation::TgbViewImageOrientation(const ndl::TanDICOMInstanceStack& image_set,
                                                 std::int32_t image) {
  if (image_set.GetImageCount() == 0) return;
  const ndl::TanDICOMImageViewImagePlane& plane = image_set.GetImage(image).imagePlane();
  if (plane.present)
    *this = {{plane.rowDirection}, {plane.columnDirection}, ndl::GetFramePositionStep(image_set.imageSet())};
}

TgbViewImageOrientation::TgbViewImageOrientation(const Vector& row, const Vector& column,
                                                 const Vector& slice_step)
    : row_(row), column_(column), up_(Cross(row, column)), axes_(NearestAxes(row, column)) {
  // The head is on top of axial images, and the front of coronal ones.
  const bool forward = row[axes_.row] * column[axes_.column] > 0;
  // A coronal image with rows (1, 0, 0) and columns (0, 0, -1) has the cross product (0, 1, 0),
  // toward the back. Rows and columns differ in sign, so it is reversed to point to the front.
  if ((up_[axes_.slice] > 0) != forward) up_ = up_ * -1;
  // Without a slice step the product is 0 and the order counts as not positive.
  slice_order_positive_ = Dot(up_, slice_step) > 0;
}

PlaneCode TgbViewImageOrientation::CodeOf(VolumePlane plane) const {
  // Indexed by the patient axis that the plane lies across, which is the one belonging to the
  // direction that doesn't span it. For sagittal images with columns along z, kRowSlice picks axis
  // 2, axial.
  constexpr PlaneCode kAcross[] = {PlaneCode::kSagittal, PlaneCode::kCoronal, PlaneCode::kAxial};
  if (!IsValid()) return {};
  return kAcross[plane == VolumePlane::kRowColumn  ? axes_.slice
                 : plane == VolumePlane::kRowSlice ? axes_.column
                                                   : axes_.row];
}

std::optional<VolumePlane> TgbViewImageOrientation::FindPlane(PlaneCode code) const {
  for (const auto plane : {VolumePlane::kRowColumn, VolumePlane::kRowSlice, VolumePlane::kColumnSlice}) {
    if (CodeOf(plane) == code) return plane;
  }
  return std::nullopt;
}

EdgeLetters TgbViewImageOrientation::GetLetters(VolumePlane plane) const {
  const Vector right = plane == VolumePlane::kColumnSlice ? column_ : row_;
  // Columns run down the image, so its top is against them; the other two planes have the slices
  // upright.
  const Vector up = plane == VolumePlane::kRowColumn ? column_ * -1 : up_;
  return {LettersToward(right * -1), LettersToward(up), LettersToward(right), LettersToward(up * -1)};
}

std::string TgbViewImageOrientation::GetPatientOrientationText(const ViewOrientation& view) const {
  if (!IsValid()) return "";
  const auto letter = [](std::size_t axis, bool forward) {
    return std::u16string(1, LetterOf(axis, forward));
  };
  const bool right = row_[axes_.row] > 0, down = column_[axes_.column] > 0;
  // One letter a side, even when slanted. Rows toward L and columns toward P give "L\P", and after
  // a quarter turn "A\L".
  const EdgeLetters sides{letter(axes_.row, !right), letter(axes_.column, !down), letter(axes_.row, right),
                          letter(axes_.column, down)};
  const EdgeLetters turned = sides.Turned(view);
  return platform::Narrow(turned.right + u'\\' + turned.bottom);
}

std::u16string PlaneName(PlaneCode code) {
  switch (code) {
    case PlaneCode::kAxial:
      return u"Axial";
    case PlaneCode::kCoronal:
      return u"Coronal";
    case PlaneCode::kSagittal:
      return u"Sagittal";
  }
  // Reached with the zero code that CodeOf answers for an invalid orientation.
  return u"";
}

}  // namespace NUV_image
