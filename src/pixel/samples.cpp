// Each loop here runs over every pixel of every image. They are plain, branchless and in the narrowest type
// that will do, so that the compiler vectorises them: look at bench_image_operations after a change.
#include "pixel/samples.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <utility>
#include <vector>

#include "platform/wide_vectors.h"

namespace NUV_image {
namespace {

using platform::Bytes;
using platform::MutableBytes;

template <typename T>
constexpr T kLowest = std::numeric_limits<T>::min();
template <typename T>
constexpr T kHighest = std::numeric_limits<T>::max();

// Calls `action` with a value of the type that the samples have.
template <typename Action>
void WithSampleType(std::int32_t bits_allocated, bool is_signed, Action action) {
  if (bits_allocated == 8) action(std::uint8_t{});
  if (bits_allocated == 16) is_signed ? action(std::int16_t{}) : action(std::uint16_t{});
}

// Not `platform::Load`: its way through an array keeps the compiler from vectorising.
template <typename T>
T SampleAt(Bytes samples, std::size_t index) {
  T sample;
  std::memcpy(&sample, &samples[index * sizeof(T)], sizeof(T));
  return sample;
}

template <typename In, typename Out = In, typename Function>
void Transform(Bytes source, MutableBytes destination, Function function) {
  for (std::size_t i = 0; i < source.size() / sizeof(In); ++i) {
    const Out result = function(SampleAt<In>(source, i));
    std::memcpy(&destination[i * sizeof(Out)], &result, sizeof(Out));
  }
}

// Turning all bits over reverses the order of values, so `flip` makes the high end's case the low end's.
template <typename T>
void ReplacePaddingOf(const Padding& padding, MutableBytes samples) {
  if (!std::in_range<T>(padding.first) || !std::in_range<T>(padding.last)) return;
  const T flip = padding.at_low_end ? 0 : ~0;
  const auto [first, last] = std::minmax<T>({T(padding.first ^ flip), T(padding.last ^ flip)});
  T extreme = kHighest<T>;
  T nearest = kHighest<T>;
  for (std::size_t i = 0; i < samples.size() / sizeof(T); ++i) {
    const T value = SampleAt<T>(samples, i) ^ flip;
    const T is_beyond = -(value > last);
    extreme = std::min(extreme, value);
    nearest = std::min<T>(nearest, (value & is_beyond) | (kHighest<T> & ~is_beyond));
  }
  if (extreme >= last || nearest == kHighest<T>) return;
  Transform<T>(samples, samples, [=, first = first, last = last](T sample) {
    const T value = sample ^ flip;
    const T is_padding = -((value >= first) & (value <= last));
    return ((value & ~is_padding) | (nearest & is_padding)) ^ flip;
  });
}

// An entry for every value of `T`, from the lowest on: looking up is twice as fast with nothing to clamp.
template <typename T, typename Out>
std::vector<Out> CompleteTable(const LookupTable& table) {
  std::vector<Out> complete(kHighest<T> - kLowest<T> + 1, table.entries.back());
  const std::int64_t start = std::int64_t{table.first_mapped} - kLowest<T>;
  const auto first = std::clamp<std::int64_t>(start, 0, std::ssize(complete));
  const auto end = std::min(start + std::ssize(table.entries), std::ssize(complete));
  std::fill_n(complete.begin(), first, table.entries.front());
  for (std::int64_t i = first; i < end; ++i) complete[i] = table.entries[i - start];
  return complete;
}

// Stays out of its caller: with limits that are constants, the compiler clamps in a slower way.
template <typename T>
WITH_WIDE_VECTORS void RescaleInto(const Rescale& rescale, double lowest, double highest,
                                   MutableBytes samples) {
  const double slope = rescale.slope;
  const double intercept = rescale.intercept;
  // What nearly every CT image asks for takes no multiplication, and stays within the width of a sample.
  const double first = std::max<double>(lowest - intercept, kLowest<T>);
  const double last = std::min<double>(highest - intercept, kHighest<T>);
  if (slope == 1 && intercept == std::trunc(intercept) && first <= last) {
    Transform<T>(samples, samples,
                 [first = T(first), last = T(last), offset = T(std::int32_t(intercept))](T value) {
                   return std::min(std::max(value, first), last) + offset;
                 });
    return;
  }
  // In this order of arguments, what is not a number becomes `lowest`.
  Transform<T>(samples, samples, [=](T value) {
    return static_cast<std::int32_t>(std::min(highest, std::max(lowest, slope * value + intercept)));
  });
}

}  // namespace

WITH_WIDE_VECTORS void NormalizeStoredBits(const SampleFormat& format, MutableBytes samples) {
  if (format.bits_stored < 1) return;
  const int shift = std::clamp<std::int64_t>(std::int64_t{format.high_bit} + 1 - format.bits_stored, 0, 16);
  if (shift == 0 && format.bits_stored >= format.bits_allocated) return;
  WithSampleType(format.bits_allocated, false, [&]<typename T>(T) {
    const int stored = std::min(format.bits_stored, format.bits_allocated);
    const T mask = shift < 16 ? (1 << stored) - 1 : 0;
    const T sign = format.is_signed ? 1 << (stored - 1) : 0;
    Transform<T>(samples, samples, [=](T value) { return (((value >> (shift & 15)) & mask) ^ sign) - sign; });
  });
}

SampleFormat NormalizedFormat(SampleFormat format) {
  if (format.is_signed) format.bits_stored = format.bits_allocated;
  if (format.bits_stored > 0 && (format.is_signed || format.high_bit >= format.bits_stored)) {
    format.high_bit = format.bits_stored - 1;
  }
  return format;
}

WITH_WIDE_VECTORS void ReplacePadding(const Padding& padding, std::int32_t bits_allocated, bool is_signed,
                                      MutableBytes samples) {
  WithSampleType(bits_allocated, is_signed, [&]<typename T>(T) { ReplacePaddingOf<T>(padding, samples); });
}

template <typename Out>
void LookUp(const LookupTable& table, std::int32_t bits_allocated, bool is_signed, Bytes source,
            MutableBytes destination) {
  WithSampleType(bits_allocated, is_signed, [&]<typename T>(T) {
    const std::vector<Out> complete = CompleteTable<T, Out>(table);
    Transform<T, Out>(source, destination,
                      [at_zero = &complete[-kLowest<T>]](T value) { return at_zero[value]; });
  });
}

template void LookUp<std::uint8_t>(const LookupTable&, std::int32_t, bool, Bytes, MutableBytes);
template void LookUp<std::uint16_t>(const LookupTable&, std::int32_t, bool, Bytes, MutableBytes);

bool IsRescaleOutputSigned(const Rescale& rescale, const SampleFormat& format) {
  if (format.is_signed) {
    return std::exp2(format.bits_allocated - 1.0) * std::abs(rescale.slope) > rescale.intercept;
  }
  const double highest = std::exp2(format.high_bit + 1.0) - 1;
  return (rescale.slope < 0 ? std::trunc(highest * rescale.slope) : 0) + rescale.intercept < 0;
}

void ApplyRescale(const Rescale& rescale, const SampleFormat& format, MutableBytes samples) {
  if (rescale.slope == 1 && rescale.intercept == 0) return;
  WithSampleType(format.bits_allocated, format.is_signed, [&]<typename T>(T) {
    const std::int32_t lowest = sizeof(T) == 2 && IsRescaleOutputSigned(rescale, format) ? -32768 : 0;
    RescaleInto<T>(rescale, lowest, lowest + (sizeof(T) == 2 ? 65535 : 255), samples);
  });
}

WITH_WIDE_VECTORS ValueRange FindExtremes(std::int32_t bits_allocated, bool is_signed, Bytes samples) {
  ValueRange range;
  WithSampleType(bits_allocated, is_signed, [&]<typename T>(T) {
    T minimum = kHighest<T>;
    T maximum = kLowest<T>;
    for (std::size_t i = 0; i < samples.size() / sizeof(T); ++i) {
      const T value = SampleAt<T>(samples, i);
      minimum = std::min(minimum, value);
      maximum = std::max(maximum, value);
    }
    if (minimum <= maximum) range = {minimum, maximum};
  });
  return range;
}

ValueRange ScanPixelRange(std::int32_t bits_allocated, bool is_signed, Bytes samples) {
  const auto [minimum, maximum] = FindExtremes(bits_allocated, is_signed, samples);
  const std::int32_t kept_bits = bits_allocated == 16 && !is_signed ? ~1 : ~0;
  return {minimum & kept_bits, maximum & kept_bits};
}

}  // namespace NUV_image
