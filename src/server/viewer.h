#pragma once

#include <cstdint>
#include <optional>

#include "listener/listener.h"
#include "stack/instance_stack.h"

namespace NUV_image {

// Where, and with what, a viewer draws. The font is the host's.
struct ViewerPlace {
  platform::WindowHandle window = 0;
  platform::FontHandle cell_font = 0;
  double pixel_width_mm = 0;
  double pixel_height_mm = 0;
};

// All that exists only while a viewer is open: the views of the images, the engine and the listener.
class Viewer {
 public:
  // Borrows `image_set`, and starts the threads. Throws when a viewer of those images can't be had.
  Viewer(ndl::TanDICOMInstanceStack& image_set, const ViewerPlace& place);

  // After a failure threads run on: keep this, and the image set, alive.
  bool Stop();

  TgbImageInstanceModule& module() { return images_.GetModule(); }
  TgbImageEngine& engine() { return engine_; }
  const TgbNUVImageThreadListener& listener() const { return listener_; }
  bool Tell(Command command, platform::WParam wparam = 0, platform::LParam lparam = 0) const {
    return platform::PostToThread(listener_.id(), command, wparam, lparam);
  }

  // `request` runs on the listener's thread, behind all that was posted to that.
  bool InTurn(std::function<void(Viewer&)> request) {
    return platform::PostToThread(
        listener_.id(), Command::kHostRequest, 0, 0,
        std::make_unique<HostRequest>([this, request = std::move(request)] { request(*this); }));
  }

  // As the last tandem record has described it, also when that took leave.
  std::optional<IMAGE_PLANE_DATA>& partners_stack() { return partners_stack_; }

 private:
  TgbImageInstanceStack& Prepared(ndl::TanDICOMInstanceStack& image_set, const ViewerPlace& place);

  TgbImageInstanceStack images_;
  TgbImageEngine engine_;
  TgbNUVImageThreadListener listener_;
  std::optional<IMAGE_PLANE_DATA> partners_stack_;
};

}  // namespace NUV_image
