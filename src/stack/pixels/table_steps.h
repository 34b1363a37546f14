// The lookup items of a presentation state, applied in place. Each answers false for a table without entries.
#pragma once

#include "module/presentation/modality_lut.h"
#include "module/presentation/palette_color_lut.h"
#include "pixel/samples.h"
#include "stack/images/snapshots.h"

namespace ndl {

inline NUV_image::SampleFormat StoredFormat(const TanDICOMImageViewImagePixelMacro& file) {
  return {file.bitsAllocated, file.bitsStored, file.highBit, file.IsSigned()};
}

// The table as samples are looked up in it: there, signed bytes count as unsigned.
ndl_impl::TanLUTDataGeneral TableForSamples(const ndl_impl::TanLUTDataGeneral& table,
                                            std::int32_t bits_allocated, bool is_signed);

bool ApplyTable(const ndl_impl::TanLUTDataGeneral& table, const NUV_image::SampleFormat& format,
                platform::MutableBytes samples);

// Colours are not rescaled.
bool ApplyModality(const iDICOM_MODALITY_LUT& item, const NUV_image::SampleFormat& format, bool is_colour,
                   platform::MutableBytes samples);

// The indices fill the first third of `frame`. Three planes of bytes replace them.
bool ApplyPalette(const iPALETTE_COLOR_LUT& palette, const NUV_image::SampleFormat& format,
                  platform::MutableBytes frame);

}  // namespace ndl
