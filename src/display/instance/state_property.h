#pragma once

#include <atomic>
#include <cstdint>

namespace NUV_image {

// How far an instance's view stems from its presentation state. Any thread may call.
class TgbPresentationStateProperty {
 public:
  // The presentation state that the image goes back to when it is shown again.
  std::int32_t GetMode() const { return mode_; }
  void SetMode(std::int32_t index) { mode_ = index; }

  // Whether other images may take over this one's geometry and window: not while a state dictates them.
  bool IsGeometryShared() const { return geometry_shared_; }
  void SetGeometryShared(bool shared) { geometry_shared_ = shared; }

  bool IsDisplayedAreaApplied() const { return displayed_area_applied_; }
  void SetDisplayedAreaApplied(bool applied) { displayed_area_applied_ = applied; }

 private:
  std::atomic<std::int32_t> mode_ = 1;
  std::atomic<bool> geometry_shared_ = true;
  std::atomic<bool> displayed_area_applied_ = false;
};

using iPRESENTATION_STATE_PROPERTY = TgbPresentationStateProperty;

}  // namespace NUV_image
