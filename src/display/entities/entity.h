/*
 * Holds the state common to single entities and settles, before any drawing, whether and where to
 * draw. Paint goes to a shared canvas and DrawToBuffer to bare memory; both then hand over to a
 * private method that the derived class supplies. Hidden entities count as drawn on either path.
 */
#pragma once

#include <string>

#include "include/components/display_entity.h"

namespace NUV_image {

// What a note, a shape and a pixel buffer share.
template <typename iX>
class TgbDisplayEntity : public iX {
 public:
  const std::string& GetLastErrorText() const final { return error_text_; }
  platform::Color GetBackgroundColor() const final { return background_; }
  void SetBackgroundColor(platform::Color color) final { background_ = color; }
  bool IsTransparent() const final { return transparent_; }
  void SetTransparent(bool transparent) final { transparent_ = transparent; }
  bool IsVisible() const final { return visible_; }
  void SetVisible(bool visible) final { visible_ = visible; }

  const platform::Rect& GetRect() const final { return rect_; }
  void SetRect(const platform::Rect& rect) final {
    rect_ = rect;
    // Called after the rectangle is stored, since derived classes can read it only through
    // GetRect.
    UpdatePlacement();
  }

  bool Paint(const platform::Canvas& canvas, const std::optional<platform::Rect>& clip,
             platform::RasterOp op) final {
    // A given clip takes the place of the entity's rectangle and is not intersected with it, so
    // PaintWithin may be asked for an area that reaches beyond GetRect.
    return !visible_ || PaintWithin(canvas, clip.value_or(rect_), op);
  }
  bool DrawToBuffer(platform::MutableBytes pixels, platform::RasterOp op) final {
    // Cleared first, so that the text speaks only of the latest call. Paint does not touch it.
    error_text_.clear();
    if (!visible_) return true;
    // The buffer carries no size of its own, so it must have room for the entity's full size
    // before a canvas is laid over it.
    if (pixels.size() >= platform::Canvas::ByteCount(this->GetSize())) {
      return PaintAlone(platform::Canvas(pixels, this->GetSize()), op);
    }
    error_text_ = "Access violation";
    return false;
  }

 protected:
  std::optional<platform::Color> OpaqueBackground() const {
    // No value means that no background is to be painted.
    return transparent_ ? std::nullopt : std::optional(background_);
  }

 private:
  virtual void UpdatePlacement() {}
  virtual bool PaintWithin(const platform::Canvas& canvas, const platform::Rect& clip,
                           platform::RasterOp op) = 0;
  // On a canvas of the entity's own size.
  virtual bool PaintAlone(const platform::Canvas& canvas, platform::RasterOp op) = 0;

  platform::Rect rect_;
  std::string error_text_;
  platform::Color background_ = platform::kBlack;
  bool transparent_ = false;
  bool visible_ = true;
};

}  // namespace NUV_image
