// The Spatial Transformation module of a presentation state: how its images are turned and flipped.
#pragma once

#include "module/module.h"
#include "module/presentation/item_error.h"

namespace ndl_impl {

class TanSpatialTransformation : public ModuleItem<TanSpatialTransformation> {
 public:
  static constexpr std::int16_t kUnset = -1;

  TanSpatialTransformation() = default;
  // Throws `std::runtime_error` for `kUnset`.
  TanSpatialTransformation(std::int16_t rotation, bool horizontal_flip);

  bool IsEmpty() const { return rotation_ == kUnset; }
  std::string_view GetLastError() const { return error_.text(); }
  std::int16_t GetRotation() const { return rotation_; }  // in degrees, clockwise, before the flip
  bool GetHorizontalFlip() const { return horizontal_flip_; }

  // These take any angle.
  void SetRotation(std::int16_t rotation) { rotation_ = rotation; }
  void SetHorizontalFlip(bool horizontal_flip) { horizontal_flip_ = horizontal_flip; }
  bool Set(std::int16_t rotation, bool horizontal_flip);

  // An empty `other` clears the item, and is an error.
  bool SetFrom(const TanSpatialTransformation& other);
  TanSpatialTransformation& Assign(const TanSpatialTransformation& other);

 private:
  std::int16_t rotation_ = kUnset;
  bool horizontal_flip_ = false;
  ItemError error_;
};

// An item needs both attributes, and a rotation by whole quarters.
void ReadSpatialTransformationItems(const AttributeReader& data, Items<TanSpatialTransformation>& items);
bool WriteSpatialTransformationItems(AttributeWriter& target, const TanSpatialTransformation& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kSpatialTransformation>
    : TanDICOMObjectModuleSetFromIOD<tags::kImageHorizontalFlip, ReadSpatialTransformationItems,
                                     WriteSpatialTransformationItems> {
  using Factory = ItemFactory<TanSpatialTransformation>;
  static constexpr char kTagText[] = "DICOM-SPATIAL-TRANSFORMATION-MODULE";
};

}  // namespace ndl_impl

namespace ndl {

using iSPATIAL_TRANSFORMATION = ndl_impl::TanSpatialTransformation;
using TanSpatialTransformationFactory = ndl_impl::ItemFactory<iSPATIAL_TRANSFORMATION>;

}  // namespace ndl
