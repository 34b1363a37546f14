#include "stack/pixels/drawn_pixels.h"

#include <algorithm>
#include <cmath>

#include "pixel/lookup_operations.h"
#include "stack/pixels/sample_layout.h"
#include "stack/pixels/table_steps.h"

namespace ndl {
namespace {

using NUV_image::SampleFormat;
using platform::MutableBytes;

// Signed samples too come out unsigned from a table, or from a rescale that lifts them all above zero.
bool IsSignedAfter(const iDICOM_MODALITY_LUT& modality, const SampleFormat& format) {
  const auto* rescale = modality.GetFormula();
  return rescale && NUV_image::IsRescaleOutputSigned({rescale->slope, rescale->intercept}, format);
}

// For frames whose scale isn't the identity, and for signed bytes, which a rescale would take for unsigned.
// All steps are one: whole numbers don't hold the values between.
bool ApplyWithScale(const ValueScale& scale, const iDICOM_MODALITY_LUT* modality, const iDICOM_VOI_LUT* voi,
                    SampleFormat& format, MutableBytes samples) {
  const bool are_bytes = format.bits_allocated == 8;
  const auto value_of = [&](std::int32_t sample) -> double {
    const std::int32_t stored = are_bytes && format.is_signed ? static_cast<std::int8_t>(sample) : sample;
    return modality ? modality->ValueOf(stored) : stored;
  };
  const auto [first, last] = NUV_image::ScanPixelRange(format.bits_allocated, format.is_signed, samples);
  const bool is_signed = !are_bytes && !voi && std::min(value_of(first), value_of(last)) < scale.base;
  const double lowest = is_signed ? -32768 : 0, highest = lowest + (are_bytes ? 255 : 65535);

  // Bytes share the range of all entries, which mustn't depend on the frame. Of words the scan may leave out
  // the highest.
  const auto [begin, end] = are_bytes ? std::pair(0, 256) : std::pair(first, last + 2);
  std::vector<std::uint16_t> entries;
  for (std::int32_t sample = begin; sample < end; ++sample) {
    const double value = value_of(sample);
    entries.push_back(
        voi ? voi->GetValue(platform::Truncate(std::round(value)))
            : platform::Truncate(std::clamp(std::round(scale.ToSample(value)), lowest, highest)));
  }
  NUV_image::TgbLUT operation({begin, entries},
                              voi ? voi->GetTable()->GetBitsPerEntry() : format.bits_allocated,
                              format.bits_allocated, format.is_signed);
  format.is_signed = is_signed;
  return operation.ApplyInPlace(samples) != 0;
}

void ReplacePaddingOf(const TanDICOMImageViewImagePixelMacro& file, MutableBytes samples) {
  if (!file.hasPadding || !file.IsGrey()) return;
  const NUV_image::Padding padding = {.at_low_end = file.photometric == Photometric::kMonochrome2,
                                      .first = file.paddingValue,
                                      .last = file.paddingRangeLimit};
  NUV_image::ReplacePadding(padding, file.bitsAllocated, file.IsSigned(), samples);
}

// `format` follows the samples through the steps.
bool ApplyActiveTables(const TanDICOMInstanceStackImage& image, bool is_colour, SampleFormat& format,
                       MutableBytes samples) {
  const auto lock = image.Lock();
  const iDICOM_VOI_LUT* voi = image.ActiveRecord().LookupTables.VOILUT.GetTableInUse();
  const auto [modality, scale] = DrawnModality::Of(image);
  const bool are_signed_bytes = format.bits_allocated == 8 && format.is_signed && !is_colour;
  if (!scale.IsIdentity() || are_signed_bytes) return ApplyWithScale(scale, modality, voi, format, samples);

  if (modality) {
    if (!ApplyModality(*modality, format, is_colour, samples)) return false;
    if (!is_colour) format.is_signed = IsSignedAfter(*modality, format);
  }
  if (!voi) return true;
  const bool applied = ApplyTable(*voi->GetTable(), format, samples);
  format.is_signed = false;
  return applied;
}

// Each word gives its highest eight bits. Answers the bytes; zeros follow them.
MutableBytes NarrowToBytes(std::int32_t bits_stored, MutableBytes words) {
  const int shift = std::max(bits_stored - 8, 0);
  const std::size_t count = words.size() / 2;
  for (std::size_t i = 0; i < count; ++i) words[i] = platform::Load<std::uint16_t>(&words[2 * i]) >> shift;
  std::ranges::fill(words.subspan(count), 0);
  return words.first(count);
}

}  // namespace

DrawnModality DrawnModality::Of(const TanDICOMInstanceStackImage& image) {
  const auto& tables = image.ActiveRecord().LookupTables;
  const auto& own_items = image.Records.front().LookupTables.ModalityLUT;
  const iDICOM_MODALITY_LUT* own = own_items.IsEmpty() ? nullptr : &own_items.GetActive();
  const iDICOM_MODALITY_LUT* lut = tables.ModalityLUT.IsShown() ? &tables.ModalityLUT.GetActive() : nullptr;
  // No state replaces that of a lossy frame. One without any means stored values, but these have no scale in
  // common with other images: where the picture is the same with the image's own, its windows follow that.
  if (!lut && own) {
    const bool rises = own->GetFormula() && own->GetFormula()->slope > 0;
    const bool is_same_picture = rises && !tables.VOILUT.GetTableInUse();
    if (image.view().IsLossyJPEG() || (!image.valueScale().IsIdentity() && is_same_picture)) lut = own;
  }
  const bool has_own_values = lut && own ? lut->Equals(*own) : lut == own;
  if (has_own_values || !image.pixelMacro().IsGrey()) return {lut, image.valueScale()};
  const auto values = ValueSpread::Of(lut, image.pixelData().format);
  const std::int32_t bits = image.pixelMacro().bitsAllocated;
  return {lut,
          image.valueScale().Holds(values, bits) ? image.valueScale() : ValueScale::For({&values, 1}, bits)};
}

std::optional<NUV_image::ValueRange> DecodeFrame(const TanDICOMInstanceStackImage& image,
                                                 MutableBytes frame) {
  const SampleLayout layout = SampleLayout::InPool(image.pixelMacro());
  MutableBytes samples = frame.first(layout.ByteCount());
  SampleFormat format = NormalizedFormat(StoredFormat(image.pixelData().format));
  format.bits_allocated = layout.bits_allocated;

  ReplacePaddingOf(image.pixelData().format, samples);
  if (!ApplyActiveTables(image, layout.IsColour(), format, samples)) return std::nullopt;
  if (layout.IsColour() && format.bits_allocated == 16) {
    samples = NarrowToBytes(format.bits_stored, samples);
    format.bits_allocated = 8;
  }
  return NUV_image::ScanPixelRange(format.bits_allocated, format.is_signed, samples);
}

}  // namespace ndl
