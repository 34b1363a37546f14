/*
 * Converts a frame in two steps: the stored layout is spread out to one Y, Cb, Cr triple for each
 * pixel, and a formula then turns the triples into clamped RGB. SetKind picks a table entry with
 * the formula and the usual layout, and the public conversions decide which layout the bytes have
 * before the private one checks the sizes. Layouts other than triples go through a buffer of their
 * own, so source and destination may share memory.
 */
#include "pixel/ybr.h"

#include <algorithm>
#include <array>
#include <new>
#include <vector>

#include "pixel/frame_drivers.h"

namespace NUV_image {
namespace {

using platform::Bytes;
using platform::MutableBytes;
using Rgb = std::array<int, 3>;

// Works in 64ths, and the shift rounds down. For 200, 100, 150 the red is 64 x 200 + 89 x 22 =
// 14758, which gives 230.
Rgb FromFull(int y, int cb, int cr) {
  cb -= 128;
  cr -= 128;
  return {(64 * y + 89 * cr) >> 6, (64 * y - 22 * cb - 45 * cr) >> 6, (64 * y + 113 * cb) >> 6};
}

// Black is Y 16, and anything darker counts as black. The scale is 148 / 128, so Y 235 gives 253.
Rgb FromPartial(int y, int cb, int cr) {
  y = std::max(y - 16, 0);
  cb -= 128;
  cr -= 128;
  return {(148 * y + 204 * cr) >> 7, (148 * y - 50 * cb - 104 * cr) >> 7, (148 * y + 258 * cb) >> 7};
}

// No 128 comes off the colours here: 100, 0, 0 is grey, and 100, 10, 20 gives 127, 82, 117.
Rgb FromIrreversible(int y, int cb, int cr) {
  return {(256 * y + 358 * cr) >> 8, (256 * y - 88 * cb - 182 * cr) >> 8, (256 * y + 453 * cb) >> 8};
}

// Red and blue are stored as differences from green, so green comes first. 100, 10, 20 gives green
// 100 - 7 = 93, then red 113 and blue 103.
Rgb FromReversible(int y, int cb, int cr) {
  const int green = y - ((cb + cr) >> 2);
  return {cr + green, green, cb + green};
}

// Computes a whole triple before writing any of it, which lets both spans be the same memory. The
// destination's size must be a multiple of three.
template <Rgb (*kFormula)(int, int, int)>
void ConvertTriples(Bytes source, MutableBytes destination) {
  for (std::size_t at = 0; at < destination.size(); at += 3) {
    const Rgb rgb = kFormula(source[at], source[at + 1], source[at + 2]);
    for (std::size_t k = 0; k < 3; ++k) destination[at + k] = std::clamp(rgb[k], 0, 255);
  }
}

// Two neighbours come as Y, Y, Cb, Cr.
void Unpack422(Bytes source, MutableBytes triples) {
  for (std::size_t pair = 0; pair < triples.size() / 6; ++pair) {
    const Bytes in = source.subspan(4 * pair, 4);
    std::ranges::copy(std::array{in[0], in[2], in[3], in[1], in[2], in[3]}, &triples[6 * pair]);
  }
}

// A row of pairs, then a row of Y alone, which has the colours of the row above.
void Unpack420(Bytes source, std::size_t columns, MutableBytes triples) {
  for (std::size_t row = 0; row < triples.size() / (3 * columns); ++row) {
    const MutableBytes out = triples.subspan(3 * columns * row, 3 * columns);
    // Two rows share 3 x columns bytes: 2 x columns of pairs, then columns of Y. A last row
    // without a partner has just the pairs.
    const Bytes pairs = source.subspan(3 * columns * (row / 2));
    Unpack422(pairs, out);
    if (row % 2 == 0) continue;
    for (std::size_t x = 0; x < columns; ++x) out[3 * x] = pairs[2 * columns + x];
  }
}

}  // namespace

struct TgbYBR::Kind {
  std::string_view name;
  Layout layout;
  void (*convert)(Bytes triples, MutableBytes rgb);
};

TgbYBR::TgbYBR(std::int32_t rows, std::int32_t columns, std::int32_t planar_configuration,
               std::string_view photometric)
    : rows_(std::max(rows, 0)), columns_(std::max(columns, 0)), planar_(planar_configuration != 0) {
  SetKind(photometric);
}

void TgbYBR::SetKind(std::string_view photometric) {
  // Static, because kind_ keeps pointing into the table after the call.
  static constexpr Kind kKinds[] = {
      {"YBR_FULL", Layout::kTriples, ConvertTriples<FromFull>},
      {"YBR_FULL_422", Layout::kPairs, ConvertTriples<FromFull>},
      {"YBR_PARTIAL_422", Layout::kPairs, ConvertTriples<FromPartial>},
      {"YBR_PARTIAL_420", Layout::kPairsOfRows, ConvertTriples<FromPartial>},
      {"YBR_ICT", Layout::kTriples, ConvertTriples<FromIrreversible>},
      {"YBR_RCT", Layout::kTriples, ConvertTriples<FromReversible>},
  };
  for (const Kind& kind : kKinds) {
    if (kind.name == photometric) kind_ = &kind;
  }
}

bool TgbYBR::Convert(Bytes source, MutableBytes destination) {
  // A 1 x 2 frame of YBR_FULL_422 with 6 bytes has all colours, and with 4 it has pairs.
  const bool has_all_colours = source.size() >= 3 * rows_ * columns_;
  const Layout layout = kind_ && !has_all_colours ? kind_->layout : Layout::kTriples;
  return Convert(layout == Layout::kTriples && planar_ ? Layout::kPlanes : layout, source, destination);
}

bool TgbYBR::ConvertTriplesInPlace(MutableBytes frame) { return Convert(Layout::kTriples, frame, frame); }

bool TgbYBR::Convert(Layout layout, Bytes source, MutableBytes destination) try {
  // Sizes that don't fit leave the text empty.
  last_error_ = kind_ ? "" : "Photometric interpretation is not YBR";
  const std::size_t count = rows_ * columns_;
  if (!kind_ || count == 0 || destination.size() < 3 * count) return false;
  destination = destination.first(3 * count);

  std::vector<std::uint8_t> triples(layout == Layout::kTriples ? 0 : 3 * count);
  if (layout == Layout::kPairs) {
    if (count % 2 != 0 || source.size() < 2 * count) return false;
    Unpack422(source, triples);
  } else if (layout == Layout::kPairsOfRows) {
    // Every row has its Y, and every first row of two has as many colour bytes as columns: 3 rows
    // of 2 need 6 + 4 = 10.
    if (columns_ % 2 != 0 || source.size() < count + (rows_ + 1) / 2 * columns_) return false;
    Unpack420(source, columns_, triples);
  } else {
    if (source.size() < 3 * count) return false;
    if (layout == Layout::kPlanes) NUV_dicom::InterleavePlanes(source.first(3 * count), triples);
  }
  // The buffer is empty only for triples, which are read straight from the source.
  kind_->convert(triples.empty() ? source : triples, destination);
  return true;
} catch (const std::bad_alloc&) {
  last_error_ = "Memory allocation error";
  return false;
}

}  // namespace NUV_image
