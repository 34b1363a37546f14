// The Image Plane module: where an image lies in the patient, in millimetres.
#pragma once

#include <optional>

#include "module/module.h"

namespace ndl_impl {

// A place or a direction. The origin is a point like any other: only one that was never set is empty.
class Tan3DPoint : public ModuleItem<Tan3DPoint> {
 public:
  Tan3DPoint() = default;
  Tan3DPoint(double x, double y, double z) : absent_(false), x_(x), y_(y), z_(z) {}

  bool IsEmpty() const { return absent_; }
  double GetX() const { return x_; }
  double GetY() const { return y_; }
  double GetZ() const { return z_; }

  bool Set(double x, double y, double z) { return Update(x, y, z); }
  bool SetFrom(const Tan3DPoint& other) { return AssignAndReport(other); }

  friend bool operator==(const Tan3DPoint&, const Tan3DPoint&) = default;

 private:
  bool absent_ = true;
  double x_ = 0;
  double y_ = 0;
  double z_ = 0;
};

// Two measures, of which neither may be 0.
template <typename Item>
class MeasurePair : public ModuleItem<Item> {
 public:
  MeasurePair() = default;
  MeasurePair(double first, double second) : first_(first), second_(second) {}

  bool IsEmpty() const { return first_ == 0 || second_ == 0; }
  bool Set(double first, double second) { return this->Update(first, second); }

  friend bool operator==(const MeasurePair&, const MeasurePair&) = default;

 protected:
  double first_ = 0;
  double second_ = 0;
};

struct TanPixelSpacing : MeasurePair<TanPixelSpacing> {
  using MeasurePair::MeasurePair;
  double GetRowSpacing() const { return first_; }  // from one row to the next
  double GetColumnSpacing() const { return second_; }
};

struct TanSlice : MeasurePair<TanSlice> {
  using MeasurePair::MeasurePair;
  double GetSliceThickness() const { return first_; }
  double GetSliceLocation() const { return second_; }
};

// The directions in which a row and a column run.
class TanImageOrientation : public ModuleItem<TanImageOrientation> {
 public:
  TanImageOrientation() = default;
  TanImageOrientation(const Tan3DPoint& row, const Tan3DPoint& column) : row_(row), column_(column) {}

  bool IsEmpty() const { return row_.IsEmpty() || column_.IsEmpty(); }
  Tan3DPoint& RowDirection() { return row_; }
  Tan3DPoint& ColumnDirection() { return column_; }
  const Tan3DPoint& RowDirection() const { return row_; }
  const Tan3DPoint& ColumnDirection() const { return column_; }

  bool Set(const Tan3DPoint& row, const Tan3DPoint& column) { return Update(row, column); }
  bool SetFrom(const TanImageOrientation& other) { return AssignAndReport(other); }

  friend bool operator==(const TanImageOrientation&, const TanImageOrientation&) = default;

 private:
  Tan3DPoint row_;
  Tan3DPoint column_;
};

class TanImagePlane : public ModuleItem<TanImagePlane> {
 public:
  TanImagePlane() = default;
  TanImagePlane(const TanPixelSpacing& spacing, const TanImageOrientation& orientation,
                const Tan3DPoint& position, const TanSlice& slice)
      : spacing_(spacing), orientation_(orientation), position_(position), slice_(slice) {}

  bool IsEmpty() const { return spacing_.IsEmpty() || orientation_.IsEmpty() || position_.IsEmpty(); }
  TanPixelSpacing& PixelSpacing() { return spacing_; }
  TanImageOrientation& ImageOrientation() { return orientation_; }
  Tan3DPoint& ImagePosition() { return position_; }  // of the centre of the first pixel
  TanSlice& Slice() { return slice_; }
  const TanPixelSpacing& PixelSpacing() const { return spacing_; }
  const TanImageOrientation& ImageOrientation() const { return orientation_; }
  const Tan3DPoint& ImagePosition() const { return position_; }
  const TanSlice& Slice() const { return slice_; }

  // Both take the values even when they make it empty, and then answer false.
  bool Set(const TanPixelSpacing& spacing, const TanImageOrientation& orientation, const Tan3DPoint& position,
           const TanSlice& slice) {
    return SetFrom({spacing, orientation, position, slice});
  }
  bool SetFrom(const TanImagePlane& other) { return AssignAndReport(other); }

  friend bool operator==(const TanImagePlane&, const TanImagePlane&) = default;

 private:
  TanPixelSpacing spacing_;
  TanImageOrientation orientation_;
  Tan3DPoint position_;
  TanSlice slice_;
};

// Nothing unless the attribute has just the right number of values.
std::optional<TanPixelSpacing> ReadPixelSpacing(const AttributeReader& data);
std::optional<TanImageOrientation> ReadImageOrientation(const AttributeReader& data);
std::optional<Tan3DPoint> ReadImagePosition(const AttributeReader& data);

// One item; or, of a nuclear-medicine volume whose plane is only told for its detector, one for each frame.
void ReadImagePlaneItems(const AttributeReader& data, Items<TanImagePlane>& items);
bool WriteImagePlaneItems(AttributeWriter& target, const TanImagePlane& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kImagePlane>
    : TanDICOMObjectModuleSetFromIOD<tags::kPixelSpacing, ReadImagePlaneItems, WriteImagePlaneItems> {
  using Factory = ItemFactory<TanImagePlane>;
  static constexpr char kTagText[] = "DICOM-IMAGE-PLANE-MODULE";
};

}  // namespace ndl_impl

namespace ndl {

using i3D_POINT = ndl_impl::Tan3DPoint;
using iPIXEL_SPACING = ndl_impl::TanPixelSpacing;
using iSLICE = ndl_impl::TanSlice;
using iIMAGE_ORIENTATION = ndl_impl::TanImageOrientation;
using iIMAGE_PLANE = ndl_impl::TanImagePlane;
using TanImagePlaneFactory = ndl_impl::ItemFactory<iIMAGE_PLANE>;

}  // namespace ndl
