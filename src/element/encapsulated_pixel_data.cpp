/*
 * Keeps compressed fragments in one list, with an offset table first and a delimiter last, and
 * works out which fragments make up which frame. `Map` turns the list into offsets; those found
 * earlier win over the table, and a table that doesn't fit is ignored. Reading goes from there
 * through `TanFrames` to `TanFrame`. Adding goes through `InsertFragment`, while `WriteTable`
 * moves what was found into the table.
 */
#include "element/encapsulated_pixel_data.h"

#include <algorithm>
#include <stdexcept>

#include "element/value_classes.h"

namespace NUV_dicom {
namespace {

constexpr Encoding kEncoding = EncodingOf(TransferSyntaxKind::kLossless);

const LongWordArray* TableOf(const TanEPDValue& value) {
  return value.IsEmpty() ? nullptr : value.At(0).As<LongWordArray>();
}

void RequireTableAndDelimiter(const TanEPDValue& value) {
  if (!TableOf(value) || value.Last()->Tag() != tags::kSequenceDelimiter) throw std::out_of_range("vector");
}

std::vector<std::uint64_t> TableOffsets(const TanEPDValue& value) {
  std::vector<std::uint64_t> offsets;
  if (const LongWordArray* table = TableOf(value)) {
    for (std::int64_t i = 0; i < table->Count(); ++i) offsets.push_back(table->At(i));
  }
  return offsets;
}

}  // namespace

void FragmentMap::FollowTable(std::span<const std::uint64_t> table) {
  frames.clear();
  if (table.empty() || table.front() != 0) return;
  // The first pass compares true offsets, the second those without the 8-byte headers. With
  // fragments at 0, 108 and 316 the table {0, 300} fails the first; in the second 316 - 2 * 8 =
  // 300 fits, and 316 is what gets stored.
  for (const std::uint64_t left_out : {std::uint64_t{0}, std::uint64_t{TanDDEHeader::kMinSize}}) {
    for (std::int64_t i = 0; i < FragmentCount(); ++i) {
      // `frames.size()` is also the index of the table entry still to be matched, so an entry that
      // repeats or goes back is never met and the pass fails.
      if (table[frames.size()] == fragments[i] - i * left_out) frames.push_back(fragments[i]);
      if (frames.size() == table.size()) return;
    }
    frames.clear();
  }
}

std::vector<std::uint64_t> FragmentMap::FrameOffsets() const {
  return frames.empty() && FragmentCount() > 0 ? std::vector<std::uint64_t>{0} : frames;
}

std::vector<std::int64_t> FragmentMap::FirstFragments() const {
  std::vector<std::int64_t> firsts;
  for (const std::uint64_t offset : FrameOffsets()) {
    firsts.push_back(std::ranges::lower_bound(fragments, offset) - fragments.begin());
  }
  // The extra entry closes the last frame: the offsets {0, 316} of three fragments give {0, 2, 3}.
  // Without fragments it stands alone, which means no frame.
  firsts.push_back(FragmentCount());
  return firsts;
}

bool FragmentMap::MatchFrameCount(std::int64_t count) {
  if (!frames.empty()) return std::ssize(frames) == count;
  if (count < 2) return true;
  if (FragmentCount() != count) return false;
  frames.assign(fragments.begin(), fragments.end() - 1);
  return true;
}

std::int64_t TanEPDValue::FragmentCount() const {
  return TableOf(*this) ? Count() - 1 - (Last()->Tag() == tags::kSequenceDelimiter ? 1 : 0) : 0;
}

FragmentMap TanEPDValue::Map() const {
  FragmentMap map = {.frames = found_offsets_};
  for (std::int64_t i = 0; i < FragmentCount(); ++i) {
    map.fragments.push_back(map.fragments.back() + Fragment(i).EncodedLength());
  }
  if (map.frames.empty()) map.FollowTable(TableOffsets(*this));
  return map;
}

void TanEPDValue::AdoptFrames(FragmentMap map) {
  // Offsets equal to the table's need no second copy. Those of a table counted without headers
  // differ, so the corrected ones are kept.
  if (map.frames != TableOffsets(*this)) found_offsets_ = std::move(map.frames);
}

bool TanEPDValue::MatchFrameCount(std::int64_t count) {
  FragmentMap map = Map();
  const bool matches = map.MatchFrameCount(count);
  AdoptFrames(std::move(map));
  return matches;
}

iDDE* TanEPDValue::AddFrame(platform::Bytes bytes, bool pad) {
  TanValueBuffer* table = CompletedTable();
  // The new frame starts at the present end of the fragments, so this must be taken before the
  // fragment goes in.
  const std::uint64_t offset = Length() - At(0).EncodedLength() - Last()->EncodedLength();
  iDDE* fragment = table ? AddFragment(bytes, pad) : nullptr;
  return fragment && table->PushNumber<std::uint32_t>(offset) ? fragment : nullptr;
}

iDDE* TanEPDValue::AddFragmentTo(std::size_t frame, platform::Bytes bytes, bool pad) {
  const FragmentMap map = Map();
  std::vector<std::uint64_t> offsets = map.FrameOffsets();
  if (frame >= offsets.size()) throw std::out_of_range("vector");
  // The place to insert is the next frame's first fragment. For the last frame that is the end of
  // the fragments, and no offset has to move.
  iDDE* fragment = InsertFragment(map.FirstFragments()[frame + 1], bytes, pad);
  if (!fragment || frame + 1 == offsets.size()) return fragment;
  // A new fragment of 100 bytes in the first of the frames {0, 108, 316} moves the others by 108,
  // to 216 and 424.
  for (std::size_t later = frame + 1; later < offsets.size(); ++later)
    offsets[later] += fragment->EncodedLength();
  return WriteTable(offsets) ? fragment : nullptr;
}

iDDE* TanEPDValue::InsertFragment(std::size_t index, platform::Bytes bytes, bool pad) {
  RequireTableAndDelimiter(*this);
  // Refusing the limit itself leaves room for a pad byte: at most FFFFFFFDh passes, and one more
  // is still below the undefined length.
  if (Length() + TanDDEHeader::kMinSize + bytes.size() >= kMaxValueLength) return nullptr;
  const TanVR vr = pad && bytes.size() % 2 == 1 ? TanVR("NO") : TanVR("no");
  auto fragment = MakeElement(TanDDEHeader::Make(kEncoding, tags::kItem, vr), ValueKind::kBytes);
  if (!fragment || !fragment->AsBuffer()->Assign(bytes)) return nullptr;
  InsertAt(1 + index, std::move(fragment));
  return &At(1 + index);
}

// A list that grows is no longer the file's, so its table may now say all that we know.
TanValueBuffer* TanEPDValue::CompletedTable() {
  RequireTableAndDelimiter(*this);
  TanValueBuffer* table = At(0).AsBuffer();
  if (found_offsets_.empty() && table->Count() > 0) return table;
  // Fragments that so far counted as one frame get the entry 0 here. Without it the next frame's
  // entry would come first, and the table wouldn't start at 0.
  return WriteTable(FrameOffsets()) ? table : nullptr;
}

bool TanEPDValue::WriteTable(const std::vector<std::uint64_t>& offsets) {
  TanValueBuffer& table = *At(0).AsBuffer();
  if (!table.Resize(offsets.size() * sizeof(std::uint32_t))) return false;
  for (std::size_t i = 0; i < offsets.size(); ++i) table.SetNumberAt<std::uint32_t>(i, offsets[i]);
  found_offsets_.clear();
  return true;
}

std::unique_ptr<iDDE> MakeEncapsulatedPixelData() {
  auto pixel_data =
      MakeElement(TanDDEHeader::Make(kEncoding, tags::kPixelData, "OB"), ValueKind::kEncapsulated);
  auto table = MakeElement(TanDDEHeader::Make(kEncoding, tags::kItem, "no"), ValueKind::kLongWords);
  if (!pixel_data || !table) return nullptr;
  pixel_data->AsEPD()->Append(std::move(table));
  // This comes after the table is appended, because it puts the delimiter at the end.
  return pixel_data->MakeLengthUndefined() ? std::move(pixel_data) : nullptr;
}

TanFrame::TanFrame(const TanFrames& frames, std::size_t index) : value_(frames.value_) {
  if (index >= static_cast<std::size_t>(frames.Count())) throw std::out_of_range("vector");
  first_ = frames.first_fragments_[index];
  count_ = frames.first_fragments_[index + 1] - first_;
}

const iDDE& TanFrame::Fragment(std::size_t index) const {
  if (index >= static_cast<std::size_t>(count_)) throw std::out_of_range("vector");
  return value_.Fragment(first_ + index);
}

std::uint64_t TanFrame::Length() const {
  std::uint64_t length = 0;
  for (std::int64_t i = 0; i < count_; ++i) length += Fragment(i).Value().Length();
  return length;
}

platform::Bytes TanFrame::Data(std::vector<std::uint8_t>& scratch) const {
  // The result points into the element, or else into `scratch`, where it holds until that is next
  // changed.
  if (count_ == 1) return Fragment(0).Data();
  scratch.clear();
  for (std::int64_t i = 0; i < count_; ++i) {
    const platform::Bytes bytes = Fragment(i).Data();
    scratch.insert(scratch.end(), bytes.begin(), bytes.end());
  }
  return scratch;
}

}  // namespace NUV_dicom
