/*
 * Turns a stored frame into a picture of a whole cell. The image is first placed in display units,
 * then each axis is cut to what the cell shows. The frame is copied upright, cropped if its zoomed
 * size exceeds the cell, windowed, optionally remapped and inverted, zoomed, and pasted on a black
 * ground. Each step relies on the grey range that the one before it left in the picture.
 */
#include "export/pixels/on_screen.h"

#include "export/pixels/zoom.h"

namespace NUV_image {
namespace {

using platform::Rect;
using platform::Truncate;

std::int32_t Round(double length) { return Truncate(length + 0.5); }

// Along one axis: which pixels of the zoomed image go where in the output.
struct Run {
  std::int32_t source;
  std::int32_t destination;
  std::int32_t length;
};

// With an image from -1 to 3 in a cell of 4 at scale 1, the source starts at 1, the destination at
// 0, and the length of 3 is cut to 2.
std::optional<Run> VisibleRun(double start, double end, double cell, double minimum, double scale) {
  // Written as a negation so that a NaN also counts as not visible.
  if (!(start < cell - minimum && end > minimum)) return std::nullopt;
  const double first = std::max(start, 0.0), last = std::min(end, cell);
  const std::int32_t source = Round((first - start) * scale), destination = Round(first * scale);
  // The ends are rounded separately, so the shortest of the three lengths is taken to stay within
  // both the zoomed image and the cell.
  const std::int32_t length = std::min({Round((last - first) * scale), Round((end - start) * scale) - source,
                                        Round(cell * scale) - destination});
  return Run{source, destination, length - length % 2};
}

// The pixels from which that part of the zoomed image is made.
Rect Unzoomed(const Rect& part, TgbRealValuePoint zoom) {
  return Rect::At({Truncate(part.left / zoom.x), Truncate(part.top / zoom.y)},
                  {Round(part.width() / zoom.x), Round(part.height() / zoom.y)});
}

// Needs a level for each step from black to white, and samples that the window has already brought
// into that range.
void Present(Picture& picture, std::span<const std::uint16_t> levels) {
  picture.VisitSamples([=, black = picture.greys().minimum](auto samples) {
    for (auto& sample : samples) sample = black + levels[sample - black];
  });
}

}  // namespace

FrameLayout TgbImageOnScreen::GetScaledLayout(double scale) const {
  FrameLayout scaled = layout;
  scaled.size = TgbImageRowZoom::GetZoomedSize(cell, {scale, scale});
  scaled.is_signed = output.Black(layout) < 0;
  return scaled;
}

std::optional<platform::RealRect> TgbImageOnScreen::ComputeImageOrigin(const View& view) const {
  double width = layout.size.width * view.zoom.x, height = layout.size.height * view.zoom.y;
  if (cell.IsEmpty() || !(width > minimum_size && height > minimum_size)) return std::nullopt;
  if (view.orientation.IsSideways()) std::swap(width, height);
  // The shift counts in image pixels, so it is zoomed along the axes of the image before it is
  // turned to the screen.
  const TgbRealValuePoint way =
      (turns_pan_with_view ? view.orientation.ToScreen(view.pan) : view.pan) +
      view.orientation.ToScreen({view.shift.x * view.zoom.x, view.shift.y * view.zoom.y});
  const double left = cell.width / 2.0 + way.x - width / 2, top = cell.height / 2.0 + way.y - height / 2;
  return platform::RealRect{left, top, left + width, top + height};
}

auto TgbImageOnScreen::Render(platform::Bytes frame, const View& view, const GreyWindow& window, bool invert,
                              double scale) const -> std::optional<Rendered> {
  const auto place = ComputeImageOrigin(view);
  if (!place || frame.size() < layout.ByteCount()) return std::nullopt;
  const auto across = VisibleRun(place->left, place->right, cell.width, minimum_size, scale);
  const auto down = VisibleRun(place->top, place->bottom, cell.height, minimum_size, scale);
  if (!across || !down) return std::nullopt;
  Rect part = Rect::At({across->source, down->source}, {across->length, down->length});
  Rendered rendered{Picture(GetScaledLayout(scale)),
                    Rect::At({across->destination, down->destination}, part.size())};

  Picture image(frame, layout, row_order, view.orientation);
  TgbRealValuePoint zoom = view.zoom * scale;
  // The copy above is already turned, so the zoom of a column now applies to its rows.
  if (view.orientation.IsSideways()) std::swap(zoom.x, zoom.y);
  // What won't be seen isn't zoomed.
  const platform::Size zoomed = TgbImageRowZoom::GetZoomedSize(image.size(), zoom),
                       room = rendered.picture.size();
  if (zoomed.width > room.width || zoomed.height > room.height) {
    // The crop is taken in unzoomed pixels. The zoomed result then starts at the visible part
    // itself, which is why `part` moves to the origin.
    image = image.Part(Unzoomed(part, zoom).Intersection(image.bounds()));
    part = Rect::At({}, part.size());
  }
  // The window must come first: it sets the black from which the presentation levels count, and
  // the range that the inversion mirrors.
  if (!output.Apply(image, window)) return std::nullopt;
  if (!presentation_levels.empty()) Present(image, presentation_levels);
  if (invert) TgbImageOnScreenInversion::Apply(image);
  image = TgbImageRowZoom::Zoom(std::move(image), zoom);

  rendered.picture.SetGreys(image.greys());
  // A new picture is all zeros, which is a middle grey when black is negative. The ground is
  // filled after the inversion, so it stays black in an inverted picture too.
  if (const std::int32_t black = image.greys().minimum; black != 0)
    std::ranges::fill(rendered.picture.Samples<std::int16_t>(), black);
  rendered.picture.Paste(image, part, {rendered.visible.left, rendered.visible.top});
  return rendered;
}

}  // namespace NUV_image
