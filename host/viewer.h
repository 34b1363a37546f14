#pragma once

#include <map>

#include "host/host_window.h"
#include "host/series.h"
#include "include/engine/image_processing.h"
#include "platform/com/com_client.h"

namespace host {

using NUV_image::Command;
using NUV_image::MouseTool;
using NUV_image::Notice;
using NUV_image::Record;

// One object of the engine, with its series, in a window of its own. It passes on the mouse and the size.
class Viewer {
 public:
  // Gets every message of the window, after the viewer.
  using Observer = std::function<platform::LParam(Viewer&, const platform::Message&)>;

  // Begins to load. Throws when the engine isn't there, or refuses the series.
  Viewer(Series series, const WindowStyle& style, Observer observer);
  ~Viewer();

  // Until so many images are loaded, or no more will be. Warns of those that fail; throws when all do.
  void AwaitImages(std::int32_t count);
  // The same, but it only waits for as long as the engine reports progress.
  void AwaitProgress(std::int32_t count);
  void Attach() { Post(Command::kAttach, 0, window_.handle()); }

  // To the listener. Throws when the viewer is closed.
  void Post(platform::MessageNumber number, platform::WParam wparam = 0, platform::LParam lparam = 0);
  // The same for what isn't the user's doing: it is neither remembered nor echoed. False when it is closed.
  bool Tell(platform::MessageNumber number, platform::WParam wparam = 0, platform::LParam lparam = 0);
  // Sees what `Post` has posted. It may be empty.
  void SetEcho(std::function<void(const platform::Message&)> echo) { echo_ = std::move(echo); }
  // Whether the engine takes it.
  bool Hand(platform::MessageNumber kind, platform::Bytes record, platform::WParam wparam = 0);
  // Until all that was posted has been done and painted. Throws when the viewer is closed.
  void Flush();
  // Whether that leads to MPR mode. The engine itself tells a mode only once it is there.
  bool IsInMpr() const { return is_in_mpr_; }

  // The lParam with which a command was last posted: for the settings that the engine never tells.
  std::optional<platform::LParam> LastPosted(Command command) const;
  // Measuring or the lens, either of which has the left button while it is on.
  bool IsOn(Command mode) const { return LastPosted(mode).value_or(false); }
  void SwitchOff(Command mode);
  // Switches both off.
  void GiveMouseToView();

  const Series& series() const { return series_; }
  HostWindow& window() { return window_; }
  // The window of MPR mode's navigation view. It opens whenever it is asked for.
  HostWindow& navigation();
  NUV_image::IImageProcessing& engine() { return *engine_.get(); }

 private:
  platform::LParam Receive(const platform::Message& message);
  platform::LParam ReceiveInNavigation(const platform::Message& message);
  void ShowProgress();
  std::int32_t LoadedCount() const;
  bool IsLoaded(std::int32_t image) { return engine_->GetActivePresentationState(image) >= 0; }
  bool LoadsWhenShown(std::int32_t image);

  struct Font {
    ~Font() { platform::DeleteFont(handle); }

    const platform::FontHandle handle = platform::CreateFont({.face = "Arial", .height = -13});
  };

  const Series series_;
  const WindowStyle style_;
  const Observer observer_;
  std::function<void(const platform::Message&)> echo_;
  std::map<std::uint32_t, platform::LParam> posted_;
  bool is_in_mpr_ = false;
  std::chrono::steady_clock::time_point last_load_ = std::chrono::steady_clock::now();
  std::chrono::steady_clock::duration slowest_load_{};
  Font font_;
  HostWindow window_;
  std::optional<HostWindow> navigation_;
  nuv_com::com_client<NUV_image::IImageProcessing> engine_;  // last: it uses the font and the window
};

}  // namespace host
