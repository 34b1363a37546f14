// The Graphic Annotation module: the figures and texts that are drawn on images.
#pragma once

#include <string>
#include <string_view>

#include "module/module.h"
#include "module/presentation/graphic_object.h"
#include "module/presentation/text_object.h"

namespace ndl_impl {

// The objects of one layer, and the images that show them: all, when it names none.
class TanDICOMGraphicAnnotation : public ModuleItem<TanDICOMGraphicAnnotation> {
 public:
  bool IsEmpty() const { return layer_.empty() || (graphics_.IsEmpty() && texts_.IsEmpty()); }
  const std::string& GetLayer() const { return layer_; }
  void SetLayer(std::string_view layer) { layer_ = layer; }

  TanGraphicObjectSet& GetGraphicObjects() { return graphics_; }
  TanTextualObjectSet& GetTextObjects() { return texts_; }
  ndl::ReferencedImageList& ReferencedImages() { return images_; }
  const TanGraphicObjectSet& GetGraphicObjects() const { return graphics_; }
  const TanTextualObjectSet& GetTextObjects() const { return texts_; }
  const ndl::ReferencedImageList& ReferencedImages() const { return images_; }
  const ndl::ReferencedImageList& GetReferencedImages() const { return images_; }

 private:
  std::string layer_;
  TanGraphicObjectSet graphics_;
  TanTextualObjectSet texts_;
  ndl::ReferencedImageList images_;
};

// An object that can't be read is left out. A reference that can't be read gives no item, which would
// otherwise be drawn on the wrong images.
void ReadGraphicAnnotationItem(const AttributeReader& data, Items<TanDICOMGraphicAnnotation>& items);
// False when none of its objects can be written.
bool WriteGraphicAnnotationItem(AttributeWriter& target, const TanDICOMGraphicAnnotation& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kGraphicAnnotation>
    : TanDICOMObjectModuleSetFromSQ<tags::kGraphicAnnotationSequence, ReadGraphicAnnotationItem,
                                    WriteGraphicAnnotationItem> {
  using Factory = ItemFactory<TanDICOMGraphicAnnotation>;
  static constexpr char kTagText[] = "DICOM-GRAPHIC-ANNOTATION-MODULE";
};

}  // namespace ndl_impl

namespace ndl {

using iGRAPHIC_ANNOTATION = ndl_impl::TanDICOMGraphicAnnotation;
using TanDICOMGraphicAnnotationFactory = ndl_impl::ItemFactory<iGRAPHIC_ANNOTATION>;

}  // namespace ndl
