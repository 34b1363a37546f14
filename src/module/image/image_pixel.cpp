/*
 * Reads, checks and writes the attributes that say how pixels are stored. ReadImagePixelItems
 * gathers the values, builds a TanImagePixelMacro from them and then adds the padding, whose type
 * depends on the sign of the pixels. The constructor throws when the values are incomplete, so a
 * data set that lacks one of them ends in an exception and not in an empty item. Writing goes the
 * other way and leaves out optional attributes that would say nothing new.
 */
#include "module/image/image_pixel.h"

#include "module/terms.h"

namespace ndl_impl {
namespace {

using ndl::ImagePixelValues;
using ndl::Photometric;

constexpr TanTag kPixelAspectRatio = 0x0028'0034;

// Both directions use this table: CodeOf when reading and PhotometricText when writing. A new
// entry therefore works for both.
constexpr Term<Photometric> kPhotometrics[] = {
    {Photometric::kMonochrome1, "MONOCHROME1"},
    {Photometric::kMonochrome2, "MONOCHROME2"},
    {Photometric::kRgb, "RGB"},
    {Photometric::kPaletteColor, "PALETTE COLOR"},
    {Photometric::kYbrFull, "YBR_FULL"},
    {Photometric::kYbrFull422, "YBR_FULL_422"},
    {Photometric::kYbrPartial422, "YBR_PARTIAL_422"},
    {Photometric::kYbrPartial420, "YBR_PARTIAL_420"},
    {Photometric::kYbrIct, "YBR_ICT"},
    {Photometric::kYbrRct, "YBR_RCT"},
};

// Decides whether a macro is empty, and so whether its constructor throws. Zero counts as missing
// for the sizes, the stored bits, the high bit and the aspect ratio; the other fields are compared
// with those of a default object.
bool IsComplete(const ImagePixelValues& values) {
  using enum Photometric;
  constexpr ImagePixelValues unset;
  // With one sample per pixel there are no planes to arrange, so these may lack the planar
  // configuration.
  const bool has_one_plane = values.photometric == kMonochrome1 || values.photometric == kMonochrome2 ||
                             values.photometric == kPaletteColor;
  return values.samples_per_pixel != unset.samples_per_pixel && values.photometric != unset.photometric &&
         values.pixel_representation != unset.pixel_representation &&
         (has_one_plane || values.planar_configuration != unset.planar_configuration) &&
         values.bits_allocated != unset.bits_allocated && values.bits_stored != 0 && values.columns != 0 &&
         values.rows != 0 && values.high_bit != 0 && values.aspect_ratio != 0;
}

// Height over width: "3\4" gives 0.75. Without a usable pair both are 0 and the pixels count as
// square. A width of 0 beside a real height gives 0, which IsComplete refuses.
double ReadAspectRatio(const AttributeReader& data) {
  const auto [height, width] = Exactly<2>(data.Integers(kPixelAspectRatio)).value_or(std::array{0, 0});
  if (width == 0) return height == 0 ? 1 : 0;
  return static_cast<double>(height) / width;
}

// What the data set lacks stays unset.
ImagePixelValues ReadValues(const AttributeReader& data) {
  ImagePixelValues values = {.aspect_ratio = ReadAspectRatio(data)};
  values.photometric =
      CodeOf(kPhotometrics, data.Text(tags::kPhotometricInterpretation)).value_or(values.photometric);
  // Falling back on the value itself keeps the default of a field whose attribute is missing.
  const auto read = [&](TanTag tag, auto& value) { value = data.Number<std::uint16_t>(tag).value_or(value); };
  read(tags::kSamplesPerPixel, values.samples_per_pixel);
  read(tags::kPlanarConfiguration, values.planar_configuration);
  read(tags::kRows, values.rows);
  read(tags::kColumns, values.columns);
  read(tags::kBitsAllocated, values.bits_allocated);
  read(tags::kBitsStored, values.bits_stored);
  read(tags::kHighBit, values.high_bit);
  read(tags::kPixelRepresentation, values.pixel_representation);
  return values;
}

// The pixel representation tells the sign; the VR is often wrong, and in implicit VR there is none.
template <typename Sample>
TanPixelPadding ReadPadding(const AttributeReader& data) {
  const auto value = data.Number<Sample>(tags::kPixelPaddingValue);
  if (!value) return {};
  // Without a limit the range is the single padding value.
  return {*value, data.Number<Sample>(tags::kPixelPaddingRangeLimit).value_or(*value)};
}

// The caller names the VR because these attributes can be signed or unsigned, and it has to match
// the pixel representation.
bool WritePadding(AttributeWriter& target, const TanPixelPadding& padding, NUV_dicom::TanVR vr) {
  return target.PutAll(tags::kPixelPaddingValue, {padding.GetPaddingValue()}, vr) &&
         target.PutAll(tags::kPixelPaddingRangeLimit, {padding.GetPaddingRangeLimit()}, vr);
}

}  // namespace

TanImagePixelMacro::TanImagePixelMacro(const ImagePixelValues& values) : values_(values) {
  if (IsEmpty()) throw std::runtime_error("IMAGE-PIXEL-MACRO-initializetion-error");
}

bool TanImagePixelMacro::IsEmpty() const { return !IsComplete(values_); }

bool TanImagePixelMacro::Set(const ImagePixelValues& values) {
  // The temporary is checked before anything is assigned, so when it throws the old values remain.
  // The padding isn't touched, and the result is true whenever there is one.
  values_ = TanImagePixelMacro(values).values_;
  return true;
}

void ReadImagePixelItems(const AttributeReader& data, Items<TanImagePixelMacro>& items) {
  TanImagePixelMacro item(ReadValues(data));
  // The sign is known only once the values are in the item. It matters because -2000 and 63536
  // have the same 16 bits.
  item.PixelPadding() = item.IsSigned() ? ReadPadding<std::int16_t>(data) : ReadPadding<std::uint16_t>(data);
  AppendUnlessEmpty(items, item);
}

bool WriteImagePixelItems(AttributeWriter& target, const TanImagePixelMacro& item) {
  const ImagePixelValues& values = item.Values();
  // These four are put back below only under a condition, so old ones must go first.
  target.Delete({tags::kPlanarConfiguration, kPixelAspectRatio, tags::kPixelPaddingValue,
                 tags::kPixelPaddingRangeLimit});
  // The chain stops at the first attribute that can't be put, and those before it stay written. An
  // aspect ratio of 1 is left out, since its absence is read as 1 again.
  return target.Put(tags::kSamplesPerPixel, values.samples_per_pixel) &&
         target.Put(tags::kPhotometricInterpretation, PhotometricText(values.photometric)) &&
         target.Put(tags::kRows, values.rows) && target.Put(tags::kColumns, values.columns) &&
         target.Put(tags::kBitsAllocated, values.bits_allocated) &&
         target.Put(tags::kBitsStored, values.bits_stored) && target.Put(tags::kHighBit, values.high_bit) &&
         target.Put(tags::kPixelRepresentation, values.pixel_representation) &&
         (values.planar_configuration == ImagePixelValues::kUnset ||
          target.Put(tags::kPlanarConfiguration, values.planar_configuration)) &&
         (values.aspect_ratio == 1 || target.PutFraction(kPixelAspectRatio, values.aspect_ratio)) &&
         (item.PixelPadding().IsEmpty() ||
          WritePadding(target, item.PixelPadding(), item.IsSigned() ? "SS" : "US"));
}

}  // namespace ndl_impl

std::string_view ndl::PhotometricText(Photometric photometric) {
  return TextOf(ndl_impl::kPhotometrics, photometric);
}
