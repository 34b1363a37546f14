// The Palette Color Lookup Table module: the colours that the stored values of an image stand for.
#pragma once

#include <optional>

#include "module/presentation/lut_item.h"

namespace ndl_impl {

// The table of one colour. Without one, the count and all bounds are -1, and the rest 0 or null.
class TanPaletteColorLUTCannelObject : public ModuleItem<TanPaletteColorLUTCannelObject> {
 public:
  TanPaletteColorLUTCannelObject() = default;
  // Takes no table as well, which makes an empty channel.
  explicit TanPaletteColorLUTCannelObject(std::optional<TanLUTDataGeneral> table)
      : table_(std::move(table)) {}
  template <typename Entry>
  TanPaletteColorLUTCannelObject(std::span<const Entry> entries, std::int32_t first)
      : table_(std::in_place, entries, first) {}

  // A table without entries counts as none.
  bool IsEmpty() const { return !table_ || table_->IsEmpty(); }
  // Points into this object, so it must not be kept beyond the channel or a change of its table.
  const TanLUTDataGeneral* GetTable() const { return table_ ? &*table_ : nullptr; }
  const void* GetEntries() const { return table_ ? table_->GetEntries() : nullptr; }
  // The 0 given without a table can also be a real entry; `IsEmpty` tells them apart.
  std::int32_t GetValue(std::int32_t input) const { return table_ ? table_->GetValue(input) : 0; }
  std::int32_t GetBytesPerEntry() const { return table_ ? table_->GetBytesPerEntry() : 0; }
  std::int32_t GetBitsPerEntry() const { return table_ ? table_->GetBitsPerEntry() : 0; }
  std::int32_t GetCount() const { return table_ ? table_->GetCount() : -1; }
  // A table may begin below 0, at -256 for instance, so -1 alone doesn't prove that there is none.
  std::int32_t GetFirstMapped() const { return table_ ? table_->GetFirstMapped() : -1; }
  std::int32_t GetLastMapped() const { return table_ ? table_->GetLastMapped() : -1; }
  std::int32_t GetMinValue() const { return table_ ? table_->GetMinValue() : -1; }
  std::int32_t GetMaxValue() const { return table_ ? table_->GetMaxValue() : -1; }

  // Answers false without entries. Otherwise the new table replaces the old one, whatever the
  // width of either.
  bool SetTable8(std::span<const std::uint8_t> entries, std::int32_t first) { return Update(entries, first); }
  bool SetTable16(std::span<const std::uint16_t> entries, std::int32_t first) {
    return Update(entries, first);
  }
  // Throws `std::runtime_error`, and changes nothing, when memory is short.
  void Assign(const TanPaletteColorLUTCannelObject& other);

  // Two channels without tables are equal; one without never equals one with.
  friend bool operator==(const TanPaletteColorLUTCannelObject&,
                         const TanPaletteColorLUTCannelObject&) = default;

 private:
  // Optional, so that having no table differs from any table, and the getters can answer their -1,
  // 0 or null.
  std::optional<TanLUTDataGeneral> table_;
};

// Only a view of the entries: the caller's array must live until the call that takes it returns.
// Given entries alone, as in `{bytes}`, the table begins at input 0.
template <typename Entry>
struct ChannelEntries {
  std::span<const Entry> entries;
  std::int32_t first = 0;
};

// Its three tables may differ in length and in where they begin.
class TanPaletteColorLUTObject : public ModuleItem<TanPaletteColorLUTObject> {
 public:
  using Channel = TanPaletteColorLUTCannelObject;
  using Bytes = ChannelEntries<std::uint8_t>;
  using Words = ChannelEntries<std::uint16_t>;

  // Starts with three channels that have no tables, and so is empty.
  TanPaletteColorLUTObject() = default;
  TanPaletteColorLUTObject(Channel red, Channel green, Channel blue)
      : red_(std::move(red)), green_(std::move(green)), blue_(std::move(blue)) {}
  // One `Entry` for all three, so tables made here share their width.
  template <typename Entry>
  TanPaletteColorLUTObject(ChannelEntries<Entry> red, ChannelEntries<Entry> green, ChannelEntries<Entry> blue)
      : red_(red.entries, red.first), green_(green.entries, green.first), blue_(blue.entries, blue.first) {}

  // One missing channel is enough, as a colour needs all three parts.
  bool IsEmpty() const { return red_.IsEmpty() || green_.IsEmpty() || blue_.IsEmpty(); }
  // Also true without tables, so ask `IsEmpty` before using them.
  bool IsValid() const { return true; }
  ndl::LUTKind GetKind() const { return ndl::LUTKind::kTable; }
  // Lets a caller change one channel alone, which may leave the three with different widths.
  // `ReadPaletteColorLUTItems` doesn't produce such a mix.
  Channel& Red() { return red_; }
  Channel& Green() { return green_; }
  Channel& Blue() { return blue_; }
  const Channel& Red() const { return red_; }
  const Channel& Green() const { return green_; }
  const Channel& Blue() const { return blue_; }

  // These go from red to blue, and stop at the first channel that has no entries.
  bool SetTable8(Bytes red, Bytes green, Bytes blue);
  bool SetTable16(Words red, Words green, Words blue);
  // Copies channel by channel, so a false answer can leave the first ones already replaced.
  bool SetFrom(const TanPaletteColorLUTObject& other);
  void Assign(const TanPaletteColorLUTObject& other);

  friend bool operator==(const TanPaletteColorLUTObject&, const TanPaletteColorLUTObject&) = default;

 private:
  Channel red_, green_, blue_;
};

}  // namespace ndl_impl

namespace ndl {

using iPALETTE_COLOR_LUT_CHANNEL = ndl_impl::TanPaletteColorLUTCannelObject;
using iPALETTE_COLOR_LUT = ndl_impl::TanPaletteColorLUTObject;

struct TanPaletteColorLUTFactory : ndl_impl::ItemFactory<iPALETTE_COLOR_LUT> {
  // The parameter types are spelled out so that callers can pass braces such as `{entries, 1}`,
  // from which a template couldn't deduce the width.
  static auto Create8(Item::Bytes red, Item::Bytes green, Item::Bytes blue) {
    return Create(red, green, blue);
  }
  static auto Create16(Item::Words red, Item::Words green, Item::Words blue) {
    return Create(red, green, blue);
  }
};

}  // namespace ndl

namespace ndl_impl {

// Entries are bytes only when all three descriptors say so.
void ReadPaletteColorLUTItems(const AttributeReader& data, Items<TanPaletteColorLUTObject>& items);
// False when a channel can't be written. The former palette is gone from `target` by then, and
// colours written before the failure may remain.
bool WritePaletteColorLUTItems(AttributeWriter& target, const TanPaletteColorLUTObject& item);

// Ties the module number to the two functions above, which are passed as template arguments; a
// change to their signatures must fit the base class too.
template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kPaletteColorLUT>
    : TanDICOMObjectModuleSetFromIOD<tags::kRedPaletteDescriptor, ReadPaletteColorLUTItems,
                                     WritePaletteColorLUTItems> {
  using Factory = ndl::TanPaletteColorLUTFactory;
  static constexpr char kTagText[] = "DICOM-PALETTE-COLOR-LUT-MODULE";
};

}  // namespace ndl_impl
