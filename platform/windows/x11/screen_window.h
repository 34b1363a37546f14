#pragma once

#include <string>
#include <thread>

#include "platform/windows/window.h"
#include "platform/windows/x11/input.h"
#include "platform/windows/x11/presenter.h"

namespace platform::x11 {

// The part of a window that stands on the screen. A thread of its own sleeps on the connection, so that the
// picture is restored and the cursor follows the mouse also while the window's thread is busy.
// One thread at a time may call.
class ScreenWindow {
 public:
  // Is called on that thread, until the window is destroyed.
  class Observer {
   public:
    virtual void OnResized(Size size) = 0;
    virtual void OnExposed() = 0;
    virtual void OnMouseAt(Point screen_point) = 0;
    // Mouse, keys, and WM_CLOSE.
    virtual void OnMessage(const Message& message) = 0;

   protected:
    ~Observer() = default;
  };

  // Throw `std::runtime_error` with the reason.
  ScreenWindow(const TopLevel& place, Observer& observer);
  ScreenWindow(const ChildOf& place, Observer& observer);
  ~ScreenWindow();

  xcb_window_t id() const { return id_; }
  Size first_size() const { return first_size_; }
  Size ScreenSize() const;
  // Where its top left pixel is on the screen.
  Point Origin() const;
  bool HasFocus() const;

  void Show(const Canvas& picture) { presenter_.Show(picture); }
  void Resize(Size size) const;
  void SetTitle(const std::string& title) const;
  void SetVisible(bool visible) const;
  void MovePointer(Point screen_point) const;

 private:
  Size FollowParent() const;
  void Unmaximize() const;
  xcb_window_t Create() const;
  void NameProgram() const;
  void Start();
  void ReadEvents();
  void CatchUp();
  void Handle(const xcb_generic_event_t& event);
  void HandleMouse(const xcb_generic_event_t& event);
  void ListenToKeys(bool listen) const;
  void Tell(const std::optional<Message>& message);

  Observer& observer_;
  const Connection connection_;
  const xcb_window_t parent_ = XCB_NONE;  // none for a top-level window
  const Size first_size_;
  const xcb_window_t id_ = Create();
  const xcb_atom_t close_request_ = connection_.Atom("WM_DELETE_WINDOW");
  Presenter presenter_{connection_, id_};
  Input input_{connection_};
  std::thread reader_;
  // What that thread has yet to tell.
  std::optional<Size> new_size_;
  bool is_exposed_ = false;
};

}  // namespace platform::x11
