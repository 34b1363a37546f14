/*
 * Opens a connection to the X server and settles the screen and the visual that windows are made
 * with. The constructor keeps an order: broken pipes are dealt with before anything is sent, then
 * the connection is checked, then its setup is searched. It throws at the first step that fails,
 * so a finished object has both screen and visual.
 */
#include "platform/windows/x11/connection.h"

#include <algorithm>
#include <csignal>
#include <span>
#include <stdexcept>
#include <string>

namespace platform::x11 {
namespace {

// Else a request that meets the end of the server would end the program. What the host has set stays.
void IgnoreBrokenPipes() {
  struct sigaction present {};
  sigaction(SIGPIPE, nullptr, &present);
  if (present.sa_handler == SIG_DFL) std::signal(SIGPIPE, SIG_IGN);
}

std::string NoDisplayText() {
  const char* name = std::getenv("DISPLAY");
  return name && *name ? "Cannot open the display " + std::string(name) : "No display: DISPLAY is not set";
}

bool TakesOurPixels(const xcb_setup_t& setup) {
  const std::span formats(xcb_setup_pixmap_formats(&setup), setup.pixmap_formats_len);
  return setup.image_byte_order == XCB_IMAGE_ORDER_LSB_FIRST &&
         std::ranges::any_of(formats, [](const xcb_format_t& format) {
           return format.depth == Connection::kDepth && format.bits_per_pixel == 8 * Connection::kPixelSize;
         });
}

// In a pixel sent lowest byte first, a red mask of 0xFF0000 puts red third in memory, after blue
// and green, which is the order of our pixels.
xcb_visualid_t TrueColorVisual(const xcb_screen_t& screen) {
  constexpr std::uint32_t kThirdByte = 0xFF0000;
  for (auto depths = xcb_screen_allowed_depths_iterator(&screen); depths.rem > 0; xcb_depth_next(&depths)) {
    if (depths.data->depth != Connection::kDepth) continue;
    for (const auto& visual : std::span(xcb_depth_visuals(depths.data), depths.data->visuals_len)) {
      if (visual._class == XCB_VISUAL_CLASS_TRUE_COLOR && visual.red_mask == kThirdByte)
        return visual.visual_id;
    }
  }
  return XCB_NONE;
}

}  // namespace

Connection::Connection() {
  IgnoreBrokenPipes();
  int screen_number = 0;
  connection_.reset(xcb_connect(nullptr, &screen_number));
  // xcb_connect returns an object even when it fails, so a test for null would miss the failure.
  if (xcb_connection_has_error(*this)) throw std::runtime_error(NoDisplayText());
  const xcb_setup_t& setup = *xcb_get_setup(*this);
  // Screens differ in length and can't be indexed. For a display of ":0.1" the loop steps once.
  auto screens = xcb_setup_roots_iterator(&setup);
  while (screen_number-- > 0) xcb_screen_next(&screens);
  screen_ = screens.data;
  visual_ = TrueColorVisual(*screen_);
  if (visual_ == XCB_NONE || !TakesOurPixels(setup))
    throw std::runtime_error("The display has no 24-bit colour");
}

bool Connection::Succeeds(xcb_void_cookie_t cookie) const {
  // xcb_request_check returns null for success but also on a broken connection, hence the second
  // test.
  return !Owned<xcb_generic_error_t>(xcb_request_check(*this, cookie)) && !xcb_connection_has_error(*this);
}

xcb_atom_t Connection::Atom(std::string_view name) const {
  const auto reply = Await(xcb_intern_atom_reply, xcb_intern_atom(*this, false, name.size(), name.data()));
  return reply ? reply->atom : xcb_atom_t{XCB_ATOM_NONE};
}

}  // namespace platform::x11
