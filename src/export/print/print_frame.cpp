#include "export/print/print_frame.h"

#include "export/print/graphics.h"
#include "export/print/print_cell.h"
#include "render/kernels/sharpening.h"
#include "render/operations/mask.h"

namespace NUV_image {
namespace {

constexpr std::int32_t kWhite = 255;

ValueRange Widened(ValueRange range) {
  return {range.minimum, std::max(range.maximum, platform::Saturate(range.minimum + std::int64_t{1}))};
}

// Levels from black to white become the words that a window with these ends shows so.
void MapBytesToRange(platform::Bytes levels, ValueRange ends, ValueRange limits,
                     platform::MutableBytes words) {
  const std::int64_t span = std::int64_t{ends.maximum} - ends.minimum;
  for (std::size_t i = 0; i < levels.size(); ++i) {
    const auto value =
        std::clamp<std::int64_t>(ends.minimum + span * levels[i] / kWhite, limits.minimum, limits.maximum);
    platform::Store<std::uint16_t>(value, &words[2 * i]);
  }
}

}  // namespace

std::optional<PrintFrame> PrintFrame::CopyFramePixels(TgbImageInstance& image,
                                                      const TgbImageInstance& view_source) {
  const TgbImageInstanceModule& module = image.GetModule();
  const ndl::FrameHandle frame = image.GetStackImage();
  const std::optional<ValueRange> range = frame ? frame->GetImage().valueRange() : std::nullopt;
  PrintFrame copy(image, view_source.GetViewOption62());
  copy.layout_ = module.LayoutOf(image.GetImageIndex());
  if (!range || frame->GetPixels().size() < copy.layout_.ByteCount()) return std::nullopt;

  const platform::Bytes pixels = frame->GetPixels().first(copy.layout_.ByteCount());
  copy.samples_.assign(pixels.begin(), pixels.end());
  if (const double strength = module.GetSharpening(); strength != 0) {
    Convolve3x3(copy.layout_, pixels, copy.samples_, strength, range->minimum, range->maximum);
  }
  copy.range_ = Widened(*range);
  copy.window_ = view_source.IsAutoWindow() ? GreyWindow::Between(copy.range_.minimum, copy.range_.maximum)
                                            : view_source.view().window;
  const bool subtracted = image.HasMaskOperation();
  if (subtracted && !copy.RenderMaskToBuffer()) return std::nullopt;
  // A difference and a presentation table both come after the window, which the host can't apply any more.
  if (subtracted || !module.GetPresentationLevels(image.GetImageIndex(), /*bits=*/8).empty()) {
    const ValueRange ends = WindowEnds(copy.window_);
    copy.range_ = Widened({ends.minimum, ends.maximum - 1});
  }
  return copy;
}

bool PrintFrame::RenderMaskToBuffer() {
  TgbComDynamicOperationsClient client;
  TgbImageOperationMask mask;
  std::vector<std::uint8_t> levels(layout_.SampleCount());
  if (!client.Create(layout_.samples_per_pixel, layout_.bits_allocated, layout_.is_planar) ||
      !mask.Prepare(image_, client) || !mask.SubtractWithWindow(samples_, levels, window_) ||
      !mask.ApplyDisplayWindow(levels)) {
    return false;
  }
  if (layout_.bits_allocated == 8) {
    samples_ = std::move(levels);
    window_ = {};
  } else {
    const TgbImageInstanceModule& module = image_.GetModule();
    MapBytesToRange(levels, WindowEnds(window_), {module.GetMinValue(), module.GetMaxValue()}, samples_);
  }
  return true;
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
  if (const PaletteTable* palette = module.GetPaletteTableOfImage(image_.GetImageIndex());
      palette && coloured_) {
    TgbMapBufferToPaletteColorLut::Map(rendered->picture, *palette);
  }
  const PrintedImage printed{image_, target.view, target.display_scale * target.scale, rendered->picture};
  const platform::Font font =
      target.font.WithHeight(PrintFontHeight(target.font.description().height, target.scale));
  const bool burnt = TgbCopyOverlaysToBuffer::Copy(printed) && RenderShuttersToBuffer(printed) &&
                     (!target.reference_lines || TgbCopyRefernceLinesToBuffer::Copy(printed)) &&
                     RenderGraphicAnnotationsToBuffer(printed, font);
  if (!burnt) rendered.reset();
  return rendered;
}

ValueRange WindowEnds(const GreyWindow& window) {
  const std::int32_t low = platform::Truncate(window.low());
  return Widened({low, platform::Truncate(low + window.width)});
}

bool IsPrintInverted(const TgbImageInstance& image, const ViewSettings& view) {
  return view.inverted != image.GetModule().IsNegative(image.GetImageIndex());
}

platform::Font InformationFont(const TgbImageInstance& image, platform::FontHandle otherwise) {
  auto* information = image.GetInformation();
  return information ? information->GetFont() : platform::FontOf(otherwise);
}

}  // namespace NUV_image
