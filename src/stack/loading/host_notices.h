#pragma once

#include <atomic>
#include <cstdint>

#include "platform/windows/message.h"

namespace ndl {

// What the loader tells of one load: to the host's window, and to the listener of its viewer.
class HostNotices {
 public:
  // While no loader runs. A `progress` of 0 is never posted.
  void Reset(platform::WindowHandle window = 0, platform::MessageNumber progress = 0);

  // For any thread.
  void SetWindow(platform::WindowHandle window) { window_ = window; }
  void SetListener(platform::ThreadId listener) { listener_ = listener; }
  bool IsIrregularVolume() const { return irregular_volume_; }

  // For the loader.
  void ReportTriedImage();  // it has been read, or can't be
  void ReportLoadedImage(std::int32_t image_count);
  void ReportIrregularVolume();  // only the first report is posted

 private:
  std::atomic<platform::WindowHandle> window_ = 0;
  std::atomic<platform::ThreadId> listener_ = 0;
  std::atomic<bool> irregular_volume_ = false;
  platform::MessageNumber progress_;
  std::int32_t loaded_count_ = 0;
};

}  // namespace ndl
