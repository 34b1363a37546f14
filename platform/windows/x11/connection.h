#pragma once

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>
#include <string_view>

namespace platform::x11 {

struct Free {
  void operator()(void* memory) const { std::free(memory); }
};
// A reply, an event or an error.
template <typename T>
using Owned = std::unique_ptr<T, Free>;

// A connection to the X server that $DISPLAY names. It is ours alone, so the host's toolkit never sees our
// events or errors. Any thread may use it; once it is broken, requests do nothing and replies are null.
// What was made through it on the server ends with it.
class Connection {
 public:
  // Pixels travel as four bytes: blue, green, red, and one that doesn't count.
  static constexpr std::uint8_t kDepth = 24;
  static constexpr std::size_t kPixelSize = 4;

  // Throws `std::runtime_error` when there is no display, or none that takes such pixels.
  Connection();

  operator xcb_connection_t*() const { return connection_.get(); }
  const xcb_screen_t& screen() const { return *screen_; }
  xcb_visualid_t visual() const { return visual_; }

  // Waits for the reply to a request, given the function that reads it.
  template <typename Reply, typename Cookie>
  Owned<Reply> Await(Reply* (*read)(xcb_connection_t*, Cookie, xcb_generic_error_t**), Cookie cookie) const {
    xcb_generic_error_t* error = nullptr;
    Owned<Reply> reply(read(*this, cookie, &error));
    std::free(error);
    return reply;
  }
  // Waits for the outcome of a "checked" request.
  bool Succeeds(xcb_void_cookie_t cookie) const;

  xcb_atom_t Atom(std::string_view name) const;

 private:
  std::unique_ptr<xcb_connection_t, void (*)(xcb_connection_t*)> connection_{nullptr, xcb_disconnect};
  const xcb_screen_t* screen_ = nullptr;
  xcb_visualid_t visual_ = XCB_NONE;
};

}  // namespace platform::x11
