/*
 * Gathers the pixel attributes of a data set into one description. Lookups of absent attributes
 * give 0 or an empty text, so callers must expect zeros for sizes and bit depths.
 */
#include "dataset/pixel_description.h"

#include "element/number_texts.h"

namespace NUV_dicom {

std::optional<std::uint16_t> FirstUShort(const iDDE* attribute) {
  // Named() also lets a number be read that came as UN under a standard tag.
  return attribute && attribute->Named().Count() > 0 ? attribute->Named().GetUShortAt(0) : std::nullopt;
}

PixelDescription DescribePixels(const TanDDESet& set) {
  const auto number = [&](TanTag tag) { return FirstUShort(set.Find(tag)).value_or(0); };
  const auto text = [&](TanTag tag) { return set.Find(tag) ? set.Find(tag)->AsText() : ""; };
  PixelDescription image;
  image.columns = number(tags::kColumns);
  image.rows = number(tags::kRows);
  image.bits_allocated = number(tags::kBitsAllocated);
  image.bits_stored = number(tags::kBitsStored);
  image.high_bit = number(tags::kHighBit);
  image.photometric = text(tags::kPhotometricInterpretation);
  image.planar_configuration = number(tags::kPlanarConfiguration);
  const std::string frames = text(tags::kNumberOfFrames);
  // Blank or absent text has no digit, and the count then stays at its default of 1.
  if (frames.find_first_of("0123456789") != frames.npos) {
    image.number_of_frames = NUV_utility::TanStr2Int(frames).ToInt();
  }
  return image;
}

}  // namespace NUV_dicom
