// The image operations that take samples through tables. Each keeps a copy of its tables, and fails with
// "Memory allocation error" when they have no entries.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "pixel/image_operations.h"
#include "pixel/normalization.h"

namespace NUV_image {

// Samples keep their width. Where bytes can't hold the entries, the table's range is spread over 0 to 255:
// equal samples stay equal in every frame.
class TgbLUT : public iSTATIC_IMAGE_OPERATION {
 public:
  TgbLUT(const LookupTable& table, std::int32_t bits_per_entry, std::int32_t bits_allocated, bool is_signed);

  // These copy the entries. False, and no table, when memory is short.
  bool Init(const LookupTable& table, std::int32_t bits_per_entry, std::int32_t bits_allocated,
            bool is_signed);
  bool SetTable(const LookupTable& table, std::int32_t bits_per_entry);
  // Overwrites the entries from the first on, as far as both reach.
  void LoadTable(std::span<const std::uint16_t> entries);

  std::size_t ApplyInPlace(platform::MutableBytes buffer) override;

 protected:
  TgbLUT() = default;

 private:
  std::int32_t first_mapped_ = 0;
  std::vector<std::uint16_t> entries_;
  std::int32_t bits_per_entry_ = 0;
  std::int32_t bits_allocated_ = 0;
  bool is_signed_ = false;
};

// A VOI or presentation table is a table and no more.
using TgVOILUT = TgbLUT;

// The modality transform: a table, or `ApplyRescale`.
class TgbModalityLUT final : public TgbLUT {
 public:
  using TgbLUT::TgbLUT;
  // With a slope and an intercept of 0, the samples stay as they are.
  TgbModalityLUT(double slope, double intercept, std::int32_t bits_allocated, std::int32_t high_bit,
                 bool is_signed)
      : rescale_({slope, intercept}),
        format_{.bits_allocated = bits_allocated, .high_bit = high_bit, .is_signed = is_signed} {}

  std::size_t ApplyInPlace(platform::MutableBytes buffer) override;

 private:
  std::optional<Rescale> rescale_;
  SampleFormat format_;
};

// Indices become a red, a green and a blue plane of bytes. Entries of 16 bits give their high byte.
class TgbPaletteColor final : public iSTATIC_IMAGE_OPERATION {
 public:
  TgbPaletteColor(const Palette& palette, std::int32_t bits_per_entry, std::int32_t bits_allocated,
                  bool is_signed);

  // The indices fill the first third of `buffer`. The planes replace them, without gaps.
  std::size_t ApplyInPlace(platform::MutableBytes buffer) override;
  // The planes begin a third of `OutputSize` apart.
  std::size_t Apply(platform::Bytes source, platform::MutableBytes destination) override;
  std::size_t OutputSize(std::size_t input_size) const override;

 private:
  bool Convert(platform::Bytes indices, platform::MutableBytes planes);

  std::int32_t first_mapped_;
  std::array<std::vector<std::uint16_t>, 3> colours_;
  std::int32_t bits_allocated_;
  bool is_signed_;
};

}  // namespace NUV_image
