// The steps that take a frame's samples from their stored values to those that the engine works with.
//
// Samples are bytes or little-endian words, without alignment; those of any other width are left as they are.
// Bytes count as unsigned wherever they are compared, looked up or rescaled. Nothing here keeps any state.
#pragma once

#include <cstdint>
#include <span>

#include "platform/bytes.h"

namespace NUV_image {

struct SampleFormat {
  std::int32_t bits_allocated = 0;
  std::int32_t bits_stored = 0;
  std::int32_t high_bit = 0;
  bool is_signed = false;

  friend bool operator==(const SampleFormat&, const SampleFormat&) = default;
};

// Moves the stored bits to the low end of each sample, and fills the bits above with its sign or with zeros.
void NormalizeStoredBits(const SampleFormat& format, platform::MutableBytes samples);
// What `format` is after that.
SampleFormat NormalizedFormat(SampleFormat format);

// Samples from `first` to `last`, whichever is greater, are no part of the picture.
struct Padding {
  bool at_low_end = true;
  std::int32_t first = 0;
  std::int32_t last = 0;
};

// Gives padding the nearest value that the picture has, above it if it is `at_low_end`, or else below.
// Nothing changes when that end of the padding is the extreme of all samples, or when the picture has no such
// value but the limit of the sample type.
void ReplacePadding(const Padding& padding, std::int32_t bits_allocated, bool is_signed,
                    platform::MutableBytes samples);

// Borrows its entries. A sample outside the table takes the nearest entry.
struct LookupTable {
  std::int32_t first_mapped = 0;
  std::span<const std::uint16_t> entries;
};

// Writes the entry of each sample, as an `Out`: a word, or its low byte. The table isn't empty, and
// `destination` has room; it may be the source itself when `Out` is no wider than a sample.
template <typename Out>
void LookUp(const LookupTable& table, std::int32_t bits_allocated, bool is_signed, platform::Bytes source,
            platform::MutableBytes destination);

struct Rescale {
  double slope = 1;
  double intercept = 0;
};

// Whether a sample of `format` can become negative.
bool IsRescaleOutputSigned(const Rescale& rescale, const SampleFormat& format);

// Each sample becomes slope x sample + intercept, rounded toward zero and clamped to a byte, or to a word
// that is signed as `IsRescaleOutputSigned` says.
void ApplyRescale(const Rescale& rescale, const SampleFormat& format, platform::MutableBytes samples);

// Aligned so that it can be atomic without a lock.
struct alignas(8) ValueRange {
  std::int32_t minimum = 0;
  std::int32_t maximum = 0;

  friend bool operator==(const ValueRange&, const ValueRange&) = default;
};

// The smallest and the largest sample. Zeros without samples.
ValueRange FindExtremes(std::int32_t bits_allocated, bool is_signed, platform::Bytes samples);
// The same, but of unsigned words without their lowest bit.
ValueRange ScanPixelRange(std::int32_t bits_allocated, bool is_signed, platform::Bytes samples);

}  // namespace NUV_image
