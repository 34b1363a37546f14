#pragma once

#include <vector>

#include "components/visual_object/sketch.h"
#include "include/components/notes.h"
#include "include/components/shapes.h"

namespace visual_object {

// The note and the shapes that one measurement has in a layer. Lines have a shadow and the text stands on
// black, so that they can be read on bone as well as on air.
class Picture {
 public:
  Picture() = default;
  Picture(const Picture&) = delete;
  ~Picture() { Erase(); }

  // Erases, and goes on in other lists. Without both there is no picture.
  void MoveTo(NUV_image::iNOTES* notes, NUV_image::iSHAPES* shapes);
  bool IsAttached() const { return notes_ && shapes_; }
  // Empty while it isn't attached.
  platform::Rect cell() const { return IsAttached() ? notes_->GetRect() : platform::Rect{}; }
  // Where the text stands; empty without one.
  const platform::Rect& label() const { return label_; }

  void Erase();
  // These add to an attached picture.
  void AddSketch(const Sketch& sketch, platform::Color color);
  // At the spot where the cell's edges and other notes are least in its way. It is pushed into the cell,
  // unless `bounds` lie outside.
  void AddLabel(std::u16string_view text, const platform::Font& font, platform::Color color,
                std::span<const Sketch::Spot> spots, const RealRect& bounds);
  void AddHandle(RealPoint at, platform::Color color);
  void AddFrame(const platform::Rect& rect, platform::Color color);

 private:
  void AddShape(const platform::Pen& pen, NUV_image::Figure figure, platform::Background background = {});
  void AddStroke(const Sketch::Stroke& stroke, platform::Color color, platform::Point shift);

  NUV_image::Watched<NUV_image::iNOTES> notes_;
  NUV_image::Watched<NUV_image::iSHAPES> shapes_;
  NUV_image::Watched<NUV_image::iNOTE> own_note_;
  std::vector<NUV_image::Watched<NUV_image::iSHAPE>> own_shapes_;
  platform::Rect label_;
};

}  // namespace visual_object
