#include "stack/pixels/table_steps.h"

#include "pixel/lookup_operations.h"

namespace ndl {

using NUV_image::SampleFormat;
using platform::MutableBytes;

bool ApplyTable(const ndl_impl::TanLUTDataGeneral& table, const SampleFormat& format, MutableBytes samples) {
  NUV_image::TgbLUT operation({table.GetFirstMapped(), table.GetWords()}, table.GetBitsPerEntry(),
                              format.bits_allocated, format.is_signed);
  return operation.ApplyInPlace(samples) != 0;
}

bool ApplyModality(const iDICOM_MODALITY_LUT& item, const SampleFormat& format, bool is_colour,
                   MutableBytes samples) {
  if (item.GetTable()) return ApplyTable(*item.GetTable(), format, samples);
  const auto* rescale = item.GetFormula();
  if (!rescale || is_colour) return true;
  NUV_image::TgbModalityLUT operation(rescale->slope, rescale->intercept, format.bits_allocated,
                                      format.high_bit, format.is_signed);
  return operation.ApplyInPlace(samples) != 0;
}

bool ApplyPalette(const iPALETTE_COLOR_LUT& palette, const SampleFormat& format, MutableBytes frame) {
  if (palette.IsEmpty()) return false;
  const iPALETTE_COLOR_LUT_CHANNEL &red = palette.Red(), &green = palette.Green(), &blue = palette.Blue();
  NUV_image::TgbPaletteColor operation({red.GetFirstMapped(), red.GetTable()->GetWords(),
                                        green.GetTable()->GetWords(), blue.GetTable()->GetWords()},
                                       red.GetBitsPerEntry(), format.bits_allocated, format.is_signed);
  return operation.ApplyInPlace(frame) != 0;
}

}  // namespace ndl
