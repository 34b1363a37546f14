#include "pixel/lookup_operations.h"

#include <algorithm>

namespace NUV_image {
namespace {

using platform::Bytes;
using platform::MutableBytes;

constexpr std::string_view kNoTable = "Memory allocation error";

// In fixed point, on halved entries: the highest may come out a little below 255.
void StretchToBytes(const LookupTable& table, MutableBytes samples) {
  if (samples.empty()) return;
  std::vector<std::uint16_t> words(samples.size());
  LookUp<std::uint16_t>(table, 8, false, samples,
                        {reinterpret_cast<std::uint8_t*>(words.data()), 2 * words.size()});
  const auto [lowest, highest] = std::ranges::minmax(words);
  const std::uint32_t low = lowest & ~1;
  const float scale = 255.0f / std::max<std::uint32_t>((highest & ~1) - low, 1);
  int shift = scale < 1 ? 14 : 13;
  const auto factor = [&] { return static_cast<std::uint32_t>(scale * (1 << shift)); };
  while (factor() > 16384) --shift;
  std::ranges::transform(words, samples.begin(), [low, shift, by = factor()](std::uint32_t word) {
    return std::min(((word - low) & ~1u) * by >> shift, 255u);
  });
}

}  // namespace

TgbLUT::TgbLUT(const LookupTable& table, std::int32_t bits_per_entry, std::int32_t bits_allocated,
               bool is_signed) {
  Init(table, bits_per_entry, bits_allocated, is_signed);
}

bool TgbLUT::Init(const LookupTable& table, std::int32_t bits_per_entry, std::int32_t bits_allocated,
                  bool is_signed) {
  bits_allocated_ = bits_allocated;
  is_signed_ = is_signed;
  return SetTable(table, bits_per_entry);
}

bool TgbLUT::SetTable(const LookupTable& table, std::int32_t bits_per_entry) try {
  first_mapped_ = table.first_mapped;
  bits_per_entry_ = bits_per_entry;
  last_error_ = {};
  entries_.assign(table.entries.begin(), table.entries.end());
  return true;
} catch (const std::bad_alloc&) {
  entries_.clear();
  return false;
}

void TgbLUT::LoadTable(std::span<const std::uint16_t> entries) {
  std::copy_n(entries.begin(), std::min(entries.size(), entries_.size()), entries_.begin());
}

std::size_t TgbLUT::ApplyInPlace(MutableBytes buffer) {
  if (entries_.empty()) {
    last_error_ = kNoTable;
    return 0;
  }
  const LookupTable table{first_mapped_, entries_};
  if (bits_allocated_ != 8) {
    LookUp<std::uint16_t>(table, bits_allocated_, is_signed_, buffer, buffer);
  } else if (bits_per_entry_ <= 8) {
    LookUp<std::uint8_t>(table, bits_allocated_, is_signed_, buffer, buffer);
  } else {
    StretchToBytes(table, buffer);
  }
  return buffer.size();
}

std::size_t TgbModalityLUT::ApplyInPlace(MutableBytes buffer) {
  if (!rescale_) return TgbLUT::ApplyInPlace(buffer);
  if (rescale_->slope != 0 || rescale_->intercept != 0) ApplyRescale(*rescale_, format_, buffer);
  return buffer.size();
}

TgbPaletteColor::TgbPaletteColor(const Palette& palette, std::int32_t bits_per_entry,
                                 std::int32_t bits_allocated, bool is_signed)
    : first_mapped_(palette.first_mapped), bits_allocated_(bits_allocated), is_signed_(is_signed) {
  const std::array tables{palette.red, palette.green, palette.blue};
  const int shift = bits_per_entry == 16 ? 8 : 0;
  for (std::size_t k = 0; k < 3; ++k) {
    for (const std::uint16_t entry : tables[k]) colours_[k].push_back(entry >> shift);
  }
}

std::size_t TgbPaletteColor::ApplyInPlace(MutableBytes buffer) {
  const std::vector<std::uint8_t> indices(buffer.begin(), buffer.begin() + buffer.size() / 3);
  const std::size_t count = bits_allocated_ == 16 ? indices.size() / 2 : indices.size();
  return Convert(indices, buffer.first(3 * count)) ? buffer.size() : 0;
}

std::size_t TgbPaletteColor::Apply(Bytes source, MutableBytes destination) {
  const std::size_t size = OutputSize(source.size());
  return destination.size() >= size && Convert(source, destination.first(size)) ? size : 0;
}

std::size_t TgbPaletteColor::OutputSize(std::size_t input_size) const {
  return 3 * input_size / (bits_allocated_ == 16 ? 2 : 1) + 8;
}

bool TgbPaletteColor::Convert(Bytes indices, MutableBytes planes) {
  const auto& [red, green, blue] = colours_;
  if (red.empty()) last_error_ = kNoTable;
  return ConvertPaletteColorPixels({first_mapped_, red, green, blue}, bits_allocated_, indices, planes,
                                   is_signed_);
}

}  // namespace NUV_image
