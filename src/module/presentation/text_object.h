// The texts of an annotation.
#pragma once

#include <string>
#include <string_view>

#include "module/attribute_writer.h"
#include "module/presentation/text_placement.h"

namespace ndl_impl {

// A text with an anchor point, a bounding box, or both.
class TanTextualObject : public ModuleItem<TanTextualObject> {
 public:
  TanTextualObject() = default;
  // Keeps no text when it has neither.
  TanTextualObject(std::u16string_view text, const TanAnchorPoint& anchor, const TanBoundingBox& box);

  bool IsEmpty() const { return text_.empty() || (anchor_.IsEmpty() && box_.IsEmpty()); }
  const std::u16string& GetText() const { return text_; }
  TanAnchorPoint& GetAnchorPoint() { return anchor_; }
  TanBoundingBox& GetBoundingBox() { return box_; }
  const TanAnchorPoint& GetAnchorPoint() const { return anchor_; }
  const TanBoundingBox& GetBoundingBox() const { return box_; }

  void SetText(std::u16string_view text) { text_ = text; }
  // These replace everything, and take an empty text. False and unchanged when a placement is empty.
  bool SetWithAnchor(std::u16string_view text, const TanAnchorPoint& anchor);
  bool SetWithBox(std::u16string_view text, const TanBoundingBox& box);
  bool SetWithAnchorAndBox(std::u16string_view text, const TanAnchorPoint& anchor, const TanBoundingBox& box);
  bool SetFrom(const TanTextualObject& other) { return Update(other.text_, other.anchor_, other.box_); }

 private:
  std::u16string text_;
  TanAnchorPoint anchor_;
  TanBoundingBox box_;
};

class TanTextualObjectSet : public AnnotationList<TanTextualObject> {
 public:
  TanTextualObject& InsertWithAnchor(std::u16string_view text, const TanAnchorPoint& anchor,
                                     std::int32_t position) {
    return Insert({text, anchor, {}}, position);
  }
  TanTextualObject& InsertWithBox(std::u16string_view text, const TanBoundingBox& box,
                                  std::int32_t position) {
    return Insert({text, {}, box}, position);
  }
  TanTextualObject& InsertWithAnchorAndBox(std::u16string_view text, const TanAnchorPoint& anchor,
                                           const TanBoundingBox& box, std::int32_t position) {
    return Insert({text, anchor, box}, position);
  }
};

// Appends the object of a sequence item, with the placements that are complete, unless it is empty.
void ReadTextObjectItem(const AttributeReader& data, TanTextualObjectSet& objects);
// Leaves out the objects without a text or without a complete placement.
bool WriteTextObjectSequence(AttributeWriter& target, const TanTextualObjectSet& objects);

}  // namespace ndl_impl

namespace ndl {

using iTEXTUAL_OBJECT = ndl_impl::TanTextualObject;
using iTEXTUAL_OBJECT_SET = ndl_impl::TanTextualObjectSet;

}  // namespace ndl
