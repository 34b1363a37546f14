/*
 * Holds one ViewSettings and opens it both as a whole and through a getter and setter for each
 * value. Both ways reach the same object, so a change made through view() shows in the getters at
 * once. The setters only store: none of them adjusts another setting to match.
 */
#pragma once

#include <cstdint>

#include "display/instance/view_settings.h"

namespace NUV_image {

// An instance's `ViewSettings`, whole and value by value. That struct says what each value does. Nothing is
// checked here: whoever reads a value guards against nonsense.
class ViewAccessors {
 public:
  // The reference points into this object, so it must not outlive it.
  ViewSettings& view() { return view_; }
  const ViewSettings& view() const { return view_; }

  double GetZoom() const { return view_.zoom; }
  void SetZoom(double zoom) { view_.zoom = zoom; }
  double GetWindowWidth() const { return view_.window.width; }
  // Leaves auto_window as it is; a caller who wants the manual width to count has to see to that
  // flag too.
  void SetWindowWidth(double width) { view_.window.width = width; }
  double GetWindowCenter() const { return view_.window.centre; }
  void SetWindowCenter(double centre) { view_.window.centre = centre; }
  bool IsAutoWindow() const { return view_.auto_window; }
  void SetAutoWindow(bool automatic) { view_.auto_window = automatic; }
  bool GetViewOption10() const { return view_.inverted; }
  void SetViewOption10(bool inverted) { view_.inverted = inverted; }

  // Pan is split into two numbers, 11 across and 12 down, and setting one keeps the other.
  double GetViewValue11() const { return view_.pan.x; }
  void SetViewValue11(double pan_x) { view_.pan.x = pan_x; }
  double GetViewValue12() const { return view_.pan.y; }
  void SetViewValue12(double pan_y) { view_.pan.y = pan_y; }
  // Option 13 is the vertical flip and 14 the horizontal one.
  bool GetViewOption13() const { return view_.orientation.flip_vertical; }
  void SetViewOption13(bool flip_vertical) { view_.orientation.flip_vertical = flip_vertical; }
  bool GetViewOption14() const { return view_.orientation.flip_horizontal; }
  void SetViewOption14(bool flip_horizontal) { view_.orientation.flip_horizontal = flip_horizontal; }
  double GetViewValue15() const { return view_.orientation.rotation; }
  void SetViewValue15(double rotation) { view_.orientation.rotation = rotation; }
  double GetViewValue16() const { return view_.aspect; }
  void SetViewValue16(double aspect) { view_.aspect = aspect; }
  bool GetViewOption18() const { return view_.fits_cell; }
  void SetViewOption18(bool fits_cell) { view_.fits_cell = fits_cell; }

  // The displayed area.
  std::int32_t GetViewInteger19() const { return area().left; }
  // Moves the area and keeps its size, so the right edge moves too: an area from 10 to 110 set to
  // 30 ends at 130.
  void SetViewInteger19(std::int32_t left) { SetArea({left, area().top}, area().size()); }
  std::int32_t GetViewInteger20() const { return area().top; }
  void SetViewInteger20(std::int32_t top) { SetArea({area().left, top}, area().size()); }
  std::int32_t GetViewInteger21() const { return area().width(); }
  // Here the corner stays and the right edge moves.
  void SetViewInteger21(std::int32_t width) { SetArea({area().left, area().top}, {width, area().height()}); }
  std::int32_t GetViewInteger22() const { return area().height(); }
  void SetViewInteger22(std::int32_t height) { SetArea({area().left, area().top}, {area().width(), height}); }

  std::int32_t GetViewInteger23() const { return view_.subtraction.threshold; }
  void SetViewInteger23(std::int32_t threshold) { view_.subtraction.threshold = threshold; }
  double GetViewValue24() const { return view_.subtraction.blend; }
  void SetViewValue24(double blend) { view_.subtraction.blend = blend; }
  bool GetViewOption25() const { return view_.subtraction.forced; }
  void SetViewOption25(bool forced) { view_.subtraction.forced = forced; }

 private:
  const platform::Rect& area() const { return view_.displayed_area; }
  // All four setters rebuild the rectangle from corner and size, which is why each passes on the
  // three numbers it doesn't change.
  void SetArea(platform::Point corner, platform::Size size) {
    view_.displayed_area = platform::Rect::At(corner, size);
  }

  ViewSettings view_;
};

}  // namespace NUV_image
