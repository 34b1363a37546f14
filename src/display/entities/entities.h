/*
 * Keeps a list of owned entities that share one rectangle. Insertion goes through Insert, which
 * hands the rectangle to the newcomer, while SetRect passes a new one on to those already there;
 * so all members agree with `rect_`. The overrides at the end let the base class reach the members
 * by index.
 */
#pragma once

#include "display/entities/entity_group.h"
#include "display/entities/owned_list.h"

namespace NUV_image {

// A list of notes, shapes or pixel buffers. `iDISPLAY_ENTITIES` has the contracts.
template <typename iX, typename Interface = iDISPLAY_ENTITIES<iX>>
class TgbImageEntities : public EntityGroup<Interface> {
 public:
  const platform::Rect& GetRect() const final { return rect_; }
  void SetRect(const platform::Rect& rect) {
    rect_ = rect;
    for (const auto& entity : entities_) entity->SetRect(rect);
  }
  std::int32_t GetMaxWidth() const final { return Largest(&iX::GetWidth); }
  std::int32_t GetMaxHeight() const final { return Largest(&iX::GetHeight); }

  std::int32_t GetCount() const final { return entities_.count(); }
  // A negative index gives null here, though the list itself would take `kAtEnd` for the last
  // entity.
  iX* GetEntity(std::int32_t index) const final { return index < 0 ? nullptr : entities_.Find(index); }
  std::int32_t IndexOf(const iX* entity) const final { return entities_.IndexOf(entity); }
  auto begin() const { return entities_.begin(); }
  auto end() const { return entities_.end(); }

  bool InsertEntity(std::unique_ptr<iX>&& entity, std::int32_t index) final {
    return Insert(std::move(entity), index) != nullptr;
  }
  bool ReplaceEntity(std::unique_ptr<iX> entity, const iX* old) final {
    // The newcomer goes in at the place of `old` and pushes it on by one, so the index has to be
    // looked up again for the removal. A null `entity` is not inserted, which leaves a plain
    // removal.
    Insert(std::move(entity), IndexOf(old));
    RemoveEntity(IndexOf(old));
    return true;
  }
  bool RemoveEntity(std::int32_t index) final { return entities_.Remove(index); }
  bool SwapEntities(std::int32_t first, std::int32_t second) final {
    return first != second && entities_.Swap(first, second);
  }
  void Clear() final { entities_.Clear(); }

 protected:
  iX* Insert(std::unique_ptr<iX>&& entity, std::int32_t index) {
    // A refused entity stays with the caller, as it has not been moved from yet. Index 0 is
    // refused while the list is empty; `kAtEnd` works there too.
    if (!entity || index >= GetCount()) return nullptr;
    entity->SetRect(rect_);
    return entities_.Insert(std::move(entity), index);
  }

 private:
  std::int32_t MemberCount() const final { return GetCount(); }
  iDISPLAY_ENTITY& Member(std::int32_t index) const final { return entities_.At(index); }

  // Counts hidden entities as well, and gives 0 for an empty list.
  std::int32_t Largest(std::int32_t (iPLACED_ENTITY::*extent)() const) const {
    std::int32_t largest = 0;
    for (const auto& entity : entities_) largest = std::max(largest, std::invoke(extent, entity));
    return largest;
  }

  platform::Rect rect_;
  OwnedList<iX> entities_;
};

}  // namespace NUV_image
