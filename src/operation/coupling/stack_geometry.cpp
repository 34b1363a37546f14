/*
 * Turns the plane of an image into a rectangle in mm, and the rectangles into steps from image to
 * image. RectangleOf is the base: StepFrom compares two of its answers, Step takes the first that
 * isn't 0, and IsEven measures the gaps against that. Nothing is kept between calls, so two of
 * them may differ while the loader goes on.
 */
#include "operation/coupling/stack_geometry.h"

#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

// Of a step: what rounded positions make of short ones still counts as even.
constexpr double kUnevenness = 0.3;

PatientVector VectorOf(const ndl::TanDICOMImageViewImagePlane::Vector& v) { return {v[0], v[1], v[2]}; }

}  // namespace

StackGeometry::StackGeometry(const TgbImageInstanceStack& images)
    : module_(images.GetModule()), image_set_(images.GetImageSet()->imageSet()) {}

std::int32_t StackGeometry::CountRead() const {
  std::int32_t count = 0;
  for (std::int32_t index = 0; index < image_set_.Count(); ++index)
    count += image_set_.At(index).IsComplete();
  return count;
}

bool StackGeometry::IsLoading() const {
  for (std::int32_t index = 0; index < image_set_.Count(); ++index) {
    if (IsAwaited(index)) return true;
  }
  return false;
}

bool StackGeometry::IsAwaited(std::int32_t stack_index) const {
  // kNotLoaded counts as settled here, as a complete image does: neither is waited for.
  const ndl::TanDICOMInstanceStackImage& image = image_set_.At(stack_index);
  return !image.IsComplete() && image.state() != ndl::ImageState::kNotLoaded;
}

std::optional<ImageRectangle> StackGeometry::RectangleOf(std::int32_t stack_index) const {
  // HasPlanes asks for image 0 even of an empty stack, and Continues for the one after the last.
  if (stack_index < 0 || stack_index >= image_set_.Count()) return std::nullopt;
  const ndl::TanDICOMImageViewImagePlane& plane = image_set_.At(stack_index).imagePlane();
  if (!plane.present) return std::nullopt;

  const auto [between_rows, between_columns] = plane.pixelSpacing;
  const PatientVector row = VectorOf(plane.rowDirection), column = VectorOf(plane.columnDirection);
  // The position is the centre of the first pixel, but the rectangle begins at its outer corner.
  // With 0.5 mm between rows and columns, that lies 0.25 mm back along both directions.
  const PatientVector half_pixel = (row * between_columns + column * between_rows) * 0.5;
  return ImageRectangle{VectorOf(plane.position) - half_pixel, row, column,
                        module_.GetColumns() * between_columns, module_.GetRows() * between_rows};
}

std::vector<std::optional<ImageRectangle>> StackGeometry::SupposedRectangles() const {
  std::vector<std::optional<ImageRectangle>> rectangles;
  ImageRectangle place;
  PatientVector step;
  for (std::int32_t index = 0; index < image_set_.Count(); ++index) {
    const bool is_awaited = IsAwaited(index);  // first, since the loader goes on meanwhile
    place.corner = place.corner + step;
    const auto read = RectangleOf(index);
    if (read) place = *read;
    // The last known image has no step, so the one before stays in force. With images 0 and 1 read
    // at 0 and 5 mm and two more awaited, those are put at 10 and 15 mm.
    if (const PatientVector next = StepFrom(index); !IsSame(next, {})) step = next;
    rectangles.push_back(read || is_awaited ? std::optional(place) : std::nullopt);
  }
  return rectangles;
}

PatientVector StackGeometry::StepFrom(std::int32_t stack_index) const {
  const auto image = RectangleOf(stack_index);
  for (std::int32_t next = stack_index + 1; image && next < image_set_.Count(); ++next) {
    const auto other = RectangleOf(next);
    if (!other) continue;
    // Images 2 and 5 that lie 9 mm apart, with nothing known between them, give 3 mm.
    return other->IsTurnedLike(*image) ? (other->corner - image->corner) * (1.0 / (next - stack_index))
                                       : PatientVector();
  }
  return {};
}

PatientVector StackGeometry::Step() const {
  for (std::int32_t index = 0; index < image_set_.Count(); ++index) {
    if (const PatientVector step = StepFrom(index); !IsSame(step, {})) return step;
  }
  return {};
}

bool StackGeometry::IsEven() const {
  const PatientVector step = Step();
  std::optional<ImageRectangle> before;
  std::int32_t steps = 0;
  for (std::int32_t index = 0; index < image_set_.Count(); ++index) {
    // Images without a plane count too, so that a gap across them is divided by its number of
    // steps.
    ++steps;
    const auto image = RectangleOf(index);
    if (!image) continue;
    // With a step of 5 mm a gap may be off by 1.5 mm: 6 mm passes, 7 mm doesn't. The vectors are
    // compared, so a shift sideways counts as well.
    if (before &&
        Length((image->corner - before->corner) * (1.0 / steps) - step) > kUnevenness * Length(step))
      return false;
    before = image;
    steps = 0;
  }
  return !IsSame(step, {});
}

}  // namespace NUV_image
