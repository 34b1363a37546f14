/*
 * Turns the loader's reports into messages posted to the host's window or the listener's thread,
 * with a count and a flag that each reset clears.
 */
#include "stack/loading/host_notices.h"

#include "include/engine/commands.h"
#include "include/engine/notices.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"

namespace ndl {

void HostNotices::Reset(platform::WindowHandle window, platform::MessageNumber progress) {
  platform::TakeBackFromWindow(window_, progress_);  // or the host would take that for news of the next load
  window_ = window;
  irregular_volume_ = false;
  progress_ = progress;
  loaded_count_ = 0;
}

void HostNotices::ReportTriedImage() { platform::PostToThread(listener_, NUV_image::Command::kImageTried); }

void HostNotices::ReportLoadedImage(std::int32_t image_count) {
  // The third of 120 images packs 3 and 120. It is counted even when nothing is posted.
  const std::uint32_t counts = platform::PackWords(++loaded_count_, image_count);
  if (progress_.value != 0) platform::PostToWindow(window_, progress_, 0, counts);
}

void HostNotices::ReportIrregularVolume() {
  // Tests and sets in one step, so two reports at once still post one message.
  if (!irregular_volume_.exchange(true))
    platform::PostToWindow(window_, NUV_image::Notice::kMprAllowed, 0, false);
}

}  // namespace ndl
