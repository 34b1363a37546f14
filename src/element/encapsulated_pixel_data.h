// Compressed pixel data: fragments, and the frames that they make up.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "element/element_set.h"

namespace NUV_dicom {

// Where fragments and frames start. An offset counts encoded bytes from the header of the first fragment.
struct FragmentMap {
  std::int64_t FragmentCount() const { return std::ssize(fragments) - 1; }
  // Takes `frames` from an offset table whose entries ascend from 0 over starts of `fragments`, counted with
  // their headers or, as some writers do, without. Any other table counts as empty.
  void FollowTable(std::span<const std::uint64_t> table);
  // `frames`, or else one frame of all fragments, if any.
  std::vector<std::uint64_t> FrameOffsets() const;
  // Of each frame, and of the end.
  std::vector<std::int64_t> FirstFragments() const;
  // Whether the fragments make `count` frames. Without `frames`, as many fragments become a frame each.
  bool MatchFrameCount(std::int64_t count);

  std::vector<std::uint64_t> fragments = {0};  // and their end
  std::vector<std::uint64_t> frames;           // some of those; empty while nothing tells
};

// The Basic Offset Table item, an item for each fragment, and the sequence delimiter.
//
// Many files leave their table empty. The offsets that we find for them are kept beside it, so that the table
// stays what the file held.
class TanEPDValue : public TanDDESet {
 public:
  static constexpr ValueKind kKind = ValueKind::kEncapsulated;
  TanEPDValue() : TanDDESet(kKind) {}

  std::int64_t FragmentCount() const;
  const iDDE& Fragment(std::size_t index) const { return At(index + 1); }

  // Its frames are those that were found, else those of the table.
  FragmentMap Map() const;
  void AdoptFrames(FragmentMap map);
  std::vector<std::uint64_t> FrameOffsets() const { return Map().FrameOffsets(); }
  bool MatchFrameCount(std::int64_t count);

  // These copy `bytes` into a new fragment, which starts a frame at the end, continues the last one, or
  // continues that one; `pad` makes its length even. Null when memory is short or the fragments would outgrow
  // 32-bit offsets. A list without its table, its delimiter or that frame throws `std::out_of_range`.
  iDDE* AddFrame(platform::Bytes bytes, bool pad);
  iDDE* AddFragment(platform::Bytes bytes, bool pad) { return InsertFragment(FragmentCount(), bytes, pad); }
  iDDE* AddFragmentTo(std::size_t frame, platform::Bytes bytes, bool pad);

 private:
  iDDE* InsertFragment(std::size_t index, platform::Bytes bytes, bool pad);
  bool WriteTable(const std::vector<std::uint64_t>& offsets);
  TanValueBuffer* CompletedTable();

  std::vector<std::uint64_t> found_offsets_;
};

// (7FE0,0010) with an empty table and no frame. Null when memory is short.
std::unique_ptr<iDDE> MakeEncapsulatedPixelData();

// The frames of a value, which must outlive this view and not change under it. Make it once for all frames.
class TanFrames {
 public:
  explicit TanFrames(const TanEPDValue& value)
      : value_(value), first_fragments_(value.Map().FirstFragments()) {}

  std::int64_t Count() const { return std::ssize(first_fragments_) - 1; }

 private:
  friend class TanFrame;

  const TanEPDValue& value_;
  std::vector<std::int64_t> first_fragments_;
};

// One frame, of at least one fragment.
class TanFrame {
 public:
  // Here and below an index past the end throws `std::out_of_range`.
  TanFrame(const TanFrames& frames, std::size_t index);

  std::int64_t FragmentCount() const { return count_; }
  const iDDE& Fragment(std::size_t index) const;
  // Without the fragments' headers.
  std::uint64_t Length() const;
  // All of the frame in one piece: in place when it is one fragment, else joined in `scratch`.
  platform::Bytes Data(std::vector<std::uint8_t>& scratch) const;

 private:
  const TanEPDValue& value_;
  std::int64_t first_;
  std::int64_t count_;
};

}  // namespace NUV_dicom
