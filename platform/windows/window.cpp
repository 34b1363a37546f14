#include "platform/windows/window.h"

#include <atomic>
#include <mutex>
#include <stdexcept>

#include "platform/windows/handle_table.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/x11/screen_window.h"

namespace platform {
namespace {

constexpr std::int32_t kTrueColorDepth = 24;
constexpr Size kImaginedScreen = {1920, 1080};

std::atomic<Point> cursor_position;
std::atomic<WindowHandle> window_under_mouse;

// What a handle stands for.
struct WindowState final : x11::ScreenWindow::Observer {
  void OnResized(Size size) override {
    const std::lock_guard lock(mutex);
    if (size == surface.size()) return;
    Bitmap resized(size);
    resized.canvas().Draw(surface.canvas());
    surface = std::move(resized);
    PostToWindow(handle, WM_SIZE, 0, PackWords(size.width, size.height));
  }

  void OnExposed() override {
    const std::lock_guard lock(mutex);
    Show();
    PostToWindow(handle, WM_PAINT);
  }

  void OnMouseAt(Point screen_point) override {
    cursor_position = screen_point;
    window_under_mouse = handle;
  }

  void OnMessage(const Message& message) override {
    PostToWindow(handle, message.number, message.wparam, message.lparam);
  }

  void Show() {
    if (screen) screen->Show(surface.canvas());
  }

  const ThreadId thread = CurrentThreadId();
  WindowHandle handle = 0;
  std::mutex mutex;  // guards all below
  Bitmap surface;
  ThreadId painter = 0;  // the last
  std::int32_t color_depth = kTrueColorDepth;
  std::unique_ptr<x11::ScreenWindow> screen;
};

using Windows = HandleTable<WindowState>;

// A window's state with its mutex held; false when there is no such window.
class Locked {
 public:
  explicit Locked(WindowHandle window) : state_(Windows::Instance().Find(window)) {
    if (state_) lock_ = std::unique_lock(state_->mutex);
  }

  explicit operator bool() const { return state_ != nullptr; }
  WindowState& operator*() const { return *state_; }
  WindowState* operator->() const { return state_.get(); }
  x11::ScreenWindow* screen() const { return state_ ? state_->screen.get() : nullptr; }

 private:
  std::shared_ptr<WindowState> state_;
  std::unique_lock<std::mutex> lock_;
};

std::shared_ptr<ThreadQueue> QueueOf(WindowHandle window) {
  const auto state = Windows::Instance().Find(window);
  return state ? ThreadQueue::Find(state->thread) : nullptr;
}

Point ScreenOrigin(WindowHandle window) {
  const Locked state(window);
  return state.screen() ? state.screen()->Origin() : Point();
}

}  // namespace

Window::Window(const OffScreen& place, Procedure procedure) {
  const auto state = std::make_shared<WindowState>();
  state->surface = Bitmap(place.size);
  handle_ = state->handle = Windows::Instance().Add(state);
  ThreadQueue::Current().AddWindow(handle_, std::move(procedure));
}

Window::Window(const TopLevel& place, Procedure procedure) : Window(OffScreen(), std::move(procedure)) {
  OpenOnScreen(place);
}

Window::Window(const ChildOf& place, Procedure procedure) : Window(OffScreen(), std::move(procedure)) {
  OpenOnScreen(place);
}

Window::~Window() { Close(); }

template <typename Place>
void Window::OpenOnScreen(const Place& place) {
  try {
    const Locked state(handle_);
    state->screen = std::make_unique<x11::ScreenWindow>(place, *state);
    state->surface = Bitmap(state->screen->first_size());
  } catch (const std::runtime_error& error) {
    error_text_ = error.what();
    Close();
  }
}

void Window::Close() {
  if (const auto queue = QueueOf(handle_)) queue->RemoveWindow(handle_);
  const auto state = Windows::Instance().Remove(std::exchange(handle_, 0));
  if (!state) return;
  std::unique_ptr<x11::ScreenWindow> screen;  // ends after the lock, which its thread may be waiting for
  const std::lock_guard lock(state->mutex);
  screen.swap(state->screen);
}

std::uint32_t Window::X11Id() const {
  const Locked state(handle_);
  return state.screen() ? state.screen()->id() : 0;
}

bool Window::HasFocus() const {
  const Locked state(handle_);
  return state.screen() && state.screen()->HasFocus();
}

void Window::Resize(Size size) {
  if (const Locked state(handle_); state.screen()) return state.screen()->Resize(size);
  if (const auto state = Windows::Instance().Find(handle_)) state->OnResized(size);
}

void Window::SetTitle(const std::string& title) {
  if (const Locked state(handle_); state.screen()) state.screen()->SetTitle(title);
}

void Window::SetVisible(bool visible) {
  if (const Locked state(handle_); state.screen()) state.screen()->SetVisible(visible);
}

void Window::SetColorDepth(std::int32_t bits) {
  if (const Locked state(handle_); state) state->color_depth = bits;
}

bool IsWindow(WindowHandle window) { return QueueOf(window) != nullptr; }

bool PostToWindow(WindowHandle window, MessageNumber number, WParam wparam, LParam lparam) {
  const auto queue = QueueOf(window);
  Message message{window, number.value, wparam, lparam};
  return queue && !message.Is(WM_COPYDATA) && queue->Post(message);
}

void TakeBackFromWindow(WindowHandle window, MessageNumber number) {
  if (const auto queue = QueueOf(window)) queue->TakeBack(window, number);
}

LParam SendToWindow(WindowHandle window, MessageNumber number, WParam wparam, LParam lparam) {
  const auto queue = QueueOf(window);
  return queue ? queue->Send({window, number.value, wparam, lparam}) : 0;
}

LParam SendCopyData(WindowHandle window, MessageNumber kind, Bytes bytes, WParam wparam) {
  const CopyData data{kind.value, bytes};
  return SendToWindow(window, WM_COPYDATA, wparam, reinterpret_cast<LParam>(&data));
}

bool PaintWindow(WindowHandle window, const std::function<void(const Canvas&)>& paint) {
  const Locked state(window);
  if (!state) return false;
  paint(state->surface.canvas());
  state->painter = CurrentThreadId();
  state->Show();
  return true;
}

void BlankWindow(WindowHandle window) {
  const Locked state(window);
  if (!state || state->painter != CurrentThreadId()) return;
  state->surface.canvas().Fill(state->surface.canvas().bounds(), kBlack);
  state->Show();
}

std::optional<Bitmap> ReadWindow(WindowHandle window) {
  const Locked state(window);
  return state ? std::optional(state->surface) : std::nullopt;
}

std::optional<Rect> ClientRect(WindowHandle window) {
  const Locked state(window);
  return state ? std::optional(Rect::At({}, state->surface.size())) : std::nullopt;
}

std::optional<std::int32_t> ColorDepth(WindowHandle window) {
  const Locked state(window);
  return state ? std::optional(state->color_depth) : std::nullopt;
}

Size ScreenSize(WindowHandle window) {
  const Locked state(window);
  return state.screen() ? state.screen()->ScreenSize() : kImaginedScreen;
}

Point ClientToScreen(WindowHandle window, Point point) {
  const Point origin = ScreenOrigin(window);
  return {Saturate(std::int64_t{point.x} + origin.x), Saturate(std::int64_t{point.y} + origin.y)};
}

Point ScreenToClient(WindowHandle window, Point point) {
  const Point origin = ScreenOrigin(window);
  return {Saturate(std::int64_t{point.x} - origin.x), Saturate(std::int64_t{point.y} - origin.y)};
}

Point CursorPosition() { return cursor_position; }

void SetCursorPosition(Point position) {
  cursor_position = position;
  if (const Locked state(window_under_mouse); state.screen()) state.screen()->MovePointer(position);
}

}  // namespace platform
