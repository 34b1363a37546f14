#pragma once

#include "export/print/print_record.h"
#include "include/components/visual_object.h"

namespace NUV_image {

// The pixels of a page of the shape of `page`. A cell that shows an image of that size at `zoom` gets about
// as many as the image has, within what a printer can use. Both sides are even.
platform::Size FitPageSize(platform::Size image, double zoom, platform::Size page);

// An area of the screen, as large as it fits and in the middle of a page.
class Page {
 public:
  // `layout` is that of the page, which starts black.
  Page(const platform::Rect& area, const FrameLayout& layout);

  // Pixels of the page for each of the screen.
  double scale() const { return scale_; }
  ExportMapping mapping() const;

  // Puts that part of what was rendered for a cell of the screen in its place.
  void Paste(const platform::Rect& cell, const Picture& rendered, const platform::Rect& part);
  // Becomes a frame of the record, which then shows all of it with all its values.
  void MoveInto(PrintRecord& record) &&;

 private:
  const platform::Rect area_;
  Picture picture_;
  const double scale_;
  const platform::Point margins_;
};

}  // namespace NUV_image
