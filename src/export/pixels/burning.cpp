/*
 * Moves colours between pictures and 24-bit bitmaps. Layers and palettes are applied in a bitmap,
 * and its pixels then go back one by one through a burner that knows the layout and the window of
 * the target. Colours are thus stored as the sample values which that window will show as the
 * wanted levels.
 */
#include "export/pixels/burning.h"

#include <algorithm>
#include <cmath>

#include "render/kernels/raster.h"

namespace NUV_image {
namespace {

using platform::Pixel;

constexpr std::int32_t kWhite = 255;

// The weights add up to 1000, so white stays 255. The division cuts: pure green gives 149 and pure
// red 76.
std::int32_t Luminance(Pixel pixel) {
  const auto [blue, green, red] = pixel;
  return (299 * red + 587 * green + 114 * blue) / 1000;
}

class Burner {
 public:
  explicit Burner(Picture& target) : target_(target) {}

  // Pixels count row by row.
  void Put(std::size_t index, Pixel pixel) const {
    const FrameLayout& layout = target_.layout();
    if (layout.bits_allocated == 16) {
      target_.Samples<std::uint16_t>()[index] = SampleOf(Luminance(pixel));
    } else if (layout.samples_per_pixel == 1) {
      target_.bytes()[index] = SampleOf(Luminance(pixel));
    } else {
      // In a planar picture the next channel of a pixel lies a whole plane further on, otherwise
      // in the next byte. Drawn pixels hold blue first and the target red first, hence the
      // reversed read.
      const std::size_t step = layout.is_planar ? layout.size.Area() : 1;
      std::uint8_t* red = &target_.bytes()[index * target_.SamplesPerPlanePixel()];
      for (std::size_t channel = 0; channel < pixel.size(); ++channel)
        red[channel * step] = SampleOf(pixel.rbegin()[channel]);
    }
  }

 private:
  // What the window will show as that level of 255, or the nearest that the picture can hold.
  std::int32_t SampleOf(std::int32_t level) const {
    // The inverse of windowing: with a window from 0 to 65535, level 149 becomes 149 * 65535 / 255
    // = 38293. The clamp matters when the window reaches beyond the greys.
    const GreyWindow& window = target_.window();
    const double sample = window.low() + level * window.width / kWhite;
    return std::lround(std::clamp<double>(sample, target_.greys().minimum, target_.greys().maximum));
  }

  Picture& target_;
};

}  // namespace

void TgbCopyPixelsToBufferFilteredByColor::Copy(const platform::Canvas& drawing, Picture& target) const {
  const Burner burner(target);
  const Pixel clear = platform::PixelOf(key.value_or(0));
  std::size_t index = 0;
  for (std::int32_t y = 0; y < drawing.size().height; ++y) {
    const platform::Bytes row = drawing.Row(y);
    for (const std::uint8_t *at = row.data(), *end = at + row.size(); at < end; at += clear.size(), ++index) {
      // The index also advances over pixels that are skipped, or all later ones would land too
      // early.
      if (!key || std::memcmp(at, &clear, sizeof clear) != 0) burner.Put(index, {at[0], at[1], at[2]});
    }
  }
}

platform::Bitmap TgbImageConvertToRGBDIB::Convert(Picture& source) {
  platform::Bitmap bitmap(source.size(), platform::RowOrder::kTopDown);
  if (source.layout().bits_allocated == 8) {
    ConvertToCellPixels(source.bytes(), bitmap.canvas().bytes(), source.layout());
    return bitmap;
  }
  const std::int32_t white = source.greys().maximum;
  std::vector<std::uint8_t> greys(source.size().Area());
  // Half of white is added to round to the nearest: with white at 4095, 2048 becomes 524287 / 4095
  // = 128.
  std::ranges::transform(source.Samples<std::uint16_t>(), greys.begin(),
                         [=](std::int32_t value) { return (value * kWhite + white / 2) / white; });
  GreyToRgb24Rows(greys, bitmap.canvas().bytes(), source.size());
  return bitmap;
}

bool TgbCopyVectorGraphicsToBuffer::Copy(TgbImageMatrixCell& cell, Picture& target) const {
  platform::Bitmap drawing(target.size());
  drawing.canvas().Fill(target.bounds(), fill);
  // The layers go into a bitmap of their own, so a failure here leaves the target untouched.
  if (!cell.Layers().DrawClipped(drawing.canvas(), target.bounds())) return false;
  TgbCopyPixelsToBufferFilteredByColor{key}.Copy(drawing.canvas(), target);
  return true;
}

void TgbMapBufferToPaletteColorLut::Map(Picture& picture, const PaletteTable& palette) {
  platform::Bitmap coloured = TgbImageConvertToRGBDIB::Convert(picture);
  ApplyPaletteToRgb24(coloured.bytes(), coloured.canvas().bytes(), picture.size(), palette);
  // Without a key each pixel is written back, black ones included.
  TgbCopyPixelsToBufferFilteredByColor{}.Copy(coloured.canvas(), picture);
}

}  // namespace NUV_image
