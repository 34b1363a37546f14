/*
 * Turns samples of one or two bytes into grey levels from 0 to 255. Set computes the level for
 * every bit pattern of the sample type, and Apply then looks each sample up, so the arithmetic is
 * done per possible value and not per pixel. Set has to run before Apply, which takes both the
 * levels and the type from it.
 */
#include "components/dynamic_operations/window_table.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <type_traits>

#include "platform/wide_vectors.h"

namespace dynamic_operations {
namespace {

using platform::SampleAt;
using platform::WithType;

constexpr double kWhite = 255;
constexpr double kNarrowest = 2;

WITH_WIDE_VECTORS void FillLevels(Window window, SampleType type, std::uint8_t* levels) {
  const double low = window.centre - window.width / 2;
  WithType(type, [=]<typename T>(T) {
    // Each pattern of bits is an index, and its value is what T makes of it: for a signed word
    // 0xFFFF counts as -1. Apply finds the same entry by casting the sample to unsigned.
    for (std::int32_t bits = 0; bits < 1 << 8 * sizeof(T); ++bits) {
      const double level = (static_cast<T>(bits) - low) * kWhite / window.width + 0.5;
      // The 0.5 makes the cast round: with centre 127.5 and width 255, `low` is 0 and the value 7
      // gives 7.5, cut to 7.
      levels[bits] = static_cast<std::int32_t>(std::min(kWhite, std::max(0.0, level)));
    }
  });
}

}  // namespace

SampleType TypeOfSamples(std::int32_t bytes, bool is_signed, float slope, float intercept) {
  if (bytes == 1) return SampleType::kByte;
  return is_signed || slope < 0 || intercept < 0 ? SampleType::kSignedWord : SampleType::kWord;
}

bool Window::IsUsable() const { return std::isfinite(centre) && std::isfinite(width) && width > 0; }

WITH_WIDE_VECTORS Window WindowOfAllValues(SampleType type, const std::uint8_t* samples, std::size_t count) {
  return WithType(type, [=]<typename T>(T) {
    T lowest = std::numeric_limits<T>::max(), highest = std::numeric_limits<T>::min();
    for (std::size_t i = 0; i < count; ++i) {
      lowest = std::min(lowest, SampleAt<T>(samples, i));
      highest = std::max(highest, SampleAt<T>(samples, i));
    }
    // The window begins at the value itself, whose level is then 0.5, cut to 0.
    if (lowest == highest) return Window{lowest + kNarrowest / 2, kNarrowest};  // black
    return Window{(lowest + highest) / 2.0, std::max<double>(highest - lowest, kNarrowest)};
  });
}

void WindowTable::Set(const Window& window, SampleType type) {
  // A new table has a window of width 0, which no usable window equals, so the first call does
  // fill the levels.
  if (window != window_ || type != type_) FillLevels(window, type, levels_.data());
  window_ = window;
  type_ = type;
}

// Eight levels are stored at once. Their samples have been read by then, so it works in place.
void WindowTable::Apply(const std::uint8_t* samples, std::size_t count, std::uint8_t* destination) const {
  WithType(type_, [&]<typename T>(T) {
    const auto level = [=, this](std::size_t i) {
      return levels_[std::make_unsigned_t<T>(SampleAt<T>(samples, i))];
    };
    std::size_t i = 0;
    for (; i + 8 <= count; i += 8) {
      std::uint64_t eight = 0;
      // Level k goes into byte k, which is its place in memory on a little-endian machine.
      for (std::size_t k = 0; k < 8; ++k) eight |= std::uint64_t{level(i + k)} << 8 * k;
      std::memcpy(destination + i, &eight, sizeof(eight));
    }
    for (; i < count; ++i) destination[i] = level(i);
  });
}

}  // namespace dynamic_operations
