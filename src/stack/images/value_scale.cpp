#include "stack/images/value_scale.h"

#include <algorithm>
#include <cmath>

namespace ndl {
namespace {

// 12 bits of greys: a picture may use no more than a small part of them.
constexpr double kEnoughValues = 4095;
// Of CT images. They leave the ends of their 16 bits empty, which it would take out of a word.
constexpr double kGreatestOffset = 8192;

// Whether samples can hold all values, in that step and from 0 on.
bool Fit(const ValueSpread& all, double step, bool are_words) {
  const double low = std::round(all.lowest / step), high = std::round(all.highest / step);
  if (low >= 0) return high <= (are_words ? 65535 : 255);
  return are_words && low >= -32768 && high <= 32767;
}

}  // namespace

ValueSpread ValueSpread::Of(const iDICOM_MODALITY_LUT* item, const TanDICOMImageViewImagePixelMacro& pixels) {
  const double count = std::exp2(pixels.bitsStored), first = pixels.IsSigned() ? -count / 2 : 0;
  if (!item) return {first, first + count - 1, 1};
  if (!item->GetFormula()) return {item->GetMinValue(), item->GetMaxValue(), 1};
  const auto [lowest, highest] = std::minmax({item->ValueOf(first), item->ValueOf(first + count - 1)});
  const auto [slope, intercept] = std::pair(item->GetFormula()->slope, item->GetFormula()->intercept);
  if (slope != 1 || std::abs(intercept) > kGreatestOffset) return {lowest, highest, std::abs(slope)};
  return {std::max(lowest, -32768.0), std::min(highest, lowest < 0 ? 32767.0 : 65535.0), slope};
}

bool ValueScale::Holds(const ValueSpread& values, std::int32_t bits_allocated) const {
  const double span = values.highest - values.lowest;
  return Fit({values.lowest - base, values.highest - base, values.step}, step, bits_allocated == 16) &&
         (values.step >= step || span >= kEnoughValues * step);
}

ValueScale ValueScale::For(std::span<const ValueSpread> images, std::int32_t bits_allocated) {
  ValueSpread all = images.front();
  for (const auto& [lowest, highest, step] : images) {
    all = {std::min(all.lowest, lowest), std::max(all.highest, highest), std::max(all.step, step)};
  }
  if (ValueScale().Holds(all, bits_allocated)) return {};
  const bool are_words = bits_allocated == 16;
  const double step = std::max(all.step, (all.highest - all.lowest) / (are_words ? 65535 : 255));
  if (!std::isnormal(step)) return {};
  return {step, Fit(all, step, are_words) ? 0 : all.lowest};
}

}  // namespace ndl
