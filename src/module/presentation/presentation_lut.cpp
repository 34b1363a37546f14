/*
 * Converts between the shape's text in a data set and an item's formula through one list of names,
 * and refuses to copy an item that holds nothing.
 */
#include "module/presentation/presentation_lut.h"

#include "module/terms.h"

namespace ndl_impl {
namespace {

using Shape = ndl::PresentationLUTShape;

constexpr Term<Shape> kShapes[] = {{Shape::kIdentity, "IDENTITY"}, {Shape::kInverse, "INVERSE"}};

}  // namespace

TanPresentationLUTObject::TanPresentationLUTObject(const TanPresentationLUTObject& other) : LUTItem(other) {
  if (GetKind() == ndl::LUTKind::kNone) throw std::runtime_error("PRESENTATION-initialization-error");
}

TanPresentationLUTObject& TanPresentationLUTObject::operator=(const TanPresentationLUTObject& other) {
  // The copy is built first, so an `other` that holds nothing throws before the left side changes.
  // Self-assignment skips that check.
  if (&other != this) *this = TanPresentationLUTObject(other);
  return *this;
}

Shape TanPresentationLUTObject::GetShape() const {
  if (GetFormula()) return GetFormula()->shape;
  return GetTable() ? Shape::kIdentity : Shape::kNone;
}

void ReadPresentationLUTShape(const AttributeReader& data, Items<TanPresentationLUTObject>& items) {
  // Missing or unknown text becomes `kNone`, which makes the formula empty, so no item is added.
  const Shape shape = CodeOf(kShapes, data.Text(tags::kPresentationLUTShape)).value_or(Shape::kNone);
  AppendUnlessEmpty(items, TanPresentationLUTObject(ShapeFormula(shape)));
}

bool WritePresentationLUTShape(AttributeWriter& target, const TanPresentationLUTObject& item) {
  if (item.GetTable()) return true;
  const std::string_view shape = TextOf(kShapes, item.GetShape());
  // A shape outside the list, such as 7, has no text, and the write fails before anything is put.
  return !shape.empty() && target.Put(tags::kPresentationLUTShape, shape);
}

}  // namespace ndl_impl
