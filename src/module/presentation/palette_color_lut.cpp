/*
 * Fills, copies, reads and writes the red, green and blue tables of a palette. Reading settles one
 * entry width for all three channels before any table is built, and adds the item only if it isn't
 * empty. Writing removes the old attributes of all colours before the first new one. The setters
 * go through the channels in a fixed order and rely on `&&` to stop.
 */
#include "module/presentation/palette_color_lut.h"

namespace ndl_impl {
namespace {

using Channel = TanPaletteColorLUTCannelObject;

constexpr LUTTags kRed = {.descriptor = tags::kRedPaletteDescriptor, .data = tags::kRedPaletteData};
constexpr LUTTags kGreen = {.descriptor = tags::kGreenPaletteDescriptor, .data = tags::kGreenPaletteData};
constexpr LUTTags kBlue = {.descriptor = tags::kBluePaletteDescriptor, .data = tags::kBluePaletteData};

}  // namespace

// The copy is finished before `*this` is touched, so running out of memory leaves the old table in
// place.
void TanPaletteColorLUTCannelObject::Assign(const Channel& other) {
  try {
    *this = Channel(other);
  } catch (const std::bad_alloc&) {
    throw std::runtime_error("PALETTE-COLOR-LUT-initialization-error");
  }
}

bool TanPaletteColorLUTObject::SetTable8(Bytes red, Bytes green, Bytes blue) {
  // Channels before the one that fails keep their new tables, and those after it their old ones.
  return red_.SetTable8(red.entries, red.first) && green_.SetTable8(green.entries, green.first) &&
         blue_.SetTable8(blue.entries, blue.first);
}

bool TanPaletteColorLUTObject::SetTable16(Words red, Words green, Words blue) {
  return red_.SetTable16(red.entries, red.first) && green_.SetTable16(green.entries, green.first) &&
         blue_.SetTable16(blue.entries, blue.first);
}

bool TanPaletteColorLUTObject::SetFrom(const TanPaletteColorLUTObject& other) {
  return red_.SetFrom(other.red_) && green_.SetFrom(other.green_) && blue_.SetFrom(other.blue_);
}

void TanPaletteColorLUTObject::Assign(const TanPaletteColorLUTObject& other) {
  // Unlike the setters, this also takes over a channel without a table, so an empty item can be
  // copied.
  red_.Assign(other.red_);
  green_.Assign(other.green_);
  blue_.Assign(other.blue_);
}

void ReadPaletteColorLUTItems(const AttributeReader& data, Items<TanPaletteColorLUTObject>& items) {
  // A single descriptor that doesn't describe bytes makes all three tables be read as words.
  const bool as_bytes =
      DescribesBytes(data, kRed) && DescribesBytes(data, kGreen) && DescribesBytes(data, kBlue);
  const auto read = [&](LUTTags colour) { return Channel(ReadLUT(data, colour, as_bytes)); };
  // An item is empty as soon as one channel is, so a palette that lacks a colour isn't added.
  AppendUnlessEmpty(items, TanPaletteColorLUTObject(read(kRed), read(kGreen), read(kBlue)));
}

bool WritePaletteColorLUTItems(AttributeWriter& target, const TanPaletteColorLUTObject& item) {
  // A save that fails must not leave a palette of old and new colours.
  for (const LUTTags colour : {kRed, kGreen, kBlue}) target.Delete({colour.descriptor, colour.data});
  // Each channel must have a table, as the pointers are followed unchecked. The first failure ends
  // the writing.
  return WriteLUT(target, kRed, *item.Red().GetTable()) &&
         WriteLUT(target, kGreen, *item.Green().GetTable()) &&
         WriteLUT(target, kBlue, *item.Blue().GetTable());
}

}  // namespace ndl_impl
