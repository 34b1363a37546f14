/*
 * Takes samples through tables that the objects own. A value table keeps the width of the samples,
 * while a palette turns each index into three bytes, one per plane. Running out of memory while a
 * value table is set shows up later, as an empty table that makes applying it fail.
 */
#include "pixel/lookup_operations.h"

#include <algorithm>

namespace NUV_image {
namespace {

using platform::Bytes;
using platform::MutableBytes;

constexpr std::string_view kNoTable = "Memory allocation error";

// Needs at least one entry. The limits are copies, so the loop may overwrite the entries: 0, 1000
// and 4095 become 0, 62 and 255. The divisor is at least 1, so a table with a single value above
// 255 becomes all 0.
std::vector<std::uint16_t> FittedToBytes(std::vector<std::uint16_t> entries) {
  const auto [lowest, highest] = std::ranges::minmax(entries);
  if (highest <= 255) return entries;
  for (std::uint16_t& entry : entries) entry = (entry - lowest) * 255 / std::max(highest - lowest, 1);
  return entries;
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

// Keeps the sample width and sign given to `Init`. An empty table is accepted here and only fails
// when applied.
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
  if (bits_allocated_ != 8) {
    LookUp<std::uint16_t>({first_mapped_, entries_}, bits_allocated_, is_signed_, buffer, buffer);
  } else {
    // The lookup keeps an entry's low byte, so without the fitting 256 would come out as 0.
    // `entries_` itself keeps its full range for later calls.
    const std::vector<std::uint16_t> entries = bits_per_entry_ > 8 ? FittedToBytes(entries_) : entries_;
    LookUp<std::uint8_t>({first_mapped_, entries}, bits_allocated_, is_signed_, buffer, buffer);
  }
  return buffer.size();
}

std::size_t TgbModalityLUT::ApplyInPlace(MutableBytes buffer) {
  // Only the constructor with a slope sets `rescale_`, and from then on it goes before any table.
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
  // The red plane would overwrite indices that green and blue still need, hence the copy. With 16
  // bits, a buffer of 600 bytes holds 100 indices in its first 200, and the planes fill the first
  // 300.
  const std::vector<std::uint8_t> indices(buffer.begin(), buffer.begin() + buffer.size() / 3);
  const std::size_t count = bits_allocated_ == 16 ? indices.size() / 2 : indices.size();
  return Convert(indices, buffer.first(3 * count)) ? buffer.size() : 0;
}

std::size_t TgbPaletteColor::Apply(Bytes source, MutableBytes destination) {
  const std::size_t size = OutputSize(source.size());
  return destination.size() >= size && Convert(source, destination.first(size)) ? size : 0;
}

std::size_t TgbPaletteColor::OutputSize(std::size_t input_size) const {
  // 100 indices of 8 bits give 308, so the planes begin at 0, 102 and 204, with 2 unwritten bytes
  // after each of the first two.
  return 3 * input_size / (bits_allocated_ == 16 ? 2 : 1) + 8;
}

bool TgbPaletteColor::Convert(Bytes indices, MutableBytes planes) {
  const auto& [red, green, blue] = colours_;
  if (red.empty()) last_error_ = kNoTable;
  return ConvertPaletteColorPixels({first_mapped_, red, green, blue}, bits_allocated_, indices, planes,
                                   is_signed_);
}

}  // namespace NUV_image
