// The Image Pixel module: how the samples of an image are laid out.
#pragma once

#include <cstdint>
#include <string_view>

#include "module/module.h"

namespace ndl {

enum class Photometric : std::uint8_t {
  kMonochrome1 = 1,
  kMonochrome2 = 2,
  kRgb = 3,
  kPaletteColor = 4,
  kYbrFull = 5,
  kYbrFull422 = 6,
  kYbrPartial422 = 7,
  kYbrPartial420 = 8,
  kYbrIct = 9,
  kYbrRct = 10,
  kUnknown = 255,
};

// "MONOCHROME1" and so on; empty for `kUnknown`.
std::string_view PhotometricText(Photometric photometric);

// All that the module says but for the padding. As they stand here, the values are unset.
struct ImagePixelValues {
  static constexpr std::uint8_t kUnset = 255;

  std::uint8_t samples_per_pixel = kUnset;
  Photometric photometric = Photometric::kUnknown;
  std::uint8_t pixel_representation = kUnset;  // 1 is signed
  std::uint8_t planar_configuration = kUnset;  // which grey and palette images may leave it
  std::uint8_t bits_allocated = 1;
  std::int32_t bits_stored = 0;
  std::int32_t columns = 0;
  std::int32_t rows = 0;
  std::int32_t high_bit = 0;
  double aspect_ratio = 0;  // a pixel's height over its width

  friend bool operator==(const ImagePixelValues&, const ImagePixelValues&) = default;
};

}  // namespace ndl

namespace ndl_impl {

// The stored values, from the one to the other, that are no part of the picture.
class TanPixelPadding : public ModuleItem<TanPixelPadding> {
 public:
  TanPixelPadding() = default;
  TanPixelPadding(std::int32_t value, std::int32_t limit) : absent_(false), value_(value), limit_(limit) {}

  bool IsEmpty() const { return absent_; }
  std::int32_t GetPaddingValue() const { return value_; }
  std::int32_t GetPaddingRangeLimit() const { return limit_; }

  bool Set(std::int32_t value, std::int32_t limit) { return Update(value, limit); }
  bool SetFrom(const TanPixelPadding& other) { return AssignAndReport(other); }

  friend bool operator==(const TanPixelPadding&, const TanPixelPadding&) = default;

 private:
  bool absent_ = true;
  std::int32_t value_ = 0;
  std::int32_t limit_ = 0;
};

class TanImagePixelMacro : public ModuleItem<TanImagePixelMacro> {
 public:
  TanImagePixelMacro() = default;
  // This and `Set` throw `std::runtime_error` when a value is unset.
  explicit TanImagePixelMacro(const ndl::ImagePixelValues& values);

  bool IsEmpty() const;
  const ndl::ImagePixelValues& Values() const { return values_; }
  std::uint8_t GetSamplesPerPixel() const { return values_.samples_per_pixel; }
  ndl::Photometric GetPhotometricInterpretation() const { return values_.photometric; }
  std::uint8_t GetPixelRepresentation() const { return values_.pixel_representation; }
  std::uint8_t GetPlanarConfiguration() const { return values_.planar_configuration; }
  std::uint8_t GetBitsAllocated() const { return values_.bits_allocated; }
  std::int32_t GetBitsStored() const { return values_.bits_stored; }
  std::int32_t GetColumns() const { return values_.columns; }
  std::int32_t GetRows() const { return values_.rows; }
  std::int32_t GetHighBit() const { return values_.high_bit; }
  double GetPixelAspectRatio() const { return values_.aspect_ratio; }
  bool IsSigned() const { return values_.pixel_representation == 1; }
  TanPixelPadding& PixelPadding() { return padding_; }
  const TanPixelPadding& PixelPadding() const { return padding_; }

  // These two leave the padding out.
  bool Set(const ndl::ImagePixelValues& values);
  bool Equals(const TanImagePixelMacro& other) const { return values_ == other.values_; }

 private:
  ndl::ImagePixelValues values_;
  TanPixelPadding padding_;
};

void ReadImagePixelItems(const AttributeReader& data, Items<TanImagePixelMacro>& items);
bool WriteImagePixelItems(AttributeWriter& target, const TanImagePixelMacro& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kImagePixel>
    : TanDICOMObjectModuleSetFromIOD<tags::kSamplesPerPixel, ReadImagePixelItems, WriteImagePixelItems> {
  using Factory = ItemFactory<TanImagePixelMacro>;
  static constexpr char kTagText[] = "DICOM-IMAGE-PIXEL-MACRO-MODULE";
};

}  // namespace ndl_impl

namespace ndl {

using iIMAGE_PIXEL_PADDING = ndl_impl::TanPixelPadding;
using iIMAGE_PIXEL_MACRO = ndl_impl::TanImagePixelMacro;
using iIMAGE_PIXEL_MACRO_INFO = const iIMAGE_PIXEL_MACRO;
using TanImagePixelMacroFactory = ndl_impl::ItemFactory<iIMAGE_PIXEL_MACRO>;

}  // namespace ndl
