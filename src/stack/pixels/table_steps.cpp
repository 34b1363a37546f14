/*
 * Applies modality tables, rescale formulas and palettes to samples in place, through the
 * operations of `NUV_image`. Modality tables first pass through `TableForSamples`, which
 * rearranges them for signed bytes, while palette entries are handed on as they are. The answer is
 * whether the operation succeeded.
 */
#include "stack/pixels/table_steps.h"

#include "pixel/lookup_operations.h"

namespace ndl {

using NUV_image::SampleFormat;
using platform::MutableBytes;

ndl_impl::TanLUTDataGeneral TableForSamples(const ndl_impl::TanLUTDataGeneral& table,
                                            std::int32_t bits_allocated, bool is_signed) {
  if (bits_allocated != 8 || !is_signed) return table;
  // Indexed by the byte's bit pattern, so negative samples land in the upper half: entry 128 holds
  // the value for -128 and entry 255 that for -1.
  ndl_impl::TanLUTDataGeneral::Words entries(256);
  for (std::int32_t byte = 0; byte < 256; ++byte)
    entries[byte] = table.GetValue(static_cast<std::int8_t>(byte));
  return {std::move(entries), 0};
}

bool ApplyTable(const ndl_impl::TanLUTDataGeneral& own, const SampleFormat& format, MutableBytes samples) {
  const auto table = TableForSamples(own, format.bits_allocated, format.is_signed);
  NUV_image::TgbLUT operation({table.GetFirstMapped(), table.GetWords()}, table.GetBitsPerEntry(),
                              format.bits_allocated, format.is_signed);
  return operation.ApplyInPlace(samples) != 0;
}

bool ApplyModality(const iDICOM_MODALITY_LUT& item, const SampleFormat& format, bool is_colour,
                   MutableBytes samples) {
  // A table takes precedence over a formula, and is applied whether or not the image is in colour.
  if (item.GetTable()) return ApplyTable(*item.GetTable(), format, samples);
  const auto* rescale = item.GetFormula();
  // Nothing to apply counts as success, and the samples stay unchanged.
  if (!rescale || is_colour) return true;
  NUV_image::TgbModalityLUT operation(rescale->slope, rescale->intercept, format.bits_allocated,
                                      format.high_bit, format.is_signed);
  return operation.ApplyInPlace(samples) != 0;
}

bool ApplyPalette(const iPALETTE_COLOR_LUT& palette, const SampleFormat& format, MutableBytes frame) {
  if (palette.IsEmpty()) return false;
  const iPALETTE_COLOR_LUT_CHANNEL &red = palette.Red(), &green = palette.Green(), &blue = palette.Blue();
  // Red's first mapped value and entry depth are used for all three channels.
  NUV_image::TgbPaletteColor operation({red.GetFirstMapped(), red.GetTable()->GetWords(),
                                        green.GetTable()->GetWords(), blue.GetTable()->GetWords()},
                                       red.GetBitsPerEntry(), format.bits_allocated, format.is_signed);
  return operation.ApplyInPlace(frame) != 0;
}

}  // namespace ndl
