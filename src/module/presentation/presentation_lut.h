// The Presentation LUT module: how what the VOI LUT gives becomes presentation values.
#pragma once

#include "module/presentation/lut_item.h"

namespace ndl {

enum class PresentationLUTShape : std::uint8_t { kNone = 0, kIdentity = 1, kInverse = 255 };

}  // namespace ndl

namespace ndl_impl {

struct ShapeFormula : LUTFormula {
  explicit ShapeFormula(ndl::PresentationLUTShape its_shape) : shape(its_shape) {}

  ndl::LUTKind GetKind() const { return ndl::LUTKind::kShape; }
  bool IsEmpty() const { return shape == ndl::PresentationLUTShape::kNone; }
  // As a signed byte, the shape is its own factor.
  std::int32_t GetValue(std::int64_t input) const {
    return platform::Saturate(input * static_cast<std::int8_t>(shape));
  }

  friend bool operator==(const ShapeFormula&, const ShapeFormula&) = default;

  ndl::PresentationLUTShape shape;
};

// A shape or a table.
class TanPresentationLUTObject : public LUTItem<TanPresentationLUTObject, ShapeFormula> {
 public:
  using LUTItem::LUTItem;
  TanPresentationLUTObject() = default;
  TanPresentationLUTObject(TanPresentationLUTObject&&) = default;
  TanPresentationLUTObject& operator=(TanPresentationLUTObject&&) = default;
  // These, and so `Assign`, throw `std::runtime_error` when `other` holds nothing.
  TanPresentationLUTObject(const TanPresentationLUTObject& other);
  TanPresentationLUTObject& operator=(const TanPresentationLUTObject& other);

  ndl::PresentationLUTShape GetShape() const;  // that of a table is the identity
  bool SetShape(ndl::PresentationLUTShape shape) { return SetFormula(ShapeFormula(shape)); }
};

}  // namespace ndl_impl

namespace ndl {

using iDICOM_PRESENTATION_LUT = ndl_impl::TanPresentationLUTObject;

struct TanPresentationLUTFactory : ndl_impl::LUTItemFactory<iDICOM_PRESENTATION_LUT> {
  static auto CreateShape(PresentationLUTShape shape) { return Create(ndl_impl::ShapeFormula(shape)); }
};

}  // namespace ndl

namespace ndl_impl {

void ReadPresentationLUTShape(const AttributeReader& data, Items<TanPresentationLUTObject>& items);
// Passes over a table.
bool WritePresentationLUTShape(AttributeWriter& target, const TanPresentationLUTObject& item);

inline constexpr auto ReadPresentationLUTSequenceItems = ReadTableItem<TanPresentationLUTObject>;
inline constexpr auto WritePresentationLUTSequenceItems = WriteTableItem<TanPresentationLUTObject>;

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kPresentationLUT>
    : BothSources<
          TanDICOMObjectModuleSetFromIOD<tags::kPresentationLUTShape, ReadPresentationLUTShape,
                                         WritePresentationLUTShape>,
          TanDICOMObjectModuleSetFromSQ<tags::kPresentationLUTSequence, ReadPresentationLUTSequenceItems,
                                        WritePresentationLUTSequenceItems>> {
  using Factory = ndl::TanPresentationLUTFactory;
  static constexpr char kTagText[] = "DICOM-PRESENTATION-LUT-MODULE";
};

}  // namespace ndl_impl
