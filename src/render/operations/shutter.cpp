#include "render/operations/shutter.h"

#include <algorithm>

namespace NUV_image {
namespace {

using ndl::ShutterShape;
using platform::Point;

platform::Color ShutterColor(const ndl::ShutterPresentation& presentation) {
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
  return {vertex.x - 0.5, vertex.y - 0.5};
}

// The pixels with these two centres, and all between them.
platform::Rect Box(const Placement& placement, TgbRealValuePoint a, TgbRealValuePoint b) {
  const Point corners[] = {
      placement.ImageToCell({std::min(a.x, b.x) - 0.5, std::min(a.y, b.y) - 0.5}).Rounded(),
      placement.ImageToCell({std::max(a.x, b.x) + 0.5, std::max(a.y, b.y) + 0.5}).Rounded()};
  return platform::BoundingRect(corners);
}

Figure Opening(const ndl::iSHUTTER& item, const Placement& placement) {
  if (item.GetShape() == ShutterShape::kPolygonal) {
    figure::Polyline outline;
    for (const auto& vertex : item.Vertices())
      outline.points.push_back(placement.ImageToCell(CentreOfPixel(vertex)).Rounded());
    return outline;
  }
  const TgbRealValuePoint first = CentreOfPixel(item.Vertices().At(0));
  const TgbRealValuePoint second = CentreOfPixel(item.Vertices().At(1));
  if (item.GetShape() == ShutterShape::kRectangular) return figure::Rectangle{Box(placement, first, second)};
  const double radius = (second - first).Length();
  return figure::Ellipse{
      Box(placement, {first.x - radius, first.y - radius}, {first.x + radius, first.y + radius})};
}

}  // namespace

BitmapShutters CollectBitmapPlanes(const TgbImageInstance& image) {
  BitmapShutters bitmaps;
  const CurrentState state = image.GetState();
  for (std::int32_t i = 0; state && i < state->Objects.Shutter.Count(); ++i) {
    const ndl::iSHUTTER& item = state->Objects.Shutter.At(i);
    if (item.GetShape() != ShutterShape::kBitmap) continue;
    bitmaps.planes.Add(item.GetOverlayIndex());
    bitmaps.color = ShutterColor(item.Presentation());
  }
  return bitmaps;
}

bool TgbImageOperationShutter::Render(const ViewSettings& view) {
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
    if (item.GetShape() >= ShutterShape::kBitmap) continue;
    layer.Shutters().AddShutter(Opening(item, placement));
    layer.PixelBuffers().SetBackgroundColor(ShutterColor(item.Presentation()));
  }
}

}  // namespace NUV_image
