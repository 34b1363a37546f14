#pragma once

#include <atomic>
#include <cstdint>

namespace NUV_image {

// What the user has done to an instance, whatever its presentation state says. Any thread may call.
class TgbPresentationStateProperty {
 public:
  // The state that was last chosen for this very image.
  std::int32_t GetMode() const { return mode_; }
  void SetMode(std::int32_t index) { mode_ = index; }

  // Whether zoom and pan are the user's: other images take them over then.
  bool IsGeometryShared() const { return geometry_shared_; }
  void SetGeometryShared(bool shared) { geometry_shared_ = shared; }

  // The same for turns and flips.
  bool IsOrientationShared() const { return orientation_shared_; }
  void SetOrientationShared(bool shared) { orientation_shared_ = shared; }

 private:
  std::atomic<std::int32_t> mode_ = 1;
  std::atomic<bool> geometry_shared_ = false;
  std::atomic<bool> orientation_shared_ = false;
};

using iPRESENTATION_STATE_PROPERTY = TgbPresentationStateProperty;

}  // namespace NUV_image
