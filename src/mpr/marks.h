// The lines and crosses that show where planes lie. They are added to the shapes of a layer.
#pragma once

#include <cstdint>

#include "include/components/shapes.h"

namespace NUV_image {

// A point of a window. It is held to the 16 bits in which points travel to the host.
class TgbPointControl {
 public:
  TgbPointControl(platform::Point position = {});

  platform::Point GetPosition() const { return position_; }

 private:
  platform::Point position_;
};

// The line in which a plane cuts a view. The user can take hold of it, and turn it about its centre.
class TgbLineControl {
 public:
  TgbLineControl() = default;
  TgbLineControl(TgbPointControl a, TgbPointControl b, TgbPointControl centre)
      : a_(a), b_(b), centre_(centre) {}

  platform::Point GetEndA() const { return a_.GetPosition(); }
  platform::Point GetEndB() const { return b_.GetPosition(); }
  platform::Point GetCenter() const { return centre_.GetPosition(); }

  // In pixels. Only one below half the line's length is taken.
  void SetTolerance(std::int32_t tolerance);
  bool HitTest(platform::Point point) const;

  void Draw(iSHAPES& shapes, const platform::Pen& pen) const;
  // A parallel on either side, at that distance. Nothing for a line without length.
  void DrawSlab(iSHAPES& shapes, const platform::Pen& pen, double distance) const;

 private:
  TgbPointControl a_, b_, centre_;
  std::int32_t tolerance_ = 3;
};

// A cross that leaves its middle open.
struct TgbTargetControl {
  void Draw(iSHAPES& shapes, const platform::Pen& pen) const;

  TgbPointControl centre;
  std::int32_t size = 40;
  std::int32_t opening = 8;
};

}  // namespace NUV_image
