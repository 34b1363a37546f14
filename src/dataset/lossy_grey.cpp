/*
 * Prepares grey frames for the lossy codec and works out how their values fit its range.
 * `PixelTable::Read` unpacks a lookup table from its two elements. `PrepareLossyFrame` normalizes
 * a frame and applies the table, if there is one, while `FittingFor` does the same for all frames
 * to find their lowest and highest value.
 */
#include "dataset/lossy_grey.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "pixel/compression_drivers.h"

namespace NUV_dicom {
namespace {

using platform::Bytes;

constexpr std::int32_t kLongestTable = 0x10000;  // whose count is stored as 0

struct Range {
  // Starts inside out, so that the first sample sets both ends.
  std::int32_t lowest = std::numeric_limits<std::int32_t>::max();
  std::int32_t highest = std::numeric_limits<std::int32_t>::min();
};

template <typename Sample>
Range Widened(Range range, Bytes samples) {
  // An incomplete sample at the end is ignored.
  for (std::size_t at = 0; at + sizeof(Sample) <= samples.size(); at += sizeof(Sample)) {
    const std::int32_t sample = platform::Load<Sample>(&samples[at]);
    range = {std::min(range.lowest, sample), std::max(range.highest, sample)};
  }
  return range;
}

}  // namespace

std::optional<PixelTable> PixelTable::Read(const iDDE* descriptor, const iDDE* data, bool signed_inputs) {
  if (!descriptor || !data || descriptor->Count() < 3 || data->Count() < 1 || !data->GetUShortAt(0))
    return std::nullopt;
  const auto field = [&](std::size_t index) { return descriptor->GetUShortAt(index).value_or(0); };
  const std::int32_t count = field(0) == 0 ? kLongestTable : field(0);
  // The first mapped value has the sign of the pixels: 0xFC18 is -1000 for signed ones and 64536
  // otherwise.
  PixelTable table{signed_inputs ? static_cast<std::int16_t>(field(1)) : field(1), field(2), {}};
  // 8-bit entries may lie two to a word, low byte first: 256 entries in 128 words, where 0x0201
  // holds 1 and then 2.
  const bool packed = table.bits_per_entry == 8 && data->Count() == (count + 1) / 2;
  if (!packed && data->Count() < count) return std::nullopt;
  for (std::int32_t i = 0; i < count; ++i) {
    table.entries.push_back(packed ? *data->GetUShortAt(i / 2) >> (i % 2 * 8) & 0xFF : *data->GetUShortAt(i));
  }
  return table;
}

// Entries above 255 call for 16 bits; otherwise the stored width stays. The width is computed from
// the member `table_`, as the parameter has been moved from, so `table_` must be declared before
// `bits_allocated_`.
GreyPreparation::GreyPreparation(const NUV_image::SampleFormat& stored,
                                 const NUV_image::PixelConversionOptions& options,
                                 std::optional<PixelTable> table)
    : stored_(stored),
      options_(options),
      table_(std::move(table)),
      bits_allocated_(table_ && std::ranges::max(table_->entries) > UINT8_MAX ? 16 : stored.bits_allocated) {}

Bytes GreyPreparation::PrepareLossyFrame(Bytes frame) {
  normalized_.assign(frame.begin(), frame.end());
  NUV_image::SampleFormat format = stored_;
  NormalizePixelsWithRescale(options_, NUV_image::Rescale(), format, normalized_);
  if (!table_) return normalized_;
  // With 8 bits stored and 16-bit entries, 100 bytes become 200. The result is a view of a member,
  // which the next call overwrites.
  looked_up_.resize(frame.size() * bits_allocated_ / stored_.bits_allocated);
  const auto look_up =
      bits_allocated_ == 8 ? NUV_image::LookUp<std::uint8_t> : NUV_image::LookUp<std::uint16_t>;
  look_up({table_->first_mapped, table_->entries}, stored_.bits_allocated, stored_.is_signed, normalized_,
          looked_up_);
  return looked_up_;
}

NUV_image::Rescale GreyPreparation::FittingFor(std::span<const Bytes> frames) {
  constexpr double kStepsInOne = 1e5;  // the slope has five decimals
  const auto widened = bits_allocated_ == 8 ? (is_signed() ? Widened<std::int8_t> : Widened<std::uint8_t>)
                                            : (is_signed() ? Widened<std::int16_t> : Widened<std::uint16_t>);
  Range range;
  for (const Bytes frame : frames) range = widened(range, PrepareLossyFrame(frame));
  const std::int32_t highest_coded = (1 << LossyPrecision(bits_allocated_)) - 1;
  // Values that fit already keep slope 1 and intercept 0. An empty list of frames ends here too,
  // as its range is still inside out.
  if (range.lowest >= 0 && range.highest <= highest_coded) return {};
  const double width = range.highest - range.lowest;
  // Rounded up, so that the highest value can't exceed the coded range: a width of 5000 over 4095
  // steps gives 1.22101, and 5000 / 1.22101 is just below 4095. Equal values throughout would give
  // slope 0, hence the 1.
  return {.slope = width == 0 ? 1 : std::ceil(width * kStepsInOne / highest_coded) / kStepsInOne,
          .intercept = static_cast<double>(range.lowest)};
}

}  // namespace NUV_dicom
