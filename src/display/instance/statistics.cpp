#include "display/instance/statistics.h"

#include "platform/decimals.h"

namespace NUV_image {

using platform::RealRect;
using platform::Rect;

bool TgbStatisticsFunctions::SetImage(platform::Bytes pixels, const FrameLayout& layout) {
  const bool known_depth = layout.bits_allocated == 8 || layout.bits_allocated == 16;
  const bool usable = known_depth && !pixels.empty() && pixels.size() >= layout.ByteCount();
  pixels_ = pixels;
  layout_ = usable ? layout : FrameLayout{};
  return usable;
}

bool TgbStatisticsFunctions::Compute(const Rect& clip, RegionKind kind, const RealRect& bounds,
                                     std::span<const TgbRealValuePoint> vertices) {
  text_.clear();
  if (clip.IsEmpty() || clip.Intersection(Rect::At({}, layout_.size)) != clip) return false;
  const std::optional<RegionStatistics> statistics = Measure(clip, kind, bounds, vertices);
  if (statistics) text_ = Describe(*statistics);
  return statistics.has_value();
}

std::optional<RegionStatistics> TgbStatisticsFunctions::Measure(
    const Rect& clip, RegionKind kind, const RealRect& bounds,
    std::span<const TgbRealValuePoint> vertices) const {
  switch (kind) {
    case RegionKind::kRectangle:
      return TgbPixelDataFunctorRect(clip).Measure(layout_, pixels_);
    case RegionKind::kEllipse:
      return TgbPixelDataFunctorEllipse(clip, bounds).Measure(layout_, pixels_);
    case RegionKind::kPolygon:
      return TgbPixelDataFunctorPolygon(clip, vertices).Measure(layout_, pixels_);
  }
  return RegionStatistics{};
}

std::u16string TgbStatisticsFunctions::Describe(const RegionStatistics& statistics) const {
  std::u16string text;
  const auto add = [&](const Line& line, double value) {
    if (line.shown)
      text +=
          (text.empty() ? u"" : u",\n") + line.name + u':' + platform::WithDecimals(value / suv_factor_, 1);
  };
  add(minimum_, statistics.minimum);
  add(maximum_, statistics.maximum);
  add(mean_, statistics.mean);
  add(deviation_, statistics.deviation);
  return suv_enabled_ && suv_factor_ != 1 && !text.empty() ? u"SUV statistics:\n" + text : text;
}

bool TgbStatisticsFunctions::PixelValueText(platform::Point pixel) {
  text_.clear();
  if (!Rect::At({}, layout_.size).Contains(pixel)) return false;
  const auto sample = [&](int channel) { return std::to_string(SampleAt(layout_, pixels_, pixel, channel)); };
  text_ = platform::Widen(
      layout_.samples_per_pixel == 3 ? "r:" + sample(0) + ",g:" + sample(1) + ",b:" + sample(2) : sample(0));
  return true;
}

}  // namespace NUV_image
