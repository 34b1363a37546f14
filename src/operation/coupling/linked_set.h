// The planes of a partner's stack, as it has described them.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "include/engine/plane_records.h"
#include "platform/windows/message.h"

namespace NUV_image {

inline std::string_view TextOf(const RecordText& text) {
  const std::string_view all(text, sizeof text);
  return all.substr(0, all.find('\0'));
}

// One run of the partner's images.
class TgbLinkedStackImagePlaneData {
 public:
  void SetPlaneData(const IMAGE_PLANE_DATA& record);
  const IMAGE_PLANE_DATA& record() const { return record_; }
  // At least 1 once there is a record, whatever that says.
  std::int32_t GetSliceCount() const { return slice_count_; }

 private:
  IMAGE_PLANE_DATA record_{};
  std::int32_t slice_count_ = 0;
};

using iLINKED_STACK_IMAGE_PLANE = TgbLinkedStackImagePlaneData;

// All of its runs, in their order. It travels to the listener with `Command::kLinkedImageSet`.
class TgbLinkedImageSet : public platform::MessageObject {
 public:
  struct Place {
    std::size_t run;
    std::int32_t slice;
  };

  void SetPlanes(std::span<const IMAGE_PLANE_DATA> records);
  void AssignFrom(const TgbLinkedImageSet& other) { runs_ = other.runs_; }

  std::size_t GetCount() const { return runs_.size(); }
  // Both are null from the count on.
  const TgbLinkedStackImagePlaneData* GetPlaneData(std::size_t run) const {
    return run < GetCount() ? &runs_[run] : nullptr;
  }
  const IMAGE_PLANE_DATA* GetPlane(std::size_t run) const {
    return run < GetCount() ? &runs_[run].record() : nullptr;
  }
  // Where the image with that index in the partner's stack is. Nothing outside it.
  std::optional<Place> Locate(std::int32_t image) const;

 private:
  std::vector<TgbLinkedStackImagePlaneData> runs_;
};

using iLINKED_IMAGE_SET = TgbLinkedImageSet;

}  // namespace NUV_image
