/*
 * Copies the samples of a frame once and renders prints from that copy. CopyFramePixels sharpens,
 * finds the window and subtracts the mask, in that order, since each step works on the result of
 * the one before. Alongside the samples it keeps the window of the view and the range a print must
 * preserve. Render then applies a target's window, maps the palette and burns the graphics in.
 */
#include "export/print/print_frame.h"

#include "export/print/graphics.h"
#include "export/print/print_cell.h"
#include "render/kernels/raster.h"
#include "render/kernels/sharpening.h"
#include "render/operations/mask.h"

namespace NUV_image {
namespace {

// What is burnt in can be black and white, though no value of the image is.
bool HasGraphics(const TgbImageInstance& image) {
  const CurrentState state = image.GetState();
  if (!state) return false;
  const ndl::TanDICOMStackViewObjects& objects = state->Objects;
  return objects.Overlay.Count() > 0 || objects.GraphicAnnotation.Count() > 0 || objects.Shutter.Count() > 0;
}

}  // namespace

std::optional<PrintFrame> PrintFrame::CopyFramePixels(TgbImageInstance& image) {
  const TgbImageInstanceModule& module = image.GetModule();
  const ndl::FrameHandle frame = image.GetStackImage();
  const std::optional<ValueRange> range = frame ? frame->GetImage().valueRange() : std::nullopt;
  PrintFrame copy(image);
  copy.layout_ = module.LayoutOf(image.GetImageIndex());
  // Without a frame there is no range either, so the first test also guards the pointer in the
  // second.
  if (!range || frame->GetPixels().size() < copy.layout_.ByteCount()) return std::nullopt;

  const platform::Bytes pixels = frame->GetPixels().first(copy.layout_.ByteCount());
  copy.samples_.assign(pixels.begin(), pixels.end());
  if (const double strength = module.GetSharpening(); strength != 0) {
    // Reads from the frame and writes to the copy, so no pixel is computed from neighbours that
    // are already sharpened.
    Convolve3x3(copy.layout_, pixels, copy.samples_, strength, range->minimum, range->maximum);
  }
  const auto [least, greatest] = *range;
  const bool is_colour = copy.layout_.samples_per_pixel == 3;
  // A flat image has equal ends; raising the upper one by 1 keeps the range from having no width.
  copy.range_ = is_colour ? kAllLevels : GreyWindow::Between(least, std::max(greatest, least + 1));
  // An automatic window is measured on the sharpened samples, so it has to come after them.
  copy.window_ = image.IsAutoWindow() ? AutomaticWindow(image, copy.layout_, copy.samples_)
                                      : image.view().window.Drawable();
  if (!is_colour && HasGraphics(image)) {
    // Widened to hold the window's ends as well: values of 100 to 900 with a window of 200 to 1200
    // give 100 to 1200.
    copy.range_ = GreyWindow::Between(std::min(copy.range_.low(), copy.window_.low()),
                                      std::max(copy.range_.high(), copy.window_.high()));
  }
  if (image.HasMaskOperation() && !copy.RenderMaskToBuffer()) return std::nullopt;
  // These come after the window, which the reader can't apply any more.
  if (copy.GetPalette() || !module.GetPresentationLevels(image.GetImageIndex(), /*bits=*/8).empty())
    copy.range_ = copy.window_;
  return copy;
}

const PaletteTable* PrintFrame::GetPalette() const {
  return image_.IsColoured() ? image_.GetModule().GetPaletteTableOfImage(image_.GetImageIndex()) : nullptr;
}

// The difference of what the window shows.
bool PrintFrame::RenderMaskToBuffer() {
  // Works on 8-bit levels beside the samples, which stay as they were until every step has
  // succeeded.
  TgbComDynamicOperationsClient client;
  TgbImageOperationMask mask;
  std::vector<std::uint8_t> levels(layout_.SampleCount());
  if (!client.Create(layout_.samples_per_pixel, layout_.bits_allocated, layout_.is_planar) ||
      !mask.Prepare(image_, client) || !mask.SubtractWithWindow(samples_, levels, window_) ||
      !mask.ApplyDisplayWindow(levels)) {
    return false;
  }
  // The window is now part of the samples, so applying the old one again would be wrong. The
  // subtraction above still needed it.
  window_ = range_ = kAllLevels;
  if (layout_.bits_allocated == 8) {
    samples_ = std::move(levels);
  } else {
    // The layout still says more than 8 bits, so the levels are widened to match it.
    WidenPixels8(levels, samples_);
  }
  return true;
}

GreyWindow PrintFrame::WindowIn(const Picture& picture, const Target& target) const {
  // Target's window was stretched over 0 to white. If it starts at 100 and is 510 wide, a white of
  // 255 gives a gain of 0.5, so a view centred on 200 with width 100 becomes 50 and 50. Inversion
  // mirrors the centre to 205 and leaves the width.
  const double white = picture.greys().maximum, gain = white / target.window.width;
  const double centre = (window_.centre - target.window.low()) * gain;
  return {window_.width * gain, IsPrintInverted(image_, target.view) ? white - centre : centre};
}

std::optional<TgbImageOnScreen::Rendered> PrintFrame::Render(const Target& target) const {
  const TgbImageInstanceModule& module = image_.GetModule();
  const TgbImageOnScreen on_screen{layout_,
                                   {target.bits_stored},
                                   target.cell,
                                   module.GetLayersFollowImage(),
                                   module.GetPresentationLevels(image_.GetImageIndex(), target.bits_stored)};
  auto rendered = on_screen.Render(samples_, TgbImageOnScreen::View::Of(target.view, target.display_scale),
                                   target.window, IsPrintInverted(image_, target.view), target.scale);
  if (!rendered) return std::nullopt;
  if (target.window != window_) rendered->picture.SetWindow(WindowIn(rendered->picture, target));
  // Comes before the graphics, so that they keep their own colours.
  if (const PaletteTable* palette = GetPalette())
    TgbMapBufferToPaletteColorLut::Map(rendered->picture, *palette);
  const PrintedImage printed{image_, target.view, target.display_scale * target.scale, rendered->picture};
  const platform::Font font =
      target.font.WithHeight(PrintFontHeight(target.font.description().height, target.scale));
  // Stops at the first step that fails, and the half-burnt picture is then dropped.
  const bool burnt = TgbCopyOverlaysToBuffer::Copy(printed) && RenderShuttersToBuffer(printed) &&
                     (!target.reference_lines || TgbCopyRefernceLinesToBuffer::Copy(printed)) &&
                     RenderGraphicAnnotationsToBuffer(printed, font);
  if (!burnt) rendered.reset();
  return rendered;
}

bool IsPrintInverted(const TgbImageInstance& image, const ViewSettings& view) {
  // An inverted view of a negative image cancels out and needs no turning.
  return view.inverted != image.GetModule().IsNegative(image.GetImageIndex());
}

platform::Font InformationFont(const TgbImageInstance& image, platform::FontHandle otherwise) {
  auto* information = image.GetInformation();
  return information ? information->GetFont() : platform::FontOf(otherwise);
}

}  // namespace NUV_image
