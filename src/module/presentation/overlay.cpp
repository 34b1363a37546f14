/*
 * Reads overlay planes out of a data set into items and writes items back as planes. A reader goes
 * through the sixteen planes, works out which frame of a plane lies over the wanted image frame,
 * and takes its bits from the Overlay Data or, without that, from one bit of the pixels. The item
 * hands the bits to its encoded store and keeps the attributes only if that succeeds. A writer
 * looks for a free plane, decodes the item into packed bits and puts them there with the box's
 * size and origin.
 */
#include "module/presentation/overlay.h"

namespace ndl_impl {
namespace {

using ndl::OverlayAttributes;
using platform::Bytes;
using platform::Size;

// Those of the first plane.
constexpr TanTag kOverlayColumns = 0x6000'0011;
constexpr TanTag kNumberOfFramesInOverlay = 0x6000'0015;
constexpr TanTag kOverlayDescription = 0x6000'0022;
constexpr TanTag kOverlayType = 0x6000'0040;
constexpr TanTag kOverlaySubtype = 0x6000'0045;
constexpr TanTag kOverlayOrigin = 0x6000'0050;
constexpr TanTag kImageFrameOrigin = 0x6000'0051;
constexpr TanTag kOverlayBitsAllocated = 0x6000'0100;
constexpr TanTag kOverlayBitPosition = 0x6000'0102;
constexpr TanTag kOverlayLabel = 0x6000'1500;
constexpr TanTag kOverlayData = 0x6000'3000;

// Plane 15 is the group 601E, as planes take even groups from 6000 on.
constexpr std::int32_t kPlaneCount = 16;
constexpr std::uint16_t kByteBits = 8;

// Added to a tag of the first plane, it gives that of another.
constexpr TanTag OffsetOf(std::int32_t plane_index) { return NUV_dicom::MakeTag(2 * plane_index, 0); }

// Prefers the plane asked for, then the lowest free one. `kNoPlane` is -1 and fails the range
// test, so it goes straight to the search. Nothing is returned when all sixteen are taken.
std::optional<std::int32_t> FreePlane(const AttributeReader& data, std::int32_t preferred) {
  // The rows decide whether a plane is taken; `ReadOverlayGroup` goes by the same attribute.
  const auto is_free = [&](std::int32_t plane) { return !data.Has(tags::kOverlayRows + OffsetOf(plane)); };
  if (preferred >= 0 && preferred < kPlaneCount && is_free(preferred)) return preferred;
  for (std::int32_t plane = 0; plane < kPlaneCount; ++plane) {
    if (is_free(plane)) return plane;
  }
  return std::nullopt;
}

// The first `count` stored pixels, each as a word.
std::vector<std::uint8_t> PixelWords(const AttributeReader& data, std::int64_t count) {
  // A missing Bits Allocated also counts as two bytes per pixel.
  if (data.Number<std::uint16_t>(tags::kBitsAllocated) != kByteBits)
    return data.Bytes(tags::kPixelData, count * sizeof(std::uint16_t));
  std::vector<std::uint8_t> words;
  // The low byte goes first, so a pixel of 0x41 becomes 41 00 and its bit positions stay the same.
  for (const std::uint8_t pixel : data.Bytes(tags::kPixelData, count)) words.insert(words.end(), {pixel, 0});
  return words;
}

// The plane's frame that lies over that frame of the image; nothing where none does.
std::optional<std::int32_t> OverlayFrameFor(const AttributeReader& data, std::int32_t plane_index,
                                            std::int32_t frame) {
  // A plane without frames of its own lies over any image frame with its single picture, number 0.
  if (!HasOverlayFrames(data, plane_index)) return 0;
  const TanTag offset = OffsetOf(plane_index);
  const std::int32_t origin = data.Number<std::uint16_t>(kImageFrameOrigin + offset).value_or(1);
  // With origin 3 and two frames, image frame 2 gives 2 + 1 - 3 = 0 and frame 3 gives 1. Frame 1
  // gives -1 and frame 4 gives 2, and neither exists.
  const std::int32_t own = frame + 1 - std::max(origin, 1);  // it counts from 1; some write 0
  // The number can be read without a test, since `HasOverlayFrames` has just found it above 0.
  const bool exists = own >= 0 && own < *data.Integer(kNumberOfFramesInOverlay + offset);
  return exists ? std::optional(own) : std::nullopt;
}

// The bits of the frames follow each other without a gap.
std::vector<std::uint8_t> OverlayBits(const AttributeReader& data, TanTag offset, std::int64_t pixels,
                                      std::int32_t frame) {
  // Frame 1 of a plane of 15 pixels starts at bit 15, that is bit 7 of byte 1. Its pixels end in
  // byte 3, so (7 + 15 + 7) / 8 = 3 bytes are read.
  const std::int64_t first = pixels * frame;
  const int shift = first % 8;
  std::vector<std::uint8_t> bits = data.Bytes(kOverlayData + offset, (shift + pixels + 7) / 8, first / 8);
  // Moves the frame's first pixel down to bit 0, as the lowest bit is the first pixel. Going
  // upwards matters: `bits[i + 1]` must still be unshifted when its low bits are taken. The end of
  // the result may hold bits of the next frame.
  for (std::size_t i = 0; shift > 0 && i < bits.size(); ++i) {
    const std::uint8_t next = i + 1 < bits.size() ? bits[i + 1] : 0;
    bits[i] = bits[i] >> shift | next << (8 - shift);
  }
  return bits;
}

// Running out of memory, for the item or while filling it, gives null; other exceptions pass
// through. What `fill` achieved isn't looked at, so a refused bitmap comes back as an empty item.
ntl::auto_ptr<TanDICOMOverlay> CreateAndFill(auto fill) {
  try {
    auto item = std::make_unique<TanDICOMOverlay>();
    fill(*item);
    return item;
  } catch (const std::bad_alloc&) {
    return nullptr;
  }
}

void ReadOverlayPlane(const AttributeReader& data, Items<TanDICOMOverlay>& items, std::int32_t plane_index,
                      std::int32_t frame) {
  const TanTag offset = OffsetOf(plane_index);
  // The width comes first, so columns go before rows.
  const Size size = {data.Number<std::uint16_t>(kOverlayColumns + offset).value_or(0),
                     data.Number<std::uint16_t>(tags::kOverlayRows + offset).value_or(0)};
  const std::string type = data.Text(kOverlayType + offset);
  const auto origin = data.Numbers<std::int16_t>(kOverlayOrigin + offset);
  const auto bit_position = data.Number<std::uint16_t>(kOverlayBitPosition + offset);
  const auto overlay_frame = OverlayFrameFor(data, plane_index, frame);
  // `type.front()` and the two origins below rely on these tests. The bit position is required
  // even of a plane with its own Overlay Data, which doesn't use it.
  if (!overlay_frame || type.empty() || origin.size() < 2 || !bit_position ||
      *bit_position > TanOverlayData::kHighestBitPosition)
    return;

  const OverlayAttributes attributes = {.type = type.front(),
                                        .origin_row = origin[0],
                                        .origin_column = origin[1],
                                        .description = data.Text(kOverlayDescription + offset),
                                        .label = data.Text(kOverlayLabel + offset),
                                        .plane_index = plane_index};
  TanDICOMOverlay item;
  // Overlay Data wins over the pixels. If neither branch is taken, the item stays empty and is
  // dropped at the end.
  if (data.Has(kOverlayData + offset)) {
    item.SetFromBits(attributes, OverlayBits(data, offset, size.Area(), *overlay_frame), size);
  } else if (data.Number<std::uint16_t>(kOverlayBitsAllocated + offset) != 1) {
    // A plane of single bits was never in the pixels: it lost its data, as to an anonymizer.
    item.SetFromWords(attributes, PixelWords(data, size.Area()), size, *bit_position);
  }
  AppendUnlessEmpty(items, std::move(item));
}

// The callback is given a reader and a list only, so the plane and the frame reach
// `ReadOverlayPlane` by capture.
void ReadOverlayGroup(const AttributeReader& data, Items<TanDICOMOverlay>& items, std::int32_t plane_index,
                      std::int32_t frame) {
  ReadFromIOD(
      data, tags::kOverlayRows + OffsetOf(plane_index), items,
      [&](const AttributeReader& group, auto& read) { ReadOverlayPlane(group, read, plane_index, frame); });
}

}  // namespace

bool TanDICOMOverlay::GetBitmap8(platform::MutableBytes bytes) const {
  // A decode counts as successful only if it yields the full number of bytes; a shorter one sets
  // the error.
  return Report(data_.DecodeToBytes(bytes) == GetPixelCount());
}

bool TanDICOMOverlay::GetBitmap1(platform::MutableBytes bits) const {
  return Report(data_.DecodeToBits(bits) == GetPackedSize());
}

bool TanDICOMOverlay::Report(bool decoded) const {
  // A success also clears an earlier failure, so the error is that of the latest call. The flag is
  // atomic because const calls write it, and several threads may read one overlay.
  failed_.value = !decoded;
  return decoded;
}

bool TanDICOMOverlay::SetFromBits(OverlayAttributes attributes, Bytes bits, Size size) {
  return Adopt(std::move(attributes), data_.SetFromBits(bits, size));
}

bool TanDICOMOverlay::SetFromWords(OverlayAttributes attributes, Bytes words, Size size, int bit_position) {
  return Adopt(std::move(attributes), data_.SetFromWords(words, size, bit_position));
}

bool TanDICOMOverlay::SetFromTriples(OverlayAttributes attributes, Bytes triples, Size size) {
  return Adopt(std::move(attributes), data_.SetFromTriples(triples, size));
}

bool TanDICOMOverlay::Adopt(OverlayAttributes attributes, bool encoded) {
  // Runs after the data has been set. On failure the attributes are reset too, so that no type,
  // label or plane index stays on an item without pixels.
  attributes_ = encoded ? std::move(attributes) : OverlayAttributes();
  return encoded;
}

bool WriteOverlayPlane(AttributeWriter& target, const TanDICOMOverlay& item) {
  // Looks at what the target holds by now, earlier items included: of two overlays from plane 0,
  // the second has to move to another plane.
  const auto plane = FreePlane(target.Written(), item.GetPlaneIndex());
  // Values in a file have an even length, so 3 packed bytes get a fourth, which starts as 0.
  std::vector<std::uint8_t> words(item.GetPackedSize() + item.GetPackedSize() % 2);
  // Both ways to fail are tried before the first `put`, so the target is still untouched if one
  // occurs.
  if (!plane || !item.GetBitmap1(words)) return false;
  const auto put = [&](TanTag tag, const auto&... values) {
    return target.Put(tag + OffsetOf(*plane), values...);
  };
  // Size and origin are those of the box round the set pixels and belong together. One bit
  // allocated at position 0 says that the bits stand apart from the pixel data, even if they were
  // read from there. No number of frames is written, so a saved frame becomes a plane that lies
  // over the whole image.
  return put(kOverlayData, Bytes(words)) && put(tags::kOverlayRows, item.GetRows()) &&
         put(kOverlayColumns, item.GetColumns()) && put(kOverlayType, std::string(1, item.GetType())) &&
         put(kOverlaySubtype, "USER") && put(kOverlayOrigin, item.GetOriginRow(), item.GetOriginColumn()) &&
         put(kOverlayBitsAllocated, 1) && put(kOverlayBitPosition, 0) &&
         put(kOverlayDescription, item.GetDescription()) && put(kOverlayLabel, item.GetLabel());
}

bool HasOverlayFrames(const AttributeReader& data, std::int32_t plane_index) {
  // A missing number counts as 0, which makes it a plain plane.
  return data.Integer(kNumberOfFramesInOverlay + OffsetOf(plane_index)).value_or(0) > 0;
}

bool HasOverlayFrames(const AttributeReader& data) {
  for (std::int32_t plane = 0; plane < kPlaneCount; ++plane) {
    if (HasOverlayFrames(data, plane)) return true;
  }
  return false;
}

void ReadOverlayPlanes(const AttributeReader& data, Items<TanDICOMOverlay>& items) {
  // Frame 0 leaves out a plane whose own frames start later in the image.
  for (std::int32_t plane = 0; plane < kPlaneCount; ++plane) ReadOverlayGroup(data, items, plane, 0);
}

void ReadOverlayFrames(const AttributeReader& data, Items<TanDICOMOverlay>& items, std::int32_t frame) {
  for (std::int32_t plane = 0; plane < kPlaneCount; ++plane) {
    // A plain plane would come out the same for any frame, so it is left to `ReadOverlayPlanes`.
    if (HasOverlayFrames(data, plane)) ReadOverlayGroup(data, items, plane, frame);
  }
}

}  // namespace ndl_impl

namespace ndl {

ntl::auto_ptr<iDICOM_OVERLAY> TanDICOMOverlayFactory::CreateFromBits(const OverlayAttributes& attributes,
                                                                     platform::Bytes bits,
                                                                     platform::Size size) {
  return ndl_impl::CreateAndFill([&](Item& item) { item.SetFromBits(attributes, bits, size); });
}

ntl::auto_ptr<iDICOM_OVERLAY> TanDICOMOverlayFactory::CreateFromWords(const OverlayAttributes& attributes,
                                                                      platform::Bytes words,
                                                                      platform::Size size, int bit_position) {
  return ndl_impl::CreateAndFill(
      [&](Item& item) { item.SetFromWords(attributes, words, size, bit_position); });
}

}  // namespace ndl
