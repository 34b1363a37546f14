/*
 * Turns the pixels under a figure, or a single pixel, into text. SetImage comes first; when it
 * refuses an image it leaves a default layout, so later calls find nothing inside it. Compute
 * measures raw samples, checks their extremes against the known range and lets Describe convert
 * them to values and drop uncertain lines. Both ways to a text clear the old one first, so a
 * failure never leaves it standing.
 */
#include "display/instance/statistics.h"

#include <algorithm>
#include <cmath>

#include "platform/decimals.h"

namespace NUV_image {

using platform::RealRect;
using platform::Rect;

bool TgbStatisticsFunctions::SetImage(platform::Bytes pixels, const FrameLayout& layout,
                                      const SampleMeaning& meaning) {
  // The sampling code reads every depth other than 8 as 16 bits, so other depths must be refused
  // here.
  const bool known_depth = layout.bits_allocated == 8 || layout.bits_allocated == 16;
  const bool usable = known_depth && !pixels.empty() && pixels.size() >= layout.ByteCount();
  pixels_ = pixels;
  layout_ = usable ? layout : FrameLayout{};
  meaning_ = meaning;
  return usable;
}

bool TgbStatisticsFunctions::Compute(const Rect& clip, RegionKind kind, const RealRect& bounds,
                                     std::span<const TgbRealValuePoint> vertices) {
  text_.clear();
  if (clip.IsEmpty() || clip.Intersection(Rect::At({}, layout_.size)) != clip) return false;
  const std::optional<RegionStatistics> samples = Measure(clip, kind, bounds, vertices);
  // The range is in raw samples, so it is compared before scaling. The two extremes speak for all
  // pixels between them.
  if (samples && AreKnown(samples->minimum, samples->maximum)) text_ = Describe(*samples);
  return !text_.empty();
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

std::u16string TgbStatisticsFunctions::Describe(const RegionStatistics& samples) const {
  std::u16string text;
  const auto add = [&](const Line& line, double value, double error) {
    // Tested before the division below, because the error and the stored step are in units of the
    // undivided value.
    if (!line.shown || !IsTrue(value, error)) return;
    value /= suv_factor_;
    text += (text.empty() ? u"" : u",\n") + line.name + u':' +
            platform::WithDecimals(value, DecimalsOf(value, suv_factor_));
  };
  // A negative step turns the range round.
  const auto [low, high] =
      std::minmax({meaning_.scale.ToValue(samples.minimum), meaning_.scale.ToValue(samples.maximum)});
  add(minimum_, low, meaning_.error);
  add(maximum_, high, meaning_.error);
  // The scale is linear, so the value of the mean is the mean of the values. For the deviation the
  // base drops out and only the size of the step counts.
  add(mean_, meaning_.scale.ToValue(samples.mean), meaning_.error);
  // Here the errors of the pixels nearly cancel out.
  add(deviation_, samples.deviation * std::abs(meaning_.scale.step), meaning_.error / 10);
  return suv_enabled_ && suv_factor_ != 1 && !text.empty() ? u"SUV statistics:\n" + text : text;
}

// At least one, and enough for 1 % of the value, but no more than a tenth of what one stored step is worth.
// Values that aren't whole numbers are told to a thousandth.
int TgbStatisticsFunctions::DecimalsOf(double value, double unit) const {
  const auto [step, base] = meaning_.scale;
  const bool is_whole = step == std::trunc(step) && base == std::trunc(base);
  // A value of 0.807 with step 0.001 gives max(0.000807, 0.0001), hence 4 decimals. The step's
  // share keeps the logarithm finite for a value of 0.
  const double told = std::max(std::abs(value) / (is_whole ? 50 : 1000), std::abs(step) / unit / 10);
  return static_cast<int>(std::clamp(std::ceil(-std::log10(told)), 1.0, 20.0));
}

bool TgbStatisticsFunctions::PixelValueText(platform::Point pixel) {
  text_.clear();
  if (!Rect::At({}, layout_.size).Contains(pixel)) return false;
  const auto sample = [&](int channel) { return SampleAt(layout_, pixels_, pixel, channel); };
  // Colour samples are shown raw, without scale, known range or error.
  if (layout_.samples_per_pixel == 3) {
    text_ = platform::Widen("r:" + std::to_string(sample(0)) + ",g:" + std::to_string(sample(1)) +
                            ",b:" + std::to_string(sample(2)));
    return true;
  }
  const double value = meaning_.scale.ToValue(sample(0));
  if (!AreKnown(sample(0), sample(0)) || !IsTrue(value, meaning_.error)) return false;
  text_ = platform::WithDecimals(value, DecimalsOf(value, 1));
  // DecimalsOf gives at least one decimal, so only zeros after the point are cut: 16140.0 becomes
  // 16140.
  text_.erase(text_.find_last_not_of(u'0') + 1);
  if (text_.back() == u'.') text_.pop_back();
  return true;
}

}  // namespace NUV_image
