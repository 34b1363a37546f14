// Windows: a surface of pixels and a procedure, off screen or on an X11 screen.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "platform/drawing/canvas.h"
#include "platform/windows/messages.h"
#include "platform/windows/window_messages.h"

namespace platform {

struct OffScreen {
  Size size;
};
struct TopLevel {
  Size size;
  std::string title;  // UTF-8
};
// Fills a window of another toolkit, and follows its size. It takes the mouse, but leaves the keys to the
// toolkit unless it is given the input focus.
struct ChildOf {
  std::uint32_t x11_window = 0;
};

// A window belongs to the thread that makes it. That thread pumps its messages, runs its procedure, and alone
// uses this object; all others use the handle. The surface is black at first, and keeps what fits on a
// resize.
class Window {
 public:
  // Its answer goes to whoever sent the message. It may be empty.
  using Procedure = std::function<LParam(const Message&)>;

  Window(const OffScreen& place, Procedure procedure);
  Window(const TopLevel& place, Procedure procedure);
  Window(const ChildOf& place, Procedure procedure);
  Window(const Window&) = delete;
  Window& operator=(const Window&) = delete;
  ~Window();

  // 0 when the screen couldn't give the window; the text then says why.
  WindowHandle handle() const { return handle_; }
  const std::string& error_text() const { return error_text_; }
  // 0 off screen.
  std::uint32_t X11Id() const;
  // Whether the keys come here.
  bool HasFocus() const;

  // Ends its being maximised or in full screen. It has happened when WM_SIZE arrives.
  void Resize(Size size);
  void SetTitle(const std::string& title);
  // A hidden window keeps its surface, and can be painted.
  void SetVisible(bool visible);
  // Changes what `ColorDepth` answers, and nothing else.
  void SetColorDepth(std::int32_t bits);

 private:
  template <typename Place>
  void OpenOnScreen(const Place& place);
  void Close();

  WindowHandle handle_ = 0;
  std::string error_text_;
};

// The rest is for any thread. A handle that is no window's answers false, 0 or nothing.
bool IsWindow(WindowHandle window);

// Never waits, and so refuses WM_COPYDATA.
bool PostToWindow(WindowHandle window, MessageNumber number, WParam wparam = 0, LParam lparam = 0);
// Takes back what was posted under that number, as far as the window hasn't got it yet.
void TakeBackFromWindow(WindowHandle window, MessageNumber number);
// Has the procedure run on the window's thread, ahead of what was posted, and gives its answer. Serves what
// is sent to the caller's own windows meanwhile. Answers 0 as soon as the window or its thread is gone.
LParam SendToWindow(WindowHandle window, MessageNumber number, WParam wparam = 0, LParam lparam = 0);
LParam SendCopyData(WindowHandle window, MessageNumber kind, Bytes bytes, WParam wparam = 0);

// Lends the surface to `paint`, which neither waits nor calls anything for this window, and then shows it
// whole.
bool PaintWindow(WindowHandle window, const std::function<void(const Canvas&)>& paint);
// Makes it black, unless another thread has painted it last.
void BlankWindow(WindowHandle window);
// A copy of the surface.
std::optional<Bitmap> ReadWindow(WindowHandle window);

std::optional<Rect> ClientRect(WindowHandle window);
// Bits per pixel: 24, unless it was set.
std::optional<std::int32_t> ColorDepth(WindowHandle window);

// Whatever isn't on a screen stands at the top left of an imagined one of 1920 x 1080.
Size ScreenSize(WindowHandle window);
Point ClientToScreen(WindowHandle window, Point point);
Point ScreenToClient(WindowHandle window, Point point);

// In screen coordinates. The mouse moves it over our windows; setting it moves that mouse's pointer too.
Point CursorPosition();
void SetCursorPosition(Point position);

}  // namespace platform
