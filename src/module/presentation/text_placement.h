// The two ways in which a text of an annotation is placed. Each is empty without units.
#pragma once

#include "module/item.h"
#include "module/presentation/annotation_parts.h"

namespace ndl {

// A box can hold kUnset by default or through SetJustification, but its constructor and SetFrom
// turn such a box down.
enum class Justification : std::uint8_t { kUnset, kLeft, kRight, kCenter };

}  // namespace ndl

namespace ndl_impl {

// What the text is about. When it is visible, a line leads there.
class TanAnchorPoint : public ModuleItem<TanAnchorPoint> {
 public:
  TanAnchorPoint() = default;
  // Keeps nothing without units.
  TanAnchorPoint(ndl::AnnotationUnits units, bool visible, double x, double y)
      : units_(units), visible_(visible), x_(x), y_(y) {
    // The members are already set here, so IsEmpty judges the units just given. Clearing keeps a
    // point without units from carrying coordinates along.
    if (IsEmpty()) Clear();
  }

  bool IsEmpty() const { return units_ == ndl::AnnotationUnits::kUnset; }
  ndl::AnnotationUnits GetUnits() const { return units_; }
  bool GetVisibility() const { return visible_; }
  double GetX() const { return x_; }
  double GetY() const { return y_; }

  // The single setters check nothing. Setting kUnset here makes the anchor empty while its
  // coordinates stay, and setting units again brings them back into use.
  void SetUnits(ndl::AnnotationUnits units) { units_ = units; }
  void SetVisibility(bool visible) { visible_ = visible; }
  void SetX(double x) { x_ = x; }
  void SetY(double y) { y_ = y; }
  // Hands over all four values at once, where the single setters pass through mixtures of old and
  // new ones.
  bool Set(ndl::AnnotationUnits units, bool visible, double x, double y) {
    return Update(units, visible, x, y);
  }

 private:
  ndl::AnnotationUnits units_ = ndl::AnnotationUnits::kUnset;
  bool visible_ = false;
  double x_ = 0;
  double y_ = 0;
};

// Where the text stands.
class TanBoundingBox : public ModuleItem<TanBoundingBox> {
 public:
  TanBoundingBox() = default;
  // Keeps nothing without units or without a justification.
  TanBoundingBox(ndl::AnnotationUnits units, ndl::Justification justification, double left, double top,
                 double right, double bottom)
      : units_(units), justification_(justification), left_(left), top_(top), right_(right), bottom_(bottom) {
    // IsEmpty looks at the units alone, so the justification needs its own test.
    if (IsEmpty() || justification == ndl::Justification::kUnset) Clear();
  }

  // A box with units but no justification isn't empty. Code that needs a box able to place a text
  // must test the justification as well, as WriteTextObject does.
  bool IsEmpty() const { return units_ == ndl::AnnotationUnits::kUnset; }
  ndl::AnnotationUnits GetUnits() const { return units_; }
  ndl::Justification GetJustification() const { return justification_; }
  // Nothing puts the corners in order: left may be greater than right, and top greater than
  // bottom.
  double GetTopLeftX() const { return left_; }
  double GetTopLeftY() const { return top_; }
  double GetBottomRightX() const { return right_; }
  double GetBottomRightY() const { return bottom_; }

  void SetUnits(ndl::AnnotationUnits units) { units_ = units; }
  void SetJustification(ndl::Justification justification) { justification_ = justification; }
  void SetTopLeftX(double x) { left_ = x; }
  void SetTopLeftY(double y) { top_ = y; }
  void SetBottomRightX(double x) { right_ = x; }
  void SetBottomRightY(double y) { bottom_ = y; }
  bool Set(ndl::AnnotationUnits units, ndl::Justification justification, double left, double top,
           double right, double bottom) {
    return Update(units, justification, left, top, right, bottom);
  }
  // Hides the SetFrom of the base to refuse a box without a justification, which IsEmpty would let
  // through. After SetUnits alone, for instance, a box isn't empty, yet taking it gives false and
  // changes nothing here. TanTextualObject relies on this when it decides whether to keep a text.
  bool SetFrom(const TanBoundingBox& other) {
    return other.justification_ != ndl::Justification::kUnset && ModuleItem::SetFrom(other);
  }

 private:
  ndl::AnnotationUnits units_ = ndl::AnnotationUnits::kUnset;
  ndl::Justification justification_ = ndl::Justification::kUnset;
  double left_ = 0;
  double top_ = 0;
  double right_ = 0;
  double bottom_ = 0;
};

}  // namespace ndl_impl

namespace ndl {

using iANCHOR_POINT = ndl_impl::TanAnchorPoint;
using iBOUNDING_BOX = ndl_impl::TanBoundingBox;

}  // namespace ndl
