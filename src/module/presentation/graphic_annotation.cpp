/*
 * Turns items of the Graphic Annotation sequence into annotations and back. Reading gathers the
 * objects first and lets the image references decide whether the annotation is kept. Writing goes
 * on to the layer only when some object was written.
 */
#include "module/presentation/graphic_annotation.h"

namespace ndl_impl {
namespace {

constexpr TanTag kGraphicLayer = 0x0070'0002;

}  // namespace

void ReadGraphicAnnotationItem(const AttributeReader& data, Items<TanDICOMGraphicAnnotation>& items) {
  TanDICOMGraphicAnnotation item;
  item.SetLayer(data.Text(kGraphicLayer));
  for (const AttributeReader& text : data.Items(tags::kTextObjectSequence)) {
    ReadTextObjectItem(text, item.GetTextObjects());
  }
  for (const AttributeReader& graphic : data.Items(tags::kGraphicObjectSequence)) {
    ReadGraphicObjectItem(graphic, item.GetGraphicObjects());
  }
  if (ReadReferencedImageSequence(data, item.ReferencedImages())) AppendUnlessEmpty(items, std::move(item));
}

bool WriteGraphicAnnotationItem(AttributeWriter& target, const TanDICOMGraphicAnnotation& item) {
  // The check for written objects must come before the layer is put, since the layer alone would
  // make the target look filled.
  return WriteTextObjectSequence(target, item.GetTextObjects()) &&
         WriteGraphicObjectSequence(target, item.GetGraphicObjects()) && !target.Written().IsEmpty() &&
         target.Put(kGraphicLayer, item.GetLayer()) &&
         WriteReferencedImageSequence(target, item.ReferencedImages());
}

}  // namespace ndl_impl
