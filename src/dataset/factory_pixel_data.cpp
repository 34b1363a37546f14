// Converting pixel data, and keeping the attributes that describe it true.
#include "dataset/factory_basis.h"
#include "element/encapsulated_pixel_data.h"
#include "element/value_buffer.h"
#include "pixel/frame_decoding.h"

namespace NUV_dicom {
namespace {

// Room for all frames is taken at once if they expand no more than this. Beyond it a frame gets its room when
// it has been decoded, so that a long offset table alone can't claim gigabytes.
constexpr std::uint64_t kUsualExpansion = 64;

// Whatever the data set allocates, the codecs deliver bytes or words.
std::int32_t DecodedBits(const PixelDescription& image) { return image.bits_allocated > 8 ? 16 : 8; }

}  // namespace

std::unique_ptr<iDDE> TanDDEFactoryBasis::MakePixelDataFromDDE(const iDDE& source) {
  // They tell where the source's fragments lie.
  DeleteInTarget(tags::kExtendedOffsetTable);
  // Both deletions come before the conversion and aren't undone when that returns null.
  DeleteInTarget(tags::kExtendedOffsetTableLengths);
  return source.AsEPD() ? MakePixelDataFromEncapsulated(*source.AsEPD()) : MakePixelDataFromNative(source);
}

// An icon is native in every kind of data set.
std::unique_ptr<iDDE> TanDDEFactoryBasis::MakePixelDataInItem(const iDDE& source, TanDDESet& item) {
  // While ItemSet is set, lookups and changes go to the item instead of the callbacks. The
  // destructor resets it on every way out, an exception included; otherwise later top-level pixel
  // data would be described by an item that may be gone. CopyItem inserts members in tag order, so
  // the attributes of group 0028 are already in the item here.
  struct Detach {
    TanDDESet*& set;
    ~Detach() { set = nullptr; }
  } detach{ItemSet = &item};
  return source.AsEPD() ? Decode(*source.AsEPD()) : CopyNativePixels(source);
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::CopyNativePixels(const iDDE& source) {
  // Undefined length belongs to encapsulated data, which can't be copied as native pixels.
  if (source.IsUndefinedLength() || !source.AsBuffer()) return nullptr;
  // OB stays, and whatever else the source says, "UN" included, becomes OW.
  return CopyValue(source, source.VR() == "OB" ? source.VR() : TanVR("OW"));
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::Decode(const TanEPDValue& source) {
  // Taken before DescribeDecoded changes the attributes, since decoding needs them as they
  // describe the compressed frames.
  const PixelDescription image = GetPixelDescription();
  const TanFrames frames(source);
  // An icon may still be JPEG where the image isn't any more.
  const TransferSyntaxKind source_kind =
      IsCompressed(SourceKind()) ? SourceKind() : TransferSyntaxKind::kLossy;
  auto element =
      MakeElement(encoding_, tags::kPixelData, DecodedBits(image) == 16 ? TanVR("OW") : TanVR("OB"));
  if (!element || frames.Count() == 0) return nullptr;

  TanValueBuffer& value = *element->AsBuffer();
  std::vector<std::uint8_t> joined;
  std::vector<std::uint8_t> pixels;
  std::uint64_t frame_size = 0;
  for (std::int64_t i = 0; i < frames.Count(); ++i) {
    if (!DecodeFramePixels(TanFrame(frames, i).Data(joined), pixels, image, source_kind)) return nullptr;
    // The first frame sets the size for all. A later one that differs fails the conversion,
    // because native frames are found by multiplying.
    if (i == 0) frame_size = pixels.size();
    const std::uint64_t total = frame_size * frames.Count();
    if (pixels.size() != frame_size || total > kMaxValueLength) return nullptr;
    // With a source length of 1000, frames of 10000 bytes and 20 of them, the first room is 64000,
    // which holds six frames. The seventh raises it to 70000, and each later one adds 10000 up to
    // the total of 200000. The lower bound makes sure that the current frame fits.
    const std::uint64_t room = std::clamp(kUsualExpansion * source.Length(), frame_size * (i + 1), total);
    if (value.Length() < room && !value.Resize(room)) return nullptr;
    value.Overwrite(frame_size * i, pixels, std::endian::little);
  }
  // Three bytes for each pixel mean colour: 512 by 512 gives 786432, while grey gives 262144 in
  // bytes or 524288 in words. The 64-bit factor comes first to keep the product from overflowing.
  const bool colour = frame_size == std::uint64_t{3} * image.columns * image.rows;
  return DescribeDecoded(image, colour) ? std::move(element) : nullptr;
}

// Decoded colour is always interleaved RGB.
bool TanDDEFactoryBasis::DescribeDecoded(const PixelDescription& before, bool colour) {
  if (SourceKind() == TransferSyntaxKind::kLossy) {
    DeleteInTarget(tags::kLossyImageCompressionRatio);
    // From now on no transfer syntax tells of the loss.
    const iDDE* mark = FindInSource(tags::kLossyImageCompression);
    // A mark that has any text is left alone, and inside an item none is set.
    const bool unmarked = !ItemSet && (!mark || mark->AsText().empty());
    if (unmarked && !SetInTarget(tags::kLossyImageCompression, "01")) return false;
  }
  const std::int32_t bits = DecodedBits(before);
  // An allocation of 12 bits, for example, becomes 16 to match what was decoded.
  if (bits != before.bits_allocated && !SetInTarget(tags::kBitsAllocated, bits)) return false;
  if (colour) return DescribeColors();
  // Pixels that didn't come out as colour must be described as one sample, or else the conversion
  // fails.
  return SamplesPerPixel() <= 1 &&
         (before.planar_configuration == 0 || SetInTarget(tags::kPlanarConfiguration, 0));
}

bool TanDDEFactoryBasis::DescribeColors(std::string_view photometric) {
  // Stops at the first attribute that can't be set; those before it stay changed.
  return SetInTarget(tags::kSamplesPerPixel, 3) &&
         SetInTarget(tags::kPhotometricInterpretation, photometric) &&
         SetInTarget(tags::kPlanarConfiguration, 0);
}

PixelDescription TanDDEFactoryBasis::GetPixelDescription() const {
  if (ItemSet) return DescribePixels(*ItemSet);
  return OnPixelDescription ? OnPixelDescription() : PixelDescription();
}

bool TanDDEFactoryBasis::IsLossyCompressed() const {
  const iDDE* mark = FindInSource(tags::kLossyImageCompression);
  // Inside an item the item's own mark goes first, then the data set's. The transfer syntax
  // decides only when neither exists.
  if (!mark && OnFindDDE) mark = OnFindDDE(tags::kLossyImageCompression, /*in_target=*/false);
  return mark ? mark->AsText() == "01" : SourceKind() == TransferSyntaxKind::kLossy;
}

std::uint16_t TanDDEFactoryBasis::SamplesPerPixel() const {
  return FirstUShort(FindInSource(tags::kSamplesPerPixel)).value_or(0);
}

std::uint16_t TanDDEFactoryBasis::PixelRepresentation() const {
  return FirstUShort(FindInSource(tags::kPixelRepresentation)).value_or(0);
}

std::optional<TanDDEFactoryBasis::PaddingRange> TanDDEFactoryBasis::PixelPaddingRange() const {
  const auto first = FirstUShort(FindInSource(tags::kPixelPaddingValue));
  if (!first) return std::nullopt;
  // Without a limit the range is the single padding value. The limit may also lie below the value,
  // so first isn't necessarily the smaller.
  const std::uint16_t last = FirstUShort(FindInSource(tags::kPixelPaddingRangeLimit)).value_or(*first);
  if (PixelRepresentation() == 0) return PaddingRange{*first, last};
  // The same 16 bits are read again as signed: 0xF830 is 63536 for unsigned pixels but -2000 here.
  return PaddingRange{static_cast<std::int16_t>(*first), static_cast<std::int16_t>(last)};
}

TransferSyntaxKind TanDDEFactoryBasis::SourceKind() const {
  return OnSourceTransferSyntaxKind ? OnSourceTransferSyntaxKind() : TransferSyntaxKind::kNone;
}

const iDDE* TanDDEFactoryBasis::FindInSource(TanTag tag) const {
  // An item is its own source and target, as its members have been copied by the time its pixel
  // data is converted. FindInTarget does the same.
  if (ItemSet) return ItemSet->Find(tag);
  return OnFindDDE ? OnFindDDE(tag, /*in_target=*/false) : nullptr;
}

const iDDE* TanDDEFactoryBasis::FindInTarget(TanTag tag) const {
  if (ItemSet) return ItemSet->Find(tag);
  return OnFindDDE ? OnFindDDE(tag, /*in_target=*/true) : nullptr;
}

bool TanDDEFactoryBasis::SetInTarget(TanTag tag, DDEArgument value) {
  auto element = Make(tag, std::nullopt, {value});
  // The new element is made before anything is replaced, so a failure leaves the old one in place.
  // With nowhere to put it the answer is false, which makes the conversion fail.
  if (!element || (!ItemSet && !OnReplaceDDE)) return false;
  if (ItemSet) {
    ItemSet->Replace(std::move(element));
  } else {
    OnReplaceDDE(std::move(element));
  }
  return true;
}

void TanDDEFactoryBasis::DeleteInTarget(TanTag tag) {
  if (ItemSet) {
    ItemSet->Delete(tag);
  } else if (OnDeleteDDE) {
    // Unlike in SetInTarget, a missing callback is no failure here.
    OnDeleteDDE(tag);
  }
}

}  // namespace NUV_dicom
