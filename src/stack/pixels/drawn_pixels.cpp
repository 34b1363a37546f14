#include "stack/pixels/drawn_pixels.h"

#include "stack/pixels/frame_shift.h"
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

// That of the active state. A lossy frame keeps that of its own file, which no state replaces.
const iDICOM_MODALITY_LUT* ModalityInUse(const TanDICOMInstanceStackImage& image) {
  const auto& items = image.ActiveRecord().LookupTables.ModalityLUT;
  if (items.IsShown()) return &items.GetActive();
  const auto& own = image.Records.front().LookupTables.ModalityLUT;
  return image.view().IsLossyJPEG() && !own.IsEmpty() ? &own.GetActive() : nullptr;
}

// `format` follows the samples through the steps.
bool ApplyActiveTables(const TanDICOMInstanceStackImage& image, bool is_colour, SampleFormat& format,
                       MutableBytes samples) {
  const auto lock = image.Lock();
  const TanDICOMStackViewLookupTables& tables = image.ActiveRecord().LookupTables;
  if (const iDICOM_MODALITY_LUT* modality = ModalityInUse(image)) {
    if (!ApplyModality(*modality, format, is_colour, samples)) return false;
    if (!is_colour) format.is_signed = IsSignedAfter(*modality, format);
  }

  const iDICOM_VOI_LUT* voi = tables.VOILUT.GetTableInUse();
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

std::optional<NUV_image::ValueRange> DecodeFrame(const TanDICOMInstanceStackImage& image,
                                                 const TanHybridImageShift& shift, MutableBytes frame) {
  const SampleLayout layout = SampleLayout::InPool(image.pixelMacro());
  MutableBytes samples = frame.first(layout.ByteCount());
  SampleFormat format = NormalizedFormat(StoredFormat(image.pixelData().format));
  format.bits_allocated = layout.bits_allocated;

  ApplyHybridShift(shift, image.imagePlane(), layout, format.is_signed, samples);
  if (!ApplyActiveTables(image, layout.IsColour(), format, samples)) return std::nullopt;
  if (layout.IsColour() && format.bits_allocated == 16) {
    samples = NarrowToBytes(format.bits_stored, samples);
    format.bits_allocated = 8;
  }
  return NUV_image::ScanPixelRange(format.bits_allocated, format.is_signed, samples);
}

}  // namespace ndl
