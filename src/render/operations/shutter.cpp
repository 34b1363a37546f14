/*
 * Translates the shutters of an image's current state into what its cell shows. Shutters of an
 * earlier run are cleared first; then either the bitmap planes are painted by the overlay
 * operation, or each geometric shutter becomes a figure in cell coordinates with the colour as the
 * layer's background. The collected bitmap planes also tell the overlay operation what to leave
 * out.
 */
#include "render/operations/shutter.h"

#include <algorithm>

namespace NUV_image {
namespace {

using ndl::ShutterShape;
using platform::Point;

platform::Color ShutterColor(const ndl::ShutterPresentation& presentation) {
  // Keeps the high byte of a 16-bit value: 0x8000 becomes the grey level 0x80.
  const auto grey = [](std::uint16_t value) {
    return platform::MakeColor(value >> 8, value >> 8, value >> 8);
  };
  if (presentation.grey > 0xFF) return grey(presentation.grey);
  // Three bytes are red, green and blue. Larger values can only be L, a and b, of which the lightness is
  // shown.
  const auto [first, second, third] = presentation.color;
  return std::max({first, second, third}) > 0xFF ? grey(first) : platform::MakeColor(first, second, third);
}

// A vertex names a pixel, from 1, that is still shown.
TgbRealValuePoint CentreOfPixel(const ndl::i2D_POINT<int>& vertex) {
  // Pixel 1 spans 0 to 1, so its centre is at 0.5.
  return {vertex.x - 0.5, vertex.y - 0.5};
}

// A turned or mirrored view can swap the corners, so they are put in order after the mapping.
platform::Rect Box(const Placement& placement, TgbRealValuePoint a, TgbRealValuePoint b) {
  const Point corners[] = {placement.ImageToCell(a).Rounded(), placement.ImageToCell(b).Rounded()};
  return platform::BoundingRect(corners);
}

Figure Opening(const ndl::iSHUTTER& item, const Placement& placement) {
  if (item.GetShape() == ShutterShape::kPolygonal) {
    figure::Polyline outline;
    for (const auto& vertex : item.Vertices())
      outline.points.push_back(placement.ImageToCell(CentreOfPixel(vertex)).Rounded());
    return outline;
  }
  // The outermost pixels are still shown, as a whole.
  constexpr double kHalf = 0.5;
  // The shapes that get here are defined by two vertices, which have to be there: opposite corners
  // in either order, or the centre and a point on the edge.
  const TgbRealValuePoint first = CentreOfPixel(item.Vertices().At(0));
  const TgbRealValuePoint second = CentreOfPixel(item.Vertices().At(1));
  if (item.GetShape() == ShutterShape::kRectangular) {
    // Two equal vertices (12, 8) have their centre at (11.5, 7.5) and leave open the one pixel
    // from (11, 7) to (12, 8).
    return figure::Rectangle{Box(placement,
                                 {std::min(first.x, second.x) - kHalf, std::min(first.y, second.y) - kHalf},
                                 {std::max(first.x, second.x) + kHalf, std::max(first.y, second.y) + kHalf})};
  }
  // It is round on the screen, and its radius counts the pixels of a row.
  const double radius = (second - first).Length() + kHalf;
  // With factors of 2 across and 4 down, a radius of 3 reaches 3 columns and 1.5 rows, which is 6
  // cell pixels both ways.
  const TgbRealValuePoint reach{radius, radius * placement.factors().x / placement.factors().y};
  return figure::Ellipse{Box(placement, first - reach, first + reach)};
}

}  // namespace

BitmapShutters CollectBitmapPlanes(const TgbImageInstance& image) {
  BitmapShutters bitmaps;
  const CurrentState state = image.GetState();
  for (std::int32_t i = 0; state && i < state->Objects.Shutter.Count(); ++i) {
    const ndl::iSHUTTER& item = state->Objects.Shutter.At(i);
    if (item.GetShape() != ShutterShape::kBitmap) continue;
    bitmaps.planes.Add(item.GetOverlayIndex());
    // One colour serves all planes, that of the last bitmap.
    bitmaps.color = ShutterColor(item.Presentation());
  }
  return bitmaps;
}

bool TgbImageOperationShutter::Render(const ViewSettings& view) {
  // Comes before the clearing, so a cell without a picture keeps the shutters it has.
  if (!PictureOf(cell())) return false;
  TgbImageLayer& layer = cell().Layers().GetLayer(kImageLayer);
  layer.Shutters().Clear();
  if (const BitmapShutters bitmaps = CollectBitmapPlanes(image()); bitmaps.planes.bits != 0) {
    return !IsReady() || overlay_.Render(bitmaps.planes, bitmaps.color);
  }
  DrawGeometricShutters(Placement(module(), view, cell()), layer);
  return true;
}

void TgbImageOperationShutter::DrawGeometricShutters(const Placement& placement, TgbImageLayer& layer) const {
  const CurrentState state = image().GetState();
  for (std::int32_t i = 0; state && i < state->Objects.Shutter.Count(); ++i) {
    const ndl::iSHUTTER& item = state->Objects.Shutter.At(i);
    // Relies on the geometric shapes coming before kBitmap in the enumeration.
    if (item.GetShape() >= ShutterShape::kBitmap) continue;
    layer.Shutters().AddShutter(Opening(item, placement));
    // The layer has a single background colour, so the last shutter decides it.
    layer.PixelBuffers().SetBackgroundColor(ShutterColor(item.Presentation()));
  }
}

}  // namespace NUV_image
