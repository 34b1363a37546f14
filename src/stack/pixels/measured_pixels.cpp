/*
 * Prepares an image's samples for measuring, and tells whether the drawn frame has the same
 * values. The modality LUT of the first record counts as the image's own, whichever record is
 * active, and records are read under the image's lock. A formula is only noted as a scale, while a
 * table replaces the samples with its entries.
 */
#include "stack/pixels/measured_pixels.h"

#include "stack/pixels/drawn_pixels.h"
#include "stack/pixels/table_steps.h"

namespace ndl {
namespace {

// Turns the samples into the table's entries.
void ApplyOwnTable(const ndl_impl::TanLUTDataGeneral& own, MeasuredPixels& pixels) {
  const auto table = TableForSamples(own, pixels.layout.bits_allocated, pixels.is_signed);
  auto entries = NUV_std_impl::TanMemorySegmentRange::Create();
  const std::size_t size = pixels.layout.ByteCount();
  // Leaves out the tail behind the frame. The span points into the old range, which must live
  // until the lookup is done.
  const platform::Bytes samples = pixels.samples->bytes().first(size);
  // Each entry takes 16 bits, so 100 samples of 8 bits need 200 bytes.
  if (entries && entries->Reset(size * 16 / pixels.layout.bits_allocated, 1)) {
    NUV_image::LookUp<std::uint16_t>({table.GetFirstMapped(), table.GetWords()}, pixels.layout.bits_allocated,
                                     pixels.is_signed, samples, entries->bytes());
  }
  pixels.samples = std::move(entries);
  // Layout and sign change last, since the steps above need the old ones.
  pixels.layout.bits_allocated = 16;
  pixels.is_signed = false;
}

}  // namespace

MeasuredPixels MakeMeasurable(const TanDICOMInstanceStackImage& image, NUV_std::SegmentRangePtr stored) {
  MeasuredPixels pixels = {.layout = SampleLayout::InPool(image.pixelMacro()), .samples = std::move(stored)};
  if (!pixels.samples) return pixels;
  pixels.is_signed = image.pixelData().format.IsSigned();
  const auto lock = image.Lock();
  const auto& modality = image.Records.front().LookupTables.ModalityLUT;
  // A palette image counts as colour here.
  if (pixels.layout.IsColour() || modality.IsEmpty()) return pixels;
  const iDICOM_MODALITY_LUT& own = modality.GetActive();
  if (own.GetFormula()) pixels.scale = {own.GetFormula()->slope, own.GetFormula()->intercept};
  if (own.GetTable()) ApplyOwnTable(*own.GetTable(), pixels);
  return pixels;
}

bool DrawsOwnValues(const TanDICOMInstanceStackImage& image) {
  const auto lock = image.Lock();
  if (image.ActiveRecord().LookupTables.VOILUT.GetTableInUse()) return false;
  const auto& own = image.Records.front().LookupTables.ModalityLUT;
  const iDICOM_MODALITY_LUT* drawn = DrawnModality::Of(image).lut;
  // Without a LUT of its own, the image must be drawn without one too.
  return own.IsEmpty() ? !drawn : drawn && drawn->Equals(own.GetActive());
}

double StoredStepOf(const TanDICOMInstanceStackImage& image) {
  const auto lock = image.Lock();
  const auto& own = image.Records.front().LookupTables.ModalityLUT;
  return ValueSpread::Of(own.IsEmpty() ? nullptr : &own.GetActive(), image.pixelData().format).step;
}

}  // namespace ndl
