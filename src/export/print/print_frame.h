#pragma once

#include "display/instance/image_instance.h"
#include "export/pixels/on_screen.h"

namespace NUV_image {

// A copy of an image's frame, sharpened and subtracted as on the screen.
class PrintFrame {
 public:
  // Waits for the frame; nothing when it can't be had. Borrows the image. `view_source` says how it is to
  // look.
  static std::optional<PrintFrame> CopyFramePixels(TgbImageInstance& image,
                                                   const TgbImageInstance& view_source);

  // That of the view, in terms of these samples.
  const GreyWindow& window() const { return window_; }
  // All that they can tell apart; never without width.
  ValueRange range() const { return range_; }

  struct Target {
    ViewSettings view;
    platform::Size cell;
    double display_scale = 1;
    double scale = 1;  // pixels of the print for each of the cell
    ValueRange window;
    std::int32_t bits_stored;
    platform::Font font;  // on the screen
    bool reference_lines = false;
  };
  // The whole cell, in the palette's colours, with overlays, shutters and annotations.
  std::optional<TgbImageOnScreen::Rendered> Render(const Target& target) const;

 private:
  PrintFrame(TgbImageInstance& image, bool coloured) : image_(image), coloured_(coloured) {}

  bool RenderMaskToBuffer();

  TgbImageInstance& image_;
  const bool coloured_;
  FrameLayout layout_;
  std::vector<std::uint8_t> samples_;
  GreyWindow window_;
  ValueRange range_;
};

// The window's ends in whole values.
ValueRange WindowEnds(const GreyWindow& window);
// Whether a print, which is always MONOCHROME2, must turn the values over to look like that view.
bool IsPrintInverted(const TgbImageInstance& image, const ViewSettings& view);
// That of the image's information object, or else the other.
platform::Font InformationFont(const TgbImageInstance& image, platform::FontHandle otherwise);

}  // namespace NUV_image
