#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "module/item.h"
#include "platform/bytes.h"
#include "platform/geometry.h"

namespace ndl_impl {

// A plane of one bit a pixel, of which only the box round its set pixels is kept, as runs.
// Copies share them. Pixels are in row order everywhere; packed ones begin at the low bit of a byte.
class TanOverlayData : public ModuleItem<TanOverlayData> {
 public:
  static constexpr int kHighestBitPosition = 15;

  bool IsEmpty() const { return GetEncoded().empty(); }
  // The box, and where it lies in the plane, from 0.
  std::int32_t GetWidth() const { return box_.width(); }
  std::int32_t GetHeight() const { return box_.height(); }
  std::int32_t GetLeft() const { return box_.left; }
  std::int32_t GetTop() const { return box_.top; }
  std::int64_t GetPixelCount() const { return box_.size().Area(); }
  std::int64_t GetPackedSize() const { return (GetPixelCount() + 7) / 8; }

  // The box with 0 or 1 in a byte. Answers how many pixels the runs cover, or 0 when `bytes` is too small.
  std::int64_t DecodeToBytes(platform::MutableBytes bytes) const;
  // The box packed. Answers `GetPackedSize`; 0 when the runs don't cover it exactly, or `bits` is too small.
  std::int64_t DecodeToBits(platform::MutableBytes bits) const;

  // These take a plane of `size`, and ignore the pixels behind it. False and empty when no pixel is set, or
  // the pixels end inside the box.
  bool SetFromBits(platform::Bytes bits, platform::Size size);
  bool SetFromWords(platform::Bytes words, platform::Size size, int bit_position);  // little endian
  bool SetFromTriples(platform::Bytes triples, platform::Size size);                // set unless black

  // A byte for each run: the pixels' value in its high bit, and their number below.
  platform::Bytes GetEncoded() const { return runs_ ? platform::Bytes(*runs_) : platform::Bytes(); }
  std::int64_t GetEncodedSize() const { return std::ssize(GetEncoded()); }
  void SetEncoded(platform::Bytes runs) { runs_ = std::make_shared<const Runs>(runs.begin(), runs.end()); }

 private:
  class PackedPlane;
  using Runs = std::vector<std::uint8_t>;

  bool Encode(const PackedPlane& plane);
  std::int64_t ForEachSetRun(auto paint) const;

  platform::Rect box_;
  std::shared_ptr<const Runs> runs_;
};

}  // namespace ndl_impl

namespace ndl {

using iOVERLAY_DATA = ndl_impl::TanOverlayData;

}  // namespace ndl
