#pragma once

#include <functional>
#include <string>

#include "include/components/display_entity.h"

namespace NUV_image {

// Black stands in where a group has no common colour.
inline platform::Color FillColorOf(const iDISPLAY_ENTITY& group) {
  const platform::Color color = group.GetBackgroundColor();
  return color == kNoColor ? platform::kBlack : color;
}

// An entity made of others. It passes on what it is told, and answers what all its members have in common; an
// empty one has no colour, and is neither transparent nor visible.
template <typename Interface = iDISPLAY_ENTITY>
class EntityGroup : public Interface {
 public:
  bool Paint(const platform::Canvas& canvas, const std::optional<platform::Rect>& clip,
             platform::RasterOp op) override {
    return All([&](iDISPLAY_ENTITY& member) { return member.Paint(canvas, clip, op); });
  }
  bool DrawToBuffer(platform::MutableBytes pixels, platform::RasterOp op) override {
    return All([&](iDISPLAY_ENTITY& member) {
      if (member.DrawToBuffer(pixels, op)) return true;
      error_text_ = member.GetLastErrorText();
      return false;
    });
  }
  // That of the member at which a `DrawToBuffer` failed last.
  const std::string& GetLastErrorText() const final { return error_text_; }

  platform::Color GetBackgroundColor() const final {
    if (MemberCount() == 0) return kNoColor;
    const platform::Color first = Member(0).GetBackgroundColor();
    return All([&](iDISPLAY_ENTITY& member) { return member.GetBackgroundColor() == first; }) ? first
                                                                                              : kNoColor;
  }
  bool IsTransparent() const final { return MemberCount() > 0 && All(&iDISPLAY_ENTITY::IsTransparent); }
  bool IsVisible() const override { return MemberCount() > 0 && All(&iDISPLAY_ENTITY::IsVisible); }
  void SetBackgroundColor(platform::Color color) final { Tell(&iDISPLAY_ENTITY::SetBackgroundColor, color); }
  void SetTransparent(bool transparent) final { Tell(&iDISPLAY_ENTITY::SetTransparent, transparent); }
  void SetVisible(bool visible) override { Tell(&iDISPLAY_ENTITY::SetVisible, visible); }

 protected:
  // In order, up to the first member that fails the test.
  template <typename Test>
  bool All(Test test) const {
    for (std::int32_t i = 0; i < MemberCount(); ++i) {
      if (!std::invoke(test, Member(i))) return false;
    }
    return true;
  }

 private:
  virtual std::int32_t MemberCount() const = 0;
  virtual iDISPLAY_ENTITY& Member(std::int32_t index) const = 0;

  template <typename Value>
  void Tell(void (iDISPLAY_ENTITY::*set)(Value), Value value) {
    for (std::int32_t i = 0; i < MemberCount(); ++i) (Member(i).*set)(value);
  }

  std::string error_text_;
};

}  // namespace NUV_image
