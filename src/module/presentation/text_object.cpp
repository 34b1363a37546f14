/*
 * Reads and writes the texts of an annotation together with their placement, an anchor point, a
 * bounding box or both. Reading builds each placement on its own, and an incomplete one comes back
 * empty, so a text survives as long as one of the two is complete. Writing applies the same rule
 * through the texts of the units and the justification. An object that can't be placed is passed
 * over without failing the sequence.
 */
#include "module/presentation/text_object.h"

namespace ndl_impl {
namespace {

using ndl::Justification;

constexpr TanTag kBoxUnits = 0x0070'0003;
constexpr TanTag kAnchorUnits = 0x0070'0004;
constexpr TanTag kUnformattedText = 0x0070'0006;
constexpr TanTag kBoxTopLeft = 0x0070'0010;
constexpr TanTag kBoxBottomRight = 0x0070'0011;
constexpr TanTag kBoxJustification = 0x0070'0012;
constexpr TanTag kAnchorPoint = 0x0070'0014;
constexpr TanTag kAnchorVisibility = 0x0070'0015;

constexpr Term<Justification> kJustifications[] = {
    {Justification::kLeft, "LEFT"}, {Justification::kRight, "RIGHT"}, {Justification::kCenter, "CENTER"}};

TanAnchorPoint ReadAnchor(const AttributeReader& data) {
  const auto point = data.Numbers<double>(kAnchorPoint);
  // Needs two numbers and a visibility; any further numbers are ignored.
  if (point.size() < 2 || !data.Has(kAnchorVisibility)) return {};
  return {ReadAnnotationUnits(data.Text(kAnchorUnits)), IsYes(data.Text(kAnchorVisibility)), point[0],
          point[1]};
}

TanBoundingBox ReadBox(const AttributeReader& data) {
  const auto from = data.Numbers<double>(kBoxTopLeft), to = data.Numbers<double>(kBoxBottomRight);
  const auto justification = CodeOf(kJustifications, data.Text(kBoxJustification));
  // A justification that isn't in kJustifications costs the whole box, even when both corners are
  // there.
  if (from.size() < 2 || to.size() < 2 || !justification) return {};
  return {ReadAnnotationUnits(data.Text(kBoxUnits)), *justification, from[0], from[1], to[0], to[1]};
}

bool WriteAnchor(AttributeWriter& target, const TanAnchorPoint& anchor) {
  return target.Put(kAnchorUnits, AnnotationUnitsText(anchor.GetUnits())) &&
         target.Put(kAnchorPoint, anchor.GetX(), anchor.GetY()) &&
         target.Put(kAnchorVisibility, YesOrNo(anchor.GetVisibility()));
}

bool WriteBox(AttributeWriter& target, const TanBoundingBox& box) {
  // The chain stops at the first failure. A box written beside an anchor may have no
  // justification, so that attribute is deleted then instead of put.
  return target.Put(kBoxUnits, AnnotationUnitsText(box.GetUnits())) &&
         target.Put(kBoxTopLeft, box.GetTopLeftX(), box.GetTopLeftY()) &&
         target.Put(kBoxBottomRight, box.GetBottomRightX(), box.GetBottomRightY()) &&
         target.PutOrDelete(kBoxJustification, TextOf(kJustifications, box.GetJustification()));
}

bool WriteTextObject(AttributeWriter& target, const TanTextualObject& object) {
  const TanAnchorPoint& anchor = object.GetAnchorPoint();
  const TanBoundingBox& box = object.GetBoundingBox();
  const bool has_anchor = !AnnotationUnitsText(anchor.GetUnits()).empty();
  const bool has_box = !AnnotationUnitsText(box.GetUnits()).empty();
  // A box without a justification can't place a text alone, but is still written beside an anchor
  // that has units.
  const bool is_placed = has_anchor || (has_box && !TextOf(kJustifications, box.GetJustification()).empty());
  // True means passed over, so the other objects of the sequence are still written.
  if (object.IsEmpty() || !is_placed) return true;
  return target.PutWideText(kUnformattedText, object.GetText()) && (!has_box || WriteBox(target, box)) &&
         (!has_anchor || WriteAnchor(target, anchor));
}

}  // namespace

TanTextualObject::TanTextualObject(std::u16string_view text, const TanAnchorPoint& anchor,
                                   const TanBoundingBox& box) {
  // Either placement is enough to keep the text. When both are refused, the text stays empty and
  // so does the object.
  if (anchor_.SetFrom(anchor)) text_ = text;
  if (box_.SetFrom(box)) text_ = text;
}

bool TanTextualObject::SetWithAnchor(std::u16string_view text, const TanAnchorPoint& anchor) {
  // The placement is tried before the text changes and the box is cleared, so a refusal leaves the
  // object as it was.
  if (!anchor_.SetFrom(anchor)) return false;
  text_ = text;
  box_.Clear();
  return true;
}

bool TanTextualObject::SetWithBox(std::u16string_view text, const TanBoundingBox& box) {
  if (!box_.SetFrom(box)) return false;
  text_ = text;
  anchor_.Clear();
  return true;
}

bool TanTextualObject::SetWithAnchorAndBox(std::u16string_view text, const TanAnchorPoint& anchor,
                                           const TanBoundingBox& box) {
  // The anchor is only looked at here, because box_.SetFrom may still refuse. Storing the anchor
  // first would leave a half-changed object.
  if (anchor.IsEmpty() || !box_.SetFrom(box)) return false;
  text_ = text;
  anchor_ = anchor;
  return true;
}

void ReadTextObjectItem(const AttributeReader& data, TanTextualObjectSet& objects) {
  const std::u16string text = data.WideText(kUnformattedText);
  // Cuts the text at its first null character: "AB", a null and "C" give "AB". Without one, find
  // gives npos and substr keeps everything.
  TanTextualObject object(text.substr(0, text.find(u'\0')), ReadAnchor(data), ReadBox(data));
  if (!object.IsEmpty()) objects.Append(std::move(object));
}

bool WriteTextObjectSequence(AttributeWriter& target, const TanTextualObjectSet& objects) {
  return target.PutItems(tags::kTextObjectSequence, objects, WriteTextObject);
}

}  // namespace ndl_impl
