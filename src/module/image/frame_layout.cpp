#include "module/image/frame_layout.h"

#include <algorithm>
#include <numeric>

#include "dataset/frame_grouping.h"
#include "file/frame_index.h"

namespace ndl_impl {
namespace {

using namespace NUV_dicom;
using Layouts = std::vector<FrameLayout>;

// Far more than any image has. Frames of a byte each would cost hundreds of times the size of their file.
constexpr std::int32_t kMostFrames = 1 << 20;
constexpr std::uint32_t kItemHeaderSize = TanDDEHeader::kMinSize;

Layouts FromIndex(const TanPrivatePixelDataInfo& index) {
  Layouts frames(index.Size());
  for (std::size_t k = 0; k < frames.size(); ++k) {
    const TanPrivatePixelDataInfoFrame& frame = index.At(k);
    for (std::size_t i = 0; i < frame.Count(); ++i)
      frames[k].push_back({frame.OffsetAt(i), frame.LengthAt(i)});
  }
  return frames;
}

// How many of `count` frames of `size` bytes, the first at `first`, begin before the object ends.
std::int32_t FramesBegun(std::string_view object_name, std::uint64_t first, std::uint64_t size,
                         std::int32_t count) {
  const auto is_begun = [&](std::int32_t frame) { return ObjectReaches(object_name, first + frame * size); };
  if (count == 1 || is_begun(count - 1)) return count;
  std::int32_t begun = 0;
  while (begun < count) {
    const std::int32_t middle = std::midpoint(begun, count);
    if (is_begun(middle)) {
      begun = middle + 1;
    } else {
      count = middle;
    }
  }
  return begun;
}

Layouts NativeFrames(const TanDicomFileObject& file, const PixelDataLocation& location, std::int32_t count) {
  const std::uint32_t size = location.length / count;
  if (size == 0 || location.length == kUndefinedLength) return {};
  const bool length_is_unchecked = !file.GetContent().Find(tags::kPixelData) && !file.GetFileName().empty();
  if (length_is_unchecked) count = FramesBegun(file.GetFileName(), location.value_position, size, count);
  Layouts frames(count);
  for (std::size_t k = 0; k < frames.size(); ++k) frames[k] = {{location.value_position + k * size, size}};
  return frames;
}

// A copy of a file object has fragments too, but they stood in no file.
bool KnowsItsPlaces(const TanEPDValue& value) {
  return value.FragmentCount() > 0 && value.Fragment(0).SourcePosition();
}

Layouts Grouped(const FragmentMap& map, const FrameLayout& fragments) {
  const std::vector<std::int64_t> firsts = map.FirstFragments();
  Layouts frames;
  for (std::size_t k = 0; k + 1 < firsts.size(); ++k) {
    frames.emplace_back(fragments.begin() + firsts[k], fragments.begin() + firsts[k + 1]);
  }
  return frames;
}

Layouts ParsedFrames(const TanEPDValue& value) {
  FrameLayout fragments;
  for (std::int64_t i = 0; i < value.FragmentCount(); ++i) {
    fragments.push_back({value.Fragment(i).SourcePosition().value(), value.Fragment(i).Length()});
  }
  return Grouped(value.Map(), fragments);
}

// Finds the frames of encapsulated pixel data that wasn't parsed, with as few of its bytes as will do.
class StoredFragments {
 public:
  explicit StoredFragments(std::string_view object_name) : object_name_(object_name) {}

  // Nothing when the object can't be read that far.
  std::optional<std::uint64_t> FirstOffsetAt(std::uint64_t position) {
    const auto table = ItemAt(position);
    const auto first = table ? ItemBehind(*table) : std::nullopt;
    return first ? std::optional(first->offset) : std::nullopt;
  }

  Layouts FramesAt(std::uint64_t position, std::int32_t count) {
    const auto table = ItemAt(position);
    if (!table) return {};
    platform::ByteCursor entries(Fetch(*table));
    std::vector<std::uint64_t> offsets;
    while (const auto entry = entries.Read<std::uint32_t>()) offsets.push_back(*entry);
    FragmentMap map;
    FrameLayout fragments;
    for (auto item = ItemBehind(*table); item; item = ItemBehind(*item)) {
      fragments.push_back(*item);
      map.fragments.push_back(map.fragments.back() + kItemHeaderSize + item->length);
    }
    if (fragments.empty()) return {};
    const End end = EndBehind(fragments.back());
    if (end != End::kDelimiter) {
      // The table still tells the frames that are left.
      if (std::erase_if(offsets, [&](std::uint64_t at) { return at >= map.fragments.back(); }) > 0)
        count = offsets.size();
    }
    map.FollowTable(offsets);
    const auto cuts = GroupFragments(map, count, [&](std::size_t index, std::uint32_t most) {
      return Fetch({fragments[index].offset, std::min(fragments[index].length, most)});
    });
    if (!cuts) return {};
    Layouts frames = cuts->empty() ? Grouped(map, fragments) : Cut(fragments, *cuts);
    if (end == End::kDamage) {
      std::erase_if(frames, [&](const FrameLayout& frame) {
        return frame.back().offset + frame.back().length > fragments.back().offset;
      });
    }
    return frames;
  }

 private:
  enum class End {
    kDelimiter,  // or the padding of a file without one
    kObject,     // which is cut short
    kDamage,     // the last fragment has lost bytes, or gained some
  };

  static Layouts Cut(const FrameLayout& fragments, const FrameCuts& cuts) {
    Layouts frames;
    for (std::size_t k = 0; k + 1 < cuts.size(); ++k) {
      frames.push_back({{fragments.front().offset + cuts[k], cuts[k + 1] - cuts[k]}});
    }
    frames.back().insert(frames.back().end(), fragments.begin() + 1, fragments.end());
    return frames;
  }

  // Good until the next call; empty when they can't be read.
  platform::Bytes Fetch(ndl::ByteRange range) {
    return buffer_.SetRange(range) && buffer_.Load(object_name_) ? buffer_.GetData() : platform::Bytes();
  }

  // The value of the item whose header is there. Nothing at the delimiter, and at the end of the object.
  std::optional<ndl::ByteRange> ItemAt(std::uint64_t position) {
    const auto header = TanDDEHeader::ReadFromBuffer(Fetch({position, kItemHeaderSize}),
                                                     EncodingOf(TransferSyntaxKind::kLossless));
    if (!header.valid || header.tag != tags::kItem || header.IsUndefinedLength()) return std::nullopt;
    return ndl::ByteRange{position + kItemHeaderSize, header.length};
  }
  std::optional<ndl::ByteRange> ItemBehind(ndl::ByteRange item) { return ItemAt(item.offset + item.length); }
  // What has ended the fragments behind the last of them.
  End EndBehind(ndl::ByteRange item) {
    constexpr std::string_view kItemTag("\xFE\xFF\x00\xE0", 4);
    // The delimiter, or what stands in its place: the tag of trailing padding, or zeros.
    constexpr std::string_view kEnds[] = {{"\xFE\xFF\xDD\xE0", 4}, {"\xFC\xFF\xFC\xFF", 4}, {"\0\0\0\0", 4}};
    platform::Bytes behind;
    for (std::uint32_t left = kItemHeaderSize; left > 0 && behind.empty(); --left)
      behind = Fetch({item.offset + item.length, left});
    const std::string_view tag = platform::AsChars(behind).substr(0, kItemTag.size());
    const bool is_cut_short = behind.size() < kItemHeaderSize;
    const bool is_end = std::ranges::any_of(kEnds, [&](auto end) { return end.starts_with(tag); });
    if (!is_end && !(is_cut_short && kItemTag.starts_with(tag))) return End::kDamage;
    return is_cut_short ? End::kObject : End::kDelimiter;
  }

  const std::string_view object_name_;
  TanPixelDataFragmentImpl buffer_{ndl::SampleType()};
};

Layouts EncapsulatedFrames(const TanDicomFileObject& file, const PixelDataLocation& location,
                           std::int32_t count) {
  const iDDE* parsed = file.GetContent().Find(tags::kPixelData);
  Layouts frames = parsed && parsed->AsEPD() && KnowsItsPlaces(*parsed->AsEPD())
                       ? ParsedFrames(*parsed->AsEPD())
                       : StoredFragments(file.GetFileName()).FramesAt(location.value_position, count);
  if (std::ssize(frames) > count) frames.resize(count);
  return frames;
}

// A program that edits a file, as an anonymizer does, moves the pixels and leaves the index as it was.
bool IsStale(const TanPrivatePixelDataInfo& index, const TanDicomFileObject& file) {
  const std::optional<PixelDataLocation>& location = file.GetPixelDataLocation();
  if (!location) return false;
  const std::optional<std::uint64_t> first =
      location->length == kUndefinedLength
          ? StoredFragments(file.GetFileName()).FirstOffsetAt(location->value_position)
          : location->value_position;
  return first && *first != index.Front().FirstOffset();
}

}  // namespace

Layouts LayOutFrames(const TanDicomFileObject& file, std::int32_t count) {
  const std::optional<PixelDataLocation>& location = file.GetPixelDataLocation();
  if (location && location->length == 0) return {};
  if (const TanPrivatePixelDataInfo index(file); !index.IsEmpty() && !IsStale(index, file))
    return FromIndex(index);
  if (!location || count < 1 || count > kMostFrames) return {};
  return IsCompressed(file.GetContentKind()) ? EncapsulatedFrames(file, *location, count)
                                             : NativeFrames(file, *location, count);
}

}  // namespace ndl_impl
