#pragma once

#include "display/cells/cell.h"
#include "display/cells/picture_map.h"
#include "display/instance/image_module.h"
#include "display/instance/view_settings.h"

namespace NUV_image {

// Where an image lies in a cell. The picture and all that is drawn over it go by this, and so stay together.
// However far the view is zoomed out, the image stays 16 pixels large.
class Placement {
 public:
  Placement(platform::Size image, const ViewSettings& view, const TgbImageMatrixCell& cell,
            bool layers_follow_image);
  // For an image of that module.
  Placement(const TgbImageInstanceModule& module, const ViewSettings& view, const TgbImageMatrixCell& cell)
      : Placement(module.layout().size, view, cell, module.GetLayersFollowImage()) {}

  platform::Size image_size() const { return image_; }
  const ViewOrientation& orientation() const { return orientation_; }
  // Pixels of the cell for each column, and for each row.
  TgbRealValuePoint factors() const { return factors_; }
  bool IsSmaller() const { return std::min(factors_.x, factors_.y) < 1; }

  // From image pixels, (0, 0) being the top left corner of the first, to the coordinates of the cell's
  // rectangle.
  TgbRealValuePoint ImageToCell(TgbRealValuePoint point) const;
  PictureMap map() const;

  // What is rendered, in those coordinates: the whole image, but cut to the cell in each direction in which
  // it is the larger one. Never empty.
  const platform::Rect& rendered() const { return rendered_; }
  // The rectangle with which the component's zoom makes just that part, before it is turned and flipped.
  platform::Rect ZoomRect() const;
  // The offsets at which a pixel buffer of that part is drawn in its place.
  platform::Point BufferOffset() const;

 private:
  platform::Size image_;
  ViewOrientation orientation_;
  platform::Rect cell_;
  TgbRealValuePoint factors_;
  platform::Size zoomed_;     // before it is turned
  TgbRealValuePoint centre_;  // of the image
  platform::Rect rendered_;
};

}  // namespace NUV_image
