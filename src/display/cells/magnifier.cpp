/*
 * Draws the lens as a picture cut to a rectangle or an ellipse, with a white outline over it;
 * without pixel buffers it reports false.
 */
#include "display/cells/magnifier.h"

#include "display/entities/shape.h"

namespace NUV_image {

bool TgbImageMagnifier::DrawToDevice(const platform::Canvas& canvas) {
  TgbImageLayer& layer = EnsureLayer(kImageLayer);
  if (layer.PixelBuffers().IsEmpty()) return false;
  TgbImageShape frame(platform::Pen{platform::kWhite}, settings.is_elliptic
                                                           ? Figure(figure::Ellipse{GetRect()})
                                                           : Figure(figure::Rectangle{GetRect()}));
  frame.SetRect(GetRect());
  frame.SetTransparent(true);
  platform::Region glass(GetRect());
  // The order matters: the picture is drawn within `glass` after Confine has worked on it, and the
  // frame goes on top.
  return frame.Confine(glass) && layer.PixelBuffers().Draw(canvas.Within(glass)) && frame.Draw(canvas);
}

}  // namespace NUV_image
