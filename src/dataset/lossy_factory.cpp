/*
 * Makes lossy JPEG pixel data and rewrites the target's attributes to match the new samples.
 * `Compress` sends frames down one of three paths: colour, palette or grey. Each path codes all
 * frames first and changes the description afterwards, because the coding still reads tables and
 * padding from the target. Grey values that don't fit the coded range are mapped by one linear
 * fitting, which is then merged into the rescale of the image and of its functional groups.
 * Rescale numbers that can't be used throw, and `Compress` turns that into a null result.
 */
#include "dataset/lossy_factory.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "dataset/lossy_grey.h"
#include "element/encapsulated_pixel_data.h"
#include "element/number_texts.h"
#include "pixel/frame_drivers.h"
#include "pixel/lookup_operations.h"

namespace NUV_dicom {
namespace {

using NUV_image::Rescale;
using platform::Bytes;

constexpr TanTag kSmallestImagePixelValue = 0x0028'0106;
constexpr TanTag kLargestImagePixelValue = 0x0028'0107;
constexpr TanTag kPaletteUID = 0x0028'1199;
constexpr TanTag kRealWorldValueMappingSequence = 0x0040'9096;
constexpr TanTag kDoseGridScaling = 0x3004'000E;
// In each overlay group.
constexpr std::uint16_t kOverlayBitPosition = 0x0102;
constexpr std::uint16_t kOverlayData = 0x3000;

// What says something about stored values that are gone.
constexpr TanTag kOutdated[] = {
    kSmallestImagePixelValue,      kLargestImagePixelValue,       tags::kPixelPaddingValue,
    tags::kPixelPaddingRangeLimit, tags::kModalityLUTSequence,    kPaletteUID,
    tags::kRedPaletteDescriptor,   tags::kGreenPaletteDescriptor, tags::kBluePaletteDescriptor,
    tags::kRedPaletteData,         tags::kGreenPaletteData,       tags::kBluePaletteData};

// Throws `std::invalid_argument` for a text that is no number.
Rescale ReadRescale(const iDDE* slope, const iDDE* intercept) {
  const auto number = [](const iDDE* attribute) {
    return NUV_utility::TanStr2Float(attribute ? attribute->AsText() : "").ToDouble();
  };
  // A slope of 0 would give all samples the same value, so it's read as 1.
  return {number(slope) == 0 ? 1 : number(slope), number(intercept)};
}

// `fitting`, and then `own`. Throws `std::invalid_argument` when that is beyond all numbers.
Rescale Composed(const Rescale& fitting, const Rescale& own) {
  // The fitting is applied to the coded value first. A fitting of 2x + 10 followed by an own
  // rescale of 3x - 5 makes 6x + 25.
  const Rescale whole{own.slope * fitting.slope, own.slope * fitting.intercept + own.intercept};
  if (!std::isfinite(whole.slope) || !std::isfinite(whole.intercept)) throw std::invalid_argument("rescale");
  return whole;
}

// Works for const and mutable sequences alike: `CompressGrey` only reads the item, while
// `RescaleFunctionalGroups` changes it. A missing or empty sequence gives null.
template <typename Sequence>
auto* FirstItem(Sequence* sequence) {
  const TanItems items(sequence ? sequence->AsSequence() : nullptr);
  return items.IsEmpty() ? nullptr : items.Item(0);
}

bool StoredBitsFitBytesOrWords(const PixelDescription& image) {
  const std::int32_t bits = image.bits_allocated;
  // 12 bits stored in 16 with high bit 11 pass; samples packed into 12 allocated bits don't.
  return (bits == 8 || bits == 16) && image.bits_stored <= bits && image.high_bit < bits;
}

const char* PhotometricOf(components::JpegColors colors) {
  switch (colors) {
    case components::JpegColors::kYcc:
      return "YBR_FULL";
    case components::JpegColors::kSubsampledYcc:
      return "YBR_FULL_422";
    default:
      return "RGB";
  }
}

}  // namespace

std::unique_ptr<iDDE> TanLossyDDEFactory::MakePixelDataFromEncapsulated(const TanEPDValue& source) {
  // The base class has either copied the frames or coded them anew through `Compress`, so the
  // stream looked at below is the one that is kept.
  auto element = TanLosslessDDEFactory::MakePixelDataFromEncapsulated(source);
  if (!element || element->AsEPD()->FragmentCount() == 0) return element;
  // The first fragment speaks for all of them. Where its header can't be read, or has one
  // component, the description stays as it is.
  const auto stream = ReadJpegShape(element->AsEPD()->Fragment(0).Data());
  if (!stream || stream->components == 1) return element;
  // Some writers call YCbCr "RGB", and other programs than ours would believe the copy.
  const bool is_mislabelled =
      SamplesPerPixel() == 1 ||
      (GetPixelDescription().photometric == "RGB" && stream->colors != components::JpegColors::kAsTheyAre);
  // A stream of subsampled YCbCr declared as "RGB" becomes "YBR_FULL_422". The element is moved
  // out only once the description has been changed.
  return !is_mislabelled || DescribeColors(PhotometricOf(stream->colors)) ? std::move(element) : nullptr;
}

std::unique_ptr<iDDE> TanLossyDDEFactory::Compress(const Frames& frames, const PixelDescription& image) try {
  // Tested before anything in the target changes. Overlay bits inside the pixels would be lost in
  // coding.
  if (HasOverlayInPixels()) return nullptr;
  std::unique_ptr<iDDE> element;
  if (image.IsColor()) {
    element = CompressColor(frames, image);
  } else if (StoredBitsFitBytesOrWords(image)) {
    // One sample per pixel, as grey and palette images have.
    const std::uint64_t size = DecodedByteCount(image.columns, image.rows, 1, image.bits_allocated);
    Frames unpadded;
    for (const Bytes frame : frames) unpadded.push_back(WithoutPadding(frame, size));
    // Native frames come in equal sizes, so the first stands for the rest.
    if (unpadded.front().empty()) return nullptr;
    element = image.IsPalette() ? CompressPalette(unpadded, image) : CompressGrey(unpadded, image);
  }
  // Also reached with no element when the bits of a grey or palette image don't fit bytes or
  // words.
  if (!element) return nullptr;
  // Has to follow the coding: the paths above read the modality table, the palette and the padding
  // values from the target.
  for (const TanTag tag : kOutdated) DeleteInTarget(tag);
  return SetInTarget(tags::kLossyImageCompression, "01") ? std::move(element) : nullptr;
} catch (const std::invalid_argument&) {
  return nullptr;
}

std::unique_ptr<iDDE> TanLossyDDEFactory::CompressGrey(const Frames& frames, const PixelDescription& image) {
  const NUV_image::SampleFormat stored = SampleFormatOf(image);
  std::optional<PixelTable> table;
  if (const TanDDESet* item = FirstItem(FindInTarget(tags::kModalityLUTSequence))) {
    table = PixelTable::Read(item->Find(tags::kLUTDescriptor), item->Find(tags::kLUTData), stored.is_signed);
    // A table that is present but unreadable fails the conversion, as the values would lose their
    // meaning without it.
    if (!table) return nullptr;
  }
  GreyPreparation grey(stored, PaddingOf(image), table);
  // A first pass over all frames finds their common range, so that one rescale can serve the whole
  // image. The coding below prepares each frame a second time.
  const Rescale fitting = grey.FittingFor(frames);
  const bool keeps_values = !table && fitting.slope == 1 && fitting.intercept == 0;
  // Once stored values change, a dose scaling or real world mapping made for the old ones would
  // give wrong results. Only rescales can be adjusted here.
  if (!keeps_values && HasOtherScales()) return nullptr;
  auto element = Encapsulate(frames, [&](Bytes pixels, CompressedFrame& frame) {
    return CompressJpegLossyMonochrome({image.columns, image.rows}, grey.bits_allocated(), grey.is_signed(),
                                       fitting, Quality(), grey.PrepareLossyFrame(pixels), frame);
  });
  const bool described =
      element && DescribeSamples(grey.bits_allocated()) && DescribeRescale(fitting, table.has_value());
  return described ? std::move(element) : nullptr;
}

std::unique_ptr<iDDE> TanLossyDDEFactory::CompressPalette(const Frames& frames,
                                                          const PixelDescription& image) {
  const NUV_image::SampleFormat stored = SampleFormatOf(image);
  const auto read = [&](TanTag data) {
    // The red descriptor is used for all three tables, so they share their first index, length and
    // entry size.
    return PixelTable::Read(FindInTarget(tags::kRedPaletteDescriptor), FindInTarget(data), stored.is_signed);
  };
  const auto red = read(tags::kRedPaletteData), green = read(tags::kGreenPaletteData),
             blue = read(tags::kBluePaletteData);
  if (!red || !green || !blue) return nullptr;
  NUV_image::TgbPaletteColor palette({red->first_mapped, red->entries, green->entries, blue->entries},
                                     red->bits_per_entry, stored.bits_allocated, stored.is_signed);
  const platform::Size size = {image.columns, image.rows};
  // Three colour planes take the place of one plane of indices. For 100 pixels with 16-bit
  // indices, the frame has 200 bytes, the room 600, and the 8-bit colours fill the first 300.
  std::vector<std::uint8_t> room(3 * frames.front().size());
  auto element = Encapsulate(frames, [&](Bytes indices, CompressedFrame& frame) {
    std::ranges::copy(indices, room.begin());
    // Must come before the lookup, which takes the samples as plain indices. The palette then
    // overwrites the same room with colours.
    NormalizeStoredBits(stored, std::span(room).first(indices.size()));
    return palette.ApplyInPlace(room) != 0 &&
           CompressJpegLossyColor(size, /*planar=*/true, Quality(), std::span(room).first(3 * size.Area()),
                                  frame);
  });
  return element && DescribeColor() ? std::move(element) : nullptr;
}

std::unique_ptr<iDDE> TanLossyDDEFactory::CompressColor(const Frames& frames, const PixelDescription& image) {
  auto element = Encapsulate(frames, [&](Bytes pixels, CompressedFrame& frame) {
    // Passes the lossy kind on as it is, unlike `CompressFrame` of the base class, which replaces
    // it.
    return EncodeFramePixels(pixels, frame, image, kind(), Quality());
  });
  return element && DescribeColor() ? std::move(element) : nullptr;
}

NUV_image::SampleFormat TanLossyDDEFactory::SampleFormatOf(const PixelDescription& image) const {
  return {image.bits_allocated, image.bits_stored, image.high_bit, PixelRepresentation() != 0};
}

NUV_image::PixelConversionOptions TanLossyDDEFactory::PaddingOf(const PixelDescription& image) const {
  const auto range = PixelPaddingRange();
  // Without a known padding range, or for pixels that aren't grey, the default options apply.
  if (!range || !image.IsGrey()) return {};
  return {.replace_padding = true,
          .padding = {image.photometric == "MONOCHROME2", range->first, range->last}};
}

bool TanLossyDDEFactory::HasOverlayInPixels() const {
  constexpr std::uint16_t kFirstOverlayGroup = 0x6000, kLastOverlayGroup = 0x601E;
  for (std::uint16_t group = kFirstOverlayGroup; group <= kLastOverlayGroup; group += 2) {
    // A bit position without overlay data of its own means that the overlay lies in the pixels.
    // The loop steps by 2 through the sixteen even groups from 6000 to 601E.
    if (FindInTarget(MakeTag(group, kOverlayBitPosition)) && !FindInTarget(MakeTag(group, kOverlayData)))
      return true;
  }
  return false;
}

bool TanLossyDDEFactory::HasOtherScales() const {
  // The mapping may stand in the data set itself or in the functional groups, shared or per frame,
  // so all three places are searched.
  const auto has_mapping = [](const TanDDESet* groups) {
    return groups && groups->Find(kRealWorldValueMappingSequence);
  };
  return FindInTarget(kDoseGridScaling) || FindInTarget(kRealWorldValueMappingSequence) ||
         std::ranges::any_of(ItemsInTarget(tags::kSharedFunctionalGroupsSequence), has_mapping) ||
         std::ranges::any_of(ItemsInTarget(tags::kPerFrameFunctionalGroupsSequence), has_mapping);
}

bool TanLossyDDEFactory::EveryFrameHasRescale() const {
  const auto has_rescale = [](const TanDDESet* groups) {
    return groups && FirstItem(groups->Find(tags::kPixelValueTransformationSequence));
  };
  const auto frames = ItemsInTarget(tags::kPerFrameFunctionalGroupsSequence);
  // One shared rescale covers all frames. Otherwise each frame needs its own, and the test for
  // emptiness matters because `all_of` is true for an empty list.
  return std::ranges::any_of(ItemsInTarget(tags::kSharedFunctionalGroupsSequence), has_rescale) ||
         (!frames.empty() && std::ranges::all_of(frames, has_rescale));
}

// The sets still belong to the target, so the pointers must not outlive a replacement of the
// sequence.
std::vector<const TanDDESet*> TanLossyDDEFactory::ItemsInTarget(TanTag sequence) const {
  const iDDE* present = FindInTarget(sequence);
  const TanItems items(present ? present->AsSequence() : nullptr);
  std::vector<const TanDDESet*> sets;
  for (std::int64_t i = 0; i < items.Count(); ++i) sets.push_back(items.Item(i));
  return sets;
}

bool TanLossyDDEFactory::DescribeSamples(std::int32_t bits_allocated) {
  const std::int32_t precision = LossyPrecision(bits_allocated);
  // With a precision of 12, Bits Stored becomes 12 and High Bit 11. Coded samples are unsigned
  // even if the stored ones were signed.
  return SetInTarget(tags::kBitsAllocated, bits_allocated) && SetInTarget(tags::kBitsStored, precision) &&
         SetInTarget(tags::kHighBit, precision - 1) && SetInTarget(tags::kPixelRepresentation, 0);
}

bool TanLossyDDEFactory::DescribeColor() {
  // A rescale for grey values or indices has no meaning for RGB samples.
  DeleteInTarget(tags::kRescaleIntercept);
  DeleteInTarget(tags::kRescaleSlope);
  return DescribeColors() && DescribeSamples(8);
}

// A modality table outranks the image's own rescale.
bool TanLossyDDEFactory::DescribeRescale(const Rescale& fitting, bool had_table) {
  const Rescale own =
      had_table ? Rescale()
                : ReadRescale(FindInTarget(tags::kRescaleSlope), FindInTarget(tags::kRescaleIntercept));
  const Rescale whole = Composed(fitting, own);
  // The rescale at the top level is left out only if the image had neither a table nor a rescale
  // there and its functional groups cover every frame. A plain image without any gets one, even if
  // it's just slope 1 and intercept 0.
  const bool is_needed = had_table || FindInTarget(tags::kRescaleSlope) ||
                         FindInTarget(tags::kRescaleIntercept) || !EveryFrameHasRescale();
  return (!is_needed || (SetInTarget(tags::kRescaleIntercept, NUV_utility::DecimalText(whole.intercept)) &&
                         SetInTarget(tags::kRescaleSlope, NUV_utility::DecimalText(whole.slope)))) &&
         RescaleFunctionalGroups(tags::kSharedFunctionalGroupsSequence, fitting) &&
         RescaleFunctionalGroups(tags::kPerFrameFunctionalGroupsSequence, fitting);
}

// An enhanced image has its rescales there.
bool TanLossyDDEFactory::RescaleFunctionalGroups(TanTag sequence, const Rescale& fitting) {
  const iDDE* present = FindInTarget(sequence);
  if (!present) return true;
  // Changes are made in a copy, so a failure halfway leaves the target's sequence untouched.
  auto copy = MakeFromDDE(*present);
  if (!copy) return false;
  const TanItems groups(copy->AsSequence());
  for (std::int64_t i = 0; i < groups.Count(); ++i) {
    TanDDESet* item = FirstItem(groups.Item(i)->Find(tags::kPixelValueTransformationSequence));
    // Groups without a rescale get none; the one at the top level or in other groups applies to
    // them.
    if (!item) continue;
    const Rescale whole =
        Composed(fitting, ReadRescale(item->Find(tags::kRescaleSlope), item->Find(tags::kRescaleIntercept)));
    for (const auto& [tag, number] :
         {std::pair(tags::kRescaleIntercept, whole.intercept), {tags::kRescaleSlope, whole.slope}}) {
      auto element = Make(tag, std::nullopt, {NUV_utility::DecimalText(number)});
      if (!element) return false;
      item->Replace(std::move(element));
    }
  }
  // The copy takes the place of the sequence of the same tag, so pointers to the old items end
  // here.
  OnReplaceDDE(std::move(copy));
  return true;
}

}  // namespace NUV_dicom
