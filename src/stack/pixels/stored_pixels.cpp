/*
 * Builds the frame that the pool holds from the samples in an image's file. They are read into a
 * new segment, normalized, flipped and, for a palette, turned into colours, all in the same
 * memory. If a step fails, the segment is dropped and the result is null.
 */
#include "stack/pixels/stored_pixels.h"

#include "pixel/image_operations.h"
#include "stack/pixels/frame_reading.h"
#include "stack/pixels/table_steps.h"

namespace ndl {
namespace {

using platform::MutableBytes;

// The samples are in the file's own format, and colour is laid out as the set has it.
bool CorrectSamples(const TanDICOMImageViewImagePixelMacro& file, bool in_planes, MutableBytes samples) {
  NUV_image::NormalizeStoredBits(StoredFormat(file), samples);
  NUV_image::TgbImageFlipRows flip(file.rows, file.columns, file.samplesPerPixel, file.bitsAllocated,
                                   in_planes);
  return flip.ApplyInPlace(samples) != 0;
}

bool ApplyOwnPalette(const TanDICOMInstanceStackImage& image, MutableBytes frame) {
  // Held until the palette is applied, because `palettes` refers into the image's records.
  const auto lock = image.Lock();
  const auto& palettes = image.Records.front().LookupTables.PaletteColorLUT;
  return !palettes.IsEmpty() &&
         ApplyPalette(palettes.GetActive(), NormalizedFormat(StoredFormat(image.pixelData().format)), frame);
}

}  // namespace

NUV_std::SegmentRangePtr ReadPixels(const TanDICOMInstanceStackImage& image) {
  const TanDICOMImageViewImagePixelMacro& set = image.pixelMacro();
  if (!IsPlausible(image.pixelData())) return {};
  auto segment = NUV_std_impl::TanMemorySegmentRange::Create();
  if (!segment || !segment->Reset(SegmentSize(set), 1)) return {};
  const MutableBytes frame = segment->bytes().first(set.FrameByteCount());
  // Palette indices leave room for their colours: in a frame of 12 bytes they take the first 4.
  const MutableBytes samples = frame.first(frame.size() / (set.IsPalette() ? 3 : 1));
  if (!ReadStoredSamples(image.pixelData(), set.IsHeldInPlanes(), samples)) return {};
  // Clears the tail and, for a palette, the other two thirds of the frame.
  std::ranges::fill(segment->bytes().subspan(samples.size()), 0);
  // The flip must precede the palette, while the samples still have the file's layout.
  const bool made = CorrectSamples(image.pixelData().format, set.IsHeldInPlanes(), samples) &&
                    (!set.IsPalette() || ApplyOwnPalette(image, frame));
  return made ? segment : NUV_std::SegmentRangePtr();
}

}  // namespace ndl
