// What everything that a cell shows has in common, and the lists in which a layer keeps it. Nothing here
// takes a lock: a cell and all that is in it belong to one thread at a time.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "platform/drawing/canvas.h"

namespace NUV_image {

// The background colour of a group that is empty, or whose members differ.
inline constexpr platform::Color kNoColor = 0xFFFFFFFF;
// The place behind the last member of a list; in looking one up, the last member.
inline constexpr std::int32_t kAtEnd = -1;

class iDISPLAY_ENTITY {
 public:
  using Canvas = platform::Canvas;
  using Color = platform::Color;
  using RasterOp = platform::RasterOp;
  using Rect = platform::Rect;

  iDISPLAY_ENTITY() = default;
  iDISPLAY_ENTITY(const iDISPLAY_ENTITY&) = delete;
  iDISPLAY_ENTITY& operator=(const iDISPLAY_ENTITY&) = delete;
  virtual ~iDISPLAY_ENTITY() = default;

  // Inside the entity's own rectangle, or inside `clip`. To draw nothing is a success. Only pixel buffers
  // heed `op`.
  bool Draw(const Canvas& canvas, RasterOp op = RasterOp::kCopy) { return Paint(canvas, std::nullopt, op); }
  bool DrawClipped(const Canvas& canvas, const Rect& clip, RasterOp op = RasterOp::kCopy) {
    return Paint(canvas, clip, op);
  }
  virtual bool Paint(const Canvas& canvas, const std::optional<Rect>& clip, RasterOp op) = 0;
  // Into bottom-up pixels of the entity's own size. When they are too few: false, and "Access violation".
  virtual bool DrawToBuffer(platform::MutableBytes pixels, RasterOp op) = 0;
  virtual const std::string& GetLastErrorText() const = 0;

  // What fills a closed shape, the gaps of a pen and the space behind a text, unless they are transparent. A
  // transparent pixel buffer leaves out the pixels of this colour.
  virtual Color GetBackgroundColor() const = 0;
  virtual void SetBackgroundColor(Color color) = 0;
  virtual bool IsTransparent() const = 0;
  virtual void SetTransparent(bool transparent) = 0;
  virtual bool IsVisible() const = 0;
  virtual void SetVisible(bool visible) = 0;

 private:
  template <typename>
  friend class Watched;

  const std::shared_ptr<const void> life_ = std::make_shared<char>();
};

// Borrows an entity or a list for longer than a call, and is null once that is gone: a layer may be cleared,
// or a layout changed, without a word to those who put something there.
template <typename Entity>
class Watched {
 public:
  Watched(Entity* entity = nullptr) : entity_(entity) {
    if (entity) life_ = entity->life_;
  }

  Entity* get() const { return life_.expired() ? nullptr : entity_; }
  Entity* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  Entity* entity_;
  std::weak_ptr<const void> life_;
};

// The corner of something of `size` whose centre is `offset` away from the centre of `rect`.
constexpr platform::Point CornerAt(const platform::Rect& rect, platform::Size size, platform::Point offset) {
  return {platform::Saturate((std::int64_t{rect.left} + rect.right - size.width) / 2 + offset.x),
          platform::Saturate((std::int64_t{rect.top} + rect.bottom - size.height) / 2 + offset.y)};
}

// An entity that stands in a rectangle, by the offset of its centre from the centre of that.
class iPLACED_ENTITY : public iDISPLAY_ENTITY {
 public:
  // A note or a pixel buffer keeps its offsets. A shape keeps its place, and forgets how it was transformed.
  virtual void SetRect(const Rect& rect) = 0;
  virtual const Rect& GetRect() const = 0;

  virtual platform::Size GetSize() const = 0;
  std::int32_t GetWidth() const { return GetSize().width; }
  std::int32_t GetHeight() const { return GetSize().height; }

  virtual platform::Point GetOffset() const = 0;
  virtual void SetOffset(platform::Point offset) = 0;
  std::int32_t GetOffsetX() const { return GetOffset().x; }
  std::int32_t GetOffsetY() const { return GetOffset().y; }
  void SetOffsetX(std::int32_t x) { SetOffset({x, GetOffsetY()}); }
  void SetOffsetY(std::int32_t y) { SetOffset({GetOffsetX(), y}); }
  void Offset(std::int32_t dx, std::int32_t dy) { SetOffset(GetOffset().MovedBy({dx, dy})); }
};

// Owns its entities, gives them its rectangle, and draws them in order until one fails.
template <typename iX>
class iDISPLAY_ENTITIES : public iDISPLAY_ENTITY {
 public:
  virtual const Rect& GetRect() const = 0;
  virtual std::int32_t GetMaxWidth() const = 0;
  virtual std::int32_t GetMaxHeight() const = 0;

  virtual std::int32_t GetCount() const = 0;
  bool IsEmpty() const { return GetCount() == 0; }
  // Null outside the list.
  virtual iX* GetEntity(std::int32_t index) const = 0;
  // -1 for one that isn't in the list.
  virtual std::int32_t IndexOf(const iX* entity) const = 0;

  // Before the entity at `index`; a negative one appends. When this fails, `entity` stays with the caller.
  virtual bool InsertEntity(std::unique_ptr<iX>&& entity, std::int32_t index) = 0;
  // Without `old` in the list, `entity` is appended; without `entity`, `old` is only removed.
  virtual bool ReplaceEntity(std::unique_ptr<iX> entity, const iX* old) = 0;
  virtual bool RemoveEntity(std::int32_t index) = 0;
  // False also when the two are one.
  virtual bool SwapEntities(std::int32_t first, std::int32_t second) = 0;
  virtual void Clear() = 0;
};

}  // namespace NUV_image
