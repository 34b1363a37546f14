#pragma once

#include <functional>

#include "listener/image/image_listener.h"
#include "listener/tools/view_tools.h"
#include "listener/window_commands.h"
#include "platform/windows/message_thread.h"

namespace NUV_image {

// What the host has handed in, on its way through the listener's queue. So it finds the view as all that was
// posted before has left it.
struct HostRequest final : platform::MessageObject {
  explicit HostRequest(std::function<void()> request) : run(std::move(request)) {}

  const std::function<void()> run;
};

// The thread that takes the host's mouse messages and commands, and turns them into requests to the engine.
// It thins out bursts, does what concerns the whole viewer, and leaves the rest to the listener of the view.
//
// The host's thread makes, starts and stops it, while the engine runs.
class TgbNUVImageThreadListener {
 public:
  // Borrows both, and starts. `id` says whether that worked.
  TgbNUVImageThreadListener(TgbImageInstanceStack& images, TgbImageEngine& engine);

  bool Restart();
  // Drops what is queued. After a failure the thread runs on: keep this and the engine alive.
  bool Stop() { return thread_.Stop(); }
  const std::string& error_text() const { return thread_.error_text(); }

  // For any thread. The id is 0 while it doesn't run.
  platform::ThreadId id() const { return thread_.id(); }
  bool IsImageMode() const { return !IsMPRMode(); }
  bool IsMPRMode() const { return modes_.IsMPRMode(); }
  const TgbImageOperationListener& image_view() const { return image_view_; }

 private:
  void Run();
  bool IsOvertaken(const Input& input) const;
  void Take(const Input& input);
  // After a change of their cells, the engine tells at which zoom the MPR views fill them.
  void TakeFittingZoom();
  void Handle(const Input& input);

  TgbImageInstanceStack& images_;
  TgbImageEngine& engine_;
  TgbImageOperationListener image_view_;
  ViewModes modes_{engine_, image_view_};
  WindowCommands window_commands_;
  ViewTools tools_;
  platform::MessageThread thread_;
};

}  // namespace NUV_image
