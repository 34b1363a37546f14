// The Displayed Area module of a presentation state: which part of an image is shown, and how large.
#pragma once

#include "module/module.h"
#include "module/presentation/item_error.h"
#include "platform/geometry.h"

namespace ndl {

enum class PresentationSizeMode : std::uint8_t { kScaleToFit = 0, kTrueSize = 1, kMagnify = 2, kNone = 255 };

}  // namespace ndl

namespace ndl_impl {

// Corners are a column and a row, counted from 1, and both belong to the area.
class TanDisplayedArea : public ModuleItem<TanDisplayedArea> {
 public:
  using Mode = ndl::PresentationSizeMode;
  using Point = platform::Point;

  TanDisplayedArea() = default;
  // These throw `std::runtime_error` for what the two setters refuse.
  TanDisplayedArea(Point top_left, Point bottom_right, double column_spacing, double row_spacing,
                   double magnification, Mode mode);
  TanDisplayedArea(Point top_left, Point bottom_right, double aspect_ratio, double magnification, Mode mode);

  bool IsEmpty() const { return values_.mode == Mode::kNone; }
  std::string_view GetLastError() const { return error_.text(); }
  Mode GetPresentationSizeMode() const { return values_.mode; }
  Point GetTopLeftHandCorner() const { return values_.top_left; }
  Point GetBottomRightHandCorner() const { return values_.bottom_right; }
  // In mm; both are 0 when only their ratio is known.
  double GetColumnSpacing() const { return values_.column_spacing; }
  double GetRowSpacing() const { return values_.row_spacing; }
  double GetAspectRatio() const { return values_.aspect_ratio; }  // a pixel's height by its width
  double GetMagnification() const { return values_.magnification; }
  ndl::ReferencedImageList& ReferencedImages() { return referenced_images_; }
  const ndl::ReferencedImageList& ReferencedImages() const { return referenced_images_; }

  void SetTopLeftHandCorner(Point corner) { values_.top_left = corner; }
  void SetBottomRightHandCorner(Point corner) { values_.bottom_right = corner; }
  void SetMagnification(double magnification) { values_.magnification = magnification; }

  // A spacing of 0 is refused, and so is a true size without spacing: the item then keeps only its
  // references.
  bool SetWithSpacing(Mode mode, Point top_left, Point bottom_right, double column_spacing,
                      double row_spacing, double magnification);
  bool SetWithAspectRatio(Mode mode, Point top_left, Point bottom_right, double aspect_ratio,
                          double magnification);

 private:
  struct Values {
    Mode mode = Mode::kNone;
    Point top_left;
    Point bottom_right;
    double column_spacing = 0;
    double row_spacing = 0;
    double aspect_ratio = 0;
    double magnification = 0;
  };

  Values values_;
  ndl::ReferencedImageList referenced_images_;
  ItemError error_;
};

}  // namespace ndl_impl

namespace ndl {

using iDISPLAYED_AREA = ndl_impl::TanDisplayedArea;

struct TanDisplayedAreaFactory : ndl_impl::ItemFactory<iDISPLAYED_AREA> {
  static auto CreateWithSpacing(platform::Point top_left, platform::Point bottom_right, double column_spacing,
                                double row_spacing, double magnification, PresentationSizeMode mode) {
    return Create(top_left, bottom_right, column_spacing, row_spacing, magnification, mode);
  }
  static auto CreateWithAspectRatio(platform::Point top_left, platform::Point bottom_right,
                                    double aspect_ratio, double magnification, PresentationSizeMode mode) {
    return Create(top_left, bottom_right, aspect_ratio, magnification, mode);
  }
};

}  // namespace ndl

namespace ndl_impl {

void ReadDisplayedAreaSelectionSequenceItem(const AttributeReader& data, Items<TanDisplayedArea>& items);
// An aspect ratio keeps three decimals.
bool WriteDisplayedAreaSelectionSequenceItem(AttributeWriter& target, const TanDisplayedArea& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kDisplayedArea>
    : TanDICOMObjectModuleSetFromSQ<tags::kDisplayedAreaSelectionSequence,
                                    ReadDisplayedAreaSelectionSequenceItem,
                                    WriteDisplayedAreaSelectionSequenceItem> {
  using Factory = ndl::TanDisplayedAreaFactory;
  static constexpr char kTagText[] = "DICOM-DISPLAYED-AREA-MODULE";
};

}  // namespace ndl_impl
