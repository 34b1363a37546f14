// How grey frames are made ready for lossy coding, and the tables that a data set has for its pixels.
#pragma once

#include <optional>
#include <vector>

#include "element/element.h"
#include "pixel/normalization.h"

namespace NUV_dicom {

struct PixelTable {
  // Nothing unless both are there, with all entries that are described. Two of 8 bits may share a word.
  static std::optional<PixelTable> Read(const iDDE* descriptor, const iDDE* data, bool signed_inputs);

  std::int32_t first_mapped = 0;
  std::int32_t bits_per_entry = 0;
  std::vector<std::uint16_t> entries;
};

// Takes grey frames from their stored bits to whole bytes or words: without padding, and through the modality
// table if there is one. They are never rescaled, which would round them.
class GreyPreparation {
 public:
  GreyPreparation(const NUV_image::SampleFormat& stored, const NUV_image::PixelConversionOptions& options,
                  std::optional<PixelTable> table);

  // Of the prepared samples. Bytes become words when the table's entries need them.
  std::int32_t bits_allocated() const { return bits_allocated_; }
  bool is_signed() const { return stored_.is_signed && !table_; }

  // Good until the next call.
  platform::Bytes PrepareLossyFrame(platform::Bytes frame);

  // The one rescale that turns numbers of the lossy precision into the prepared samples of all frames. It
  // changes nothing when these fit as they are.
  NUV_image::Rescale FittingFor(std::span<const platform::Bytes> frames);

 private:
  NUV_image::SampleFormat stored_;
  NUV_image::PixelConversionOptions options_;
  std::optional<PixelTable> table_;
  std::int32_t bits_allocated_;
  std::vector<std::uint8_t> normalized_;
  std::vector<std::uint8_t> looked_up_;
};

}  // namespace NUV_dicom
