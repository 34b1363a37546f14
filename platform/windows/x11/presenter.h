#pragma once

#include <optional>

#include "platform/drawing/canvas.h"
#include "platform/system/file_window.h"
#include "platform/windows/x11/connection.h"

namespace platform::x11 {

// Brings pictures into a window, each in one step of the server, so that nobody sees half of one. They go
// through memory that is shared with the server where it can be had, else over the wire. One thread at a
// time.
class Presenter {
 public:
  Presenter(const Connection& connection, xcb_window_t window);

  // Returns when the picture is on its way; `picture` isn't needed any longer.
  void Show(const Canvas& picture);

 private:
  bool Share(std::uint64_t size);
  void ShowShared(const Canvas& picture);
  void ShowOverWire(const Canvas& picture);

  const Connection& connection_;
  const xcb_window_t window_;
  const xcb_gcontext_t context_;
  bool can_share_;
  std::uint32_t segment_ = XCB_NONE;
  FileWindow shared_;
  // Answered when the server has read the last picture.
  std::optional<xcb_get_input_focus_cookie_t> receipt_;
};

}  // namespace platform::x11
