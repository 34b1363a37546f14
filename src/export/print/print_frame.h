#pragma once

#include "display/instance/image_instance.h"
#include "export/pixels/on_screen.h"

namespace NUV_image {

// A copy of an image's frame, sharpened and subtracted as on the screen.
class PrintFrame {
 public:
  // Waits for the frame; nothing when it can't be had. Borrows the image.
  static std::optional<PrintFrame> CopyFramePixels(TgbImageInstance& image);

  // That of the view, in terms of these samples.
  const GreyWindow& window() const { return window_; }
  // What a print has to keep so that its reader can still window it: all values, and the greys of what is
  // burnt in, or else the window.
  const GreyWindow& range() const { return range_; }

  struct Target {
    ViewSettings view;
    platform::Size cell;
    double display_scale = 1;
    double scale = 1;  // pixels of the print for each of the cell
    GreyWindow window;
    std::int32_t bits_stored;
    platform::Font font;  // on the screen
    bool reference_lines = false;
  };
  // The whole cell, in the palette's colours, with overlays, shutters and annotations.
  std::optional<TgbImageOnScreen::Rendered> Render(const Target& target) const;

 private:
  explicit PrintFrame(TgbImageInstance& image) : image_(image) {}

  bool RenderMaskToBuffer();
  // That of the view, in the samples of a picture that was rendered for `target`.
  GreyWindow WindowIn(const Picture& picture, const Target& target) const;
  // Null when the image keeps its greys.
  const PaletteTable* GetPalette() const;

  TgbImageInstance& image_;
  FrameLayout layout_;
  std::vector<std::uint8_t> samples_;
  GreyWindow window_;
  GreyWindow range_;
};

// Whether a print, which is always MONOCHROME2, must turn the values over to look like that view.
bool IsPrintInverted(const TgbImageInstance& image, const ViewSettings& view);
// That of the image's information object, or else the other.
platform::Font InformationFont(const TgbImageInstance& image, platform::FontHandle otherwise);

}  // namespace NUV_image
