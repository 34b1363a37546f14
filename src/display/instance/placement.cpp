/*
 * Works out once, in the constructor, where an image lies in a cell, and then answers questions
 * from the stored result. Zoom and aspect give the factors, these give the zoomed size, and pan
 * and shift give the corner from which the centre and the rendered part follow. ImageToCell and
 * map go from image to cell, while ZoomRect goes back from the rendered part into the zoomed
 * image. The member order matters, as zoomed_ is initialised from factors_.
 */
#include "display/instance/placement.h"

#include <algorithm>

namespace NUV_image {
namespace {

using platform::Point;
using platform::Rect;
using platform::Size;
using platform::Truncate;

constexpr double kSmallestSide = 16;
// Far beyond any screen, and near enough for all sums of coordinates to fit 32 bits.
constexpr std::int32_t kFarthest = 1 << 28;

TgbRealValuePoint ZoomFactors(Size image, double zoom, double aspect) {
  // The aspect narrows the width alone. An image 512 wide at zoom 0.01 and aspect 1 would be 5.12
  // wide, so its zoom is raised to 16 / 512 = 0.03125.
  if (image.width / aspect * zoom < kSmallestSide) {
    zoom = kSmallestSide * aspect / image.width;
  } else if (image.height * zoom < kSmallestSide) {
    zoom = kSmallestSide / image.height;
  }
  return {zoom / aspect, zoom};
}

std::int32_t ZoomedLength(std::int32_t pixels, double factor) {
  // Rounds to the nearest pixel, but a side never vanishes: 3 pixels at 0.1 still give 1.
  return std::max(1, Truncate(pixels * factor + 0.5));
}

double WholePixels(double pan) { return std::clamp(Truncate(pan), -kFarthest, kFarthest); }

struct Span {
  std::int32_t start;
  std::int32_t length;
};

// Works on one direction at a time. An image at -50 with length 200 in a cell from 0 to 100 is cut
// to 0 and 100. One that starts at 500, wholly outside, keeps a single pixel at 500, so the result
// is never empty.
Span Rendered(Span image, Span cell) {
  if (image.length <= cell.length) return image;
  const std::int64_t image_end = std::int64_t{image.start} + image.length;
  const std::int64_t start = std::clamp<std::int64_t>(cell.start, image.start, image_end - 1);
  const std::int64_t end = std::clamp(std::int64_t{cell.start} + cell.length, start + 1, image_end);
  return {platform::Saturate(start), platform::Saturate(end - start)};
}

}  // namespace

Placement::Placement(Size image, const ViewSettings& view, const TgbImageMatrixCell& cell,
                     bool layers_follow_image)
    : image_(image),
      orientation_(view.orientation),
      cell_(cell.GetRect()),
      factors_(ZoomFactors(image, view.zoom * cell.GetDisplayScale(), view.aspect)),
      zoomed_{ZoomedLength(image.width, factors_.x), ZoomedLength(image.height, factors_.y)} {
  TgbRealValuePoint pan{WholePixels(view.pan.x * cell.GetDisplayScale()),
                        WholePixels(view.pan.y * cell.GetDisplayScale())};
  if (layers_follow_image) pan = orientation_.ToScreen(pan);
  // The shift is in image pixels, so it is scaled by the factors and always turned with the image,
  // unlike the pan.
  pan = pan + orientation_.ToScreen(
                  {WholePixels(view.shift.x * factors_.x), WholePixels(view.shift.y * factors_.y)});
  const Size shown = orientation_.IsSideways() ? Size{zoomed_.height, zoomed_.width} : zoomed_;
  const Point corner{Truncate(pan.x + cell_.left + (cell_.width() / 2 - shown.width / 2)),
                     Truncate(pan.y + cell_.top + (cell_.height() / 2 - shown.height / 2))};
  // Dividing by 2.0 keeps the half pixel of an odd size: a corner at 10 and a width of 5 put the
  // centre at 12.5.
  centre_ = {corner.x + shown.width / 2.0, corner.y + shown.height / 2.0};

  const Span across = Rendered({corner.x, shown.width}, {cell_.left, cell_.width()});
  const Span down = Rendered({corner.y, shown.height}, {cell_.top, cell_.height()});
  rendered_ = Rect::At({across.start, down.start}, {across.length, down.length});
}

TgbRealValuePoint Placement::ImageToCell(TgbRealValuePoint point) const {
  return centre_ + orientation_.ToScreen({point.x * factors_.x - zoomed_.width / 2.0,
                                          point.y * factors_.y - zoomed_.height / 2.0});
}

PictureMap Placement::map() const {
  return {ImageToCell({}) - TgbRealValuePoint{0.5, 0.5},
          {orientation_.ToScreen({factors_.x, 0}), orientation_.ToScreen({0, factors_.y})}};
}

Rect Placement::ZoomRect() const {
  const auto in_zoomed_image = [this](std::int32_t x, std::int32_t y) {
    const TgbRealValuePoint step = orientation_.ToImage({x - centre_.x, y - centre_.y});
    return Point{Truncate(step.x + zoomed_.width / 2.0), Truncate(step.y + zoomed_.height / 2.0)};
  };
  const Point corners[] = {in_zoomed_image(rendered_.left, rendered_.top),
                           in_zoomed_image(rendered_.right, rendered_.bottom)};
  // Turning or flipping can swap the two corners, so the rectangle is rebuilt from whatever order
  // they come in.
  const Rect part = platform::BoundingRect(corners);
  // A view of the part's size, and the pan that brings the part into it.
  const Point view{-(part.width() / 2), -(part.height() / 2)};
  const Point pan = view.MovedBy({zoomed_.width / 2 - part.left, zoomed_.height / 2 - part.top});
  return Rect::At(view.MovedBy(pan), part.size());
}

Point Placement::BufferOffset() const {
  const Point centred =
      CornerAt(Rect::At({}, cell_.size()), rendered_.size(), {}).MovedBy({cell_.left, cell_.top});
  return Point{rendered_.left, rendered_.top}.MovedBy({-centred.x, -centred.y});
}

}  // namespace NUV_image
