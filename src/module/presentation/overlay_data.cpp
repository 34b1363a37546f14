/*
 * Turns a plane of pixels into run bytes for the box round its set pixels, and back into bytes or
 * bits. The setters first copy their input into a `PackedPlane` of one bit a pixel, so that one
 * encoder serves packed bits, words and triples. `Encode` then finds the box, checks that the
 * given pixels reach its end, and joins the runs of its rows into one list. Both decoders zero
 * their target and let `ForEachSetRun` paint the set stretches, clipped to the box because runs
 * may also come from `SetEncoded`.
 */
#include "module/presentation/overlay_data.h"

namespace ndl_impl {
namespace {

using platform::Bytes;
using platform::MutableBytes;
using platform::Rect;
using platform::Size;

constexpr std::uint8_t kRunValue = 0x80;
constexpr std::uint8_t kRunLength = 0x7F;

// Continues the last run as far as its byte allows.
void AppendRun(std::vector<std::uint8_t>& runs, bool value, std::int64_t length) {
  const std::uint8_t fresh = value ? kRunValue : 0;
  // `runs` must hold a byte already. A run that goes on is taken back and split anew: 10 more set
  // pixels after 0xFF make 137, stored as 0xFF and 0x8A.
  if ((runs.back() & kRunValue) == fresh) {
    length += runs.back() & kRunLength;
    runs.pop_back();
  }
  for (; length > 0; length -= kRunLength) runs.push_back(fresh | std::min<std::int64_t>(length, kRunLength));
}

}  // namespace

// The pixels that a plane was given, which may be fewer than its size has.
class TanOverlayData::PackedPlane {
 public:
  PackedPlane(Bytes bits, Size size)
      : width_(size.width),
        count_(std::min(size.Area(), 8 * std::ssize(bits))),
        bits_(bits.begin(), bits.end()) {}

  // Of pixels that take `stride` bytes each.
  PackedPlane(Bytes pixels, std::int64_t stride, Size size, auto is_set)
      : width_(size.width),
        count_(std::min(size.Area(), std::ssize(pixels) / stride)),
        bits_((count_ + 7) / 8) {
    for (std::int64_t i = 0; i < count_; ++i) bits_[i / 8] |= is_set(&pixels[i * stride]) << i % 8;
  }

  bool IsSet(std::int64_t pixel) const { return bits_[pixel / 8] >> pixel % 8 & 1; }
  // The given pixels must reach the last one of the box. With 8 pixels in rows of 6, a box up to
  // column 6 and row 2 needs 1 * 6 + 6 = 12, so it isn't held.
  bool Holds(const Rect& box) const { return std::int64_t{box.bottom - 1} * width_ + box.right <= count_; }

  // Calls `visit(value, first column, end column)` for each run of a row from column `left` up to `right`.
  void ForEachRun(std::int32_t row, std::int32_t left, std::int32_t right, auto visit) const {
    const std::int64_t start = std::int64_t{row} * width_;
    const std::int64_t end = std::min(start + right, count_);
    for (std::int64_t first = start + left; first < end;) {
      const std::int64_t next = EndOfRun(first, end);
      visit(IsSet(first), static_cast<std::int32_t>(first - start), static_cast<std::int32_t>(next - start));
      first = next;
    }
  }

  Rect BoundingBox() const {
    std::optional<Rect> box;
    // Bounded by the pixels given and not by the stated height: one byte for a plane of 65535 by
    // 65535 costs a single row.
    for (std::int32_t row = 0; std::int64_t{row} * width_ < count_ && width_ > 0; ++row) {
      ForEachRun(row, 0, width_, [&](bool value, std::int32_t left, std::int32_t right) {
        if (!value) return;
        // Without height at first; the next line adds the row, as `bottom` is exclusive.
        if (!box) box = {left, row, right, row};
        box = {std::min(box->left, left), box->top, std::max(box->right, right), row + 1};
      });
    }
    return box.value_or(Rect());
  }

 private:
  // Overlays are mostly blank, so whole bytes are skipped where they can be.
  std::int64_t EndOfRun(std::int64_t pixel, std::int64_t end) const {
    const bool value = IsSet(pixel);
    const std::uint8_t whole_byte = value ? 0xFF : 0;
    while (pixel < end && IsSet(pixel) == value) pixel += bits_[pixel / 8] == whole_byte ? 8 - pixel % 8 : 1;
    // The step over a whole byte may pass `end`, when the row stops inside that byte.
    return std::min(pixel, end);
  }

  std::int32_t width_;
  // Must stay declared before `bits_`, whose size is computed from it.
  std::int64_t count_;
  std::vector<std::uint8_t> bits_;
};

bool TanOverlayData::SetFromBits(Bytes bits, Size size) { return Encode({bits, size}); }

bool TanOverlayData::SetFromWords(Bytes words, Size size, int bit_position) {
  // A position outside 0 to 15 gives an empty mask, so no pixel counts as set and `Encode` answers
  // false.
  const unsigned bit = bit_position >= 0 && bit_position <= kHighestBitPosition ? 1u << bit_position : 0;
  const auto is_set = [&](const std::uint8_t* word) {
    return (platform::Load<std::uint16_t>(word) & bit) != 0;
  };
  return Encode({words, sizeof(std::uint16_t), size, is_set});
}

bool TanOverlayData::SetFromTriples(Bytes triples, Size size) {
  return Encode({triples, 3, size, [](const std::uint8_t* rgb) { return rgb[0] || rgb[1] || rgb[2]; }});
}

bool TanOverlayData::Encode(const PackedPlane& plane) {
  Clear();
  const Rect box = plane.BoundingBox();
  // Past this check pixel 0 exists, and the runs of the rows add up to exactly the pixels of the
  // box.
  if (box.IsEmpty() || !plane.Holds(box)) return false;
  box_ = box;
  // A run of length 0 gives `AppendRun` a last byte to look at. It stays in the result when the
  // box begins with the other value than the plane does.
  Runs runs = {plane.IsSet(0) ? kRunValue : std::uint8_t{0}};
  for (std::int32_t row = box.top; row < box.bottom; ++row) {
    plane.ForEachRun(row, box.left, box.right, [&](bool value, std::int32_t left, std::int32_t right) {
      AppendRun(runs, value, right - left);
    });
  }
  runs.shrink_to_fit();
  runs_ = std::make_shared<const Runs>(std::move(runs));
  return true;
}

// Calls `paint(first, end)` for the set pixels inside the box. Answers how many pixels all runs cover.
std::int64_t TanOverlayData::ForEachSetRun(auto paint) const {
  const std::int64_t count = GetPixelCount();
  std::int64_t first = 0;
  for (const std::uint8_t run : GetEncoded()) {
    const std::int64_t end = first + (run & kRunLength);
    // Runs that claim more than the box are cut at its end or skipped, but still counted in the
    // answer.
    if (run & kRunValue && first < count) paint(first, std::min(end, count));
    first = end;
  }
  return first;
}

std::int64_t TanOverlayData::DecodeToBytes(MutableBytes bytes) const {
  if (std::ssize(bytes) < GetPixelCount()) return 0;
  // Only set runs are painted, so clear pixels, and those that the runs don't reach, get their 0
  // here.
  std::fill_n(bytes.begin(), GetPixelCount(), 0);
  return ForEachSetRun(
      [&](std::int64_t first, std::int64_t end) { std::fill_n(&bytes[first], end - first, 1); });
}

std::int64_t TanOverlayData::DecodeToBits(MutableBytes bits) const {
  if (std::ssize(bits) < GetPackedSize()) return 0;
  std::fill_n(bits.begin(), GetPackedSize(), 0);
  const std::int64_t covered = ForEachSetRun([&](std::int64_t first, std::int64_t end) {
    for (std::int64_t pixel = first; pixel < end; ++pixel) bits[pixel / 8] |= 1 << pixel % 8;
  });
  // `bits` has been written even when the answer is 0 for runs that don't fit the box.
  return covered == GetPixelCount() ? GetPackedSize() : 0;
}

}  // namespace ndl_impl
