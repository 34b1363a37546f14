/*
 * Keeps a window on the X server and reports what happens to it. The constructors make the window
 * through the member initialisers, set its properties, and last of all show it and start the
 * reader thread. That thread sleeps on the connection, passes input on as it comes, and gathers
 * sizes and exposures until the queue is empty or the mouse needs them. The other methods send
 * requests from the caller's thread over the same connection. The destructor ends the reader by
 * closing the reading side of the socket.
 */
#include "platform/windows/x11/screen_window.h"

#include <sys/socket.h>

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "platform/system/program.h"
#include "platform/system/thread_name.h"
#include "platform/text.h"

namespace platform::x11 {
namespace {

constexpr std::uint32_t kEvents = XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY |
                                  XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_BUTTON_PRESS |
                                  XCB_EVENT_MASK_BUTTON_RELEASE;
// A child that always listened to the keys would get them whenever the mouse lies over it, also those that
// are typed into a field beside it.
constexpr std::uint32_t kChildEvents = kEvents | XCB_EVENT_MASK_FOCUS_CHANGE;
constexpr std::uint32_t kTopLevelEvents = kEvents | XCB_EVENT_MASK_KEY_PRESS;

// Its highest bit only says that another client made the event.
std::uint8_t TypeOf(const xcb_generic_event_t& event) { return event.response_type & 0x7F; }

template <typename Event>
Event As(const xcb_generic_event_t& event) {
  return Load<Event>(reinterpret_cast<const std::uint8_t*>(&event));
}

// X refuses a width or height of zero, and its coordinates are signed 16-bit numbers: {0, 40000}
// becomes {1, 32767}.
Size AllowedSize(Size size) {
  return {std::clamp(size.width, 1, INT16_MAX), std::clamp(size.height, 1, INT16_MAX)};
}

}  // namespace

ScreenWindow::ScreenWindow(const TopLevel& place, Observer& observer)
    : observer_(observer), first_size_(AllowedSize(place.size)) {
  // Tells the window manager to ask by message when the user closes the window; without it, it
  // would cut the connection. This, the class and the title are set before Start, since a window
  // manager looks at them when the window is shown.
  xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, id_, connection_.Atom("WM_PROTOCOLS"),
                      XCB_ATOM_ATOM, 8 * sizeof close_request_, 1, &close_request_);
  NameProgram();
  SetTitle(place.title);
  Start();
}

// FollowParent runs in the initialiser and needs the connection and parent_, so both have to be
// declared before first_size_.
ScreenWindow::ScreenWindow(const ChildOf& place, Observer& observer)
    : observer_(observer), parent_(place.x11_window), first_size_(FollowParent()) {
  Start();
}

ScreenWindow::~ScreenWindow() {
  // xcb_wait_for_event then returns null and ReadEvents leaves its loop. It still reports a last
  // WM_CLOSE, so the observer must be alive until the join is over.
  shutdown(xcb_get_file_descriptor(connection_), SHUT_RD);  // wakes the reader
  reader_.join();
}

// Asks for word of the parent's new sizes, and then answers the present one.
Size ScreenWindow::FollowParent() const {
  const std::uint32_t events = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
  // The order matters: a new size that comes between the two requests is in the answer, and later
  // ones arrive as events. The other way round, one could be lost.
  xcb_change_window_attributes(connection_, parent_, XCB_CW_EVENT_MASK, &events);
  const auto geometry = connection_.Await(xcb_get_geometry_reply, xcb_get_geometry(connection_, parent_));
  if (!geometry) throw std::runtime_error("The display has no window 0x" + Hex(parent_, 1));
  return {geometry->width, geometry->height};
}

// With colours of its own it fits into a parent of any depth. Without a background it never flickers.
xcb_window_t ScreenWindow::Create() const {
  const xcb_window_t root = connection_.screen().root;
  const xcb_colormap_t colors = xcb_generate_id(connection_);
  xcb_create_colormap(connection_, XCB_COLORMAP_ALLOC_NONE, colors, root, connection_.visual());
  const std::uint32_t names = XCB_CW_BORDER_PIXEL | XCB_CW_BIT_GRAVITY | XCB_CW_EVENT_MASK | XCB_CW_COLORMAP;
  // The server reads the values in the order of their bits in the mask, from the lowest up, not in
  // the order the names are written. The border pixel must be given although the border is 0 wide:
  // taken over from a parent of another depth, it would make the request fail. The gravity keeps
  // the old picture at the top left while the window changes size.
  const std::uint32_t values[] = {kBlack, XCB_GRAVITY_NORTH_WEST, parent_ ? kChildEvents : kTopLevelEvents,
                                  colors};
  const xcb_window_t id = xcb_generate_id(connection_);
  const auto made = xcb_create_window_checked(
      connection_, Connection::kDepth, id, parent_ ? parent_ : root, 0, 0, first_size_.width,
      first_size_.height, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, connection_.visual(), names, values);
  if (!connection_.Succeeds(made)) throw std::runtime_error("The display refuses the window");
  return id;
}

// By this a desktop groups the windows of a program, and finds its icon.
void ScreenWindow::NameProgram() const {
  const std::string name = std::filesystem::path(ProgramPath()).filename();
  // The property is two strings, each with its closing zero. For a program named platform_test
  // that makes 28 bytes.
  const std::string instance_and_class = name + '\0' + name + '\0';
  xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, id_, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8,
                      instance_and_class.size(), instance_and_class.data());
}

// Must come last in a constructor, as the reader uses the other members at once. Events that
// arrive before the thread runs wait in the connection.
void ScreenWindow::Start() {
  SetVisible(true);
  reader_ = std::thread(&ScreenWindow::ReadEvents, this);
}

Size ScreenWindow::ScreenSize() const {
  return {connection_.screen().width_in_pixels, connection_.screen().height_in_pixels};
}

bool ScreenWindow::HasFocus() const {
  const auto focus = connection_.Await(xcb_get_input_focus_reply, xcb_get_input_focus(connection_));
  return focus && focus->focus == id_;
}

Point ScreenWindow::Origin() const {
  const auto place =
      connection_.Await(xcb_translate_coordinates_reply,
                        xcb_translate_coordinates(connection_, id_, connection_.screen().root, 0, 0));
  // Without a reply, as on a broken connection, the origin is reported as {0, 0}.
  return place ? Point{place->dst_x, place->dst_y} : Point();
}

// Ends full screen too. A window manager lets no program resize such a window.
void ScreenWindow::Unmaximize() const {
  constexpr std::uint32_t kRemove = 0;
  xcb_client_message_event_t request{};
  request.response_type = XCB_CLIENT_MESSAGE;
  request.format = 32;
  request.window = id_;
  request.type = connection_.Atom("_NET_WM_STATE");
  for (const auto* state :
       {"_NET_WM_STATE_FULLSCREEN", "_NET_WM_STATE_MAXIMIZED_VERT", "_NET_WM_STATE_MAXIMIZED_HORZ"}) {
    request.data = {.data32 = {kRemove, connection_.Atom(state)}};
    // The request goes to the root window with these two masks because that is where a window
    // manager listens. Each state gets a message of its own.
    xcb_send_event(connection_, false, connection_.screen().root,
                   XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char*>(&request));
  }
}

void ScreenWindow::Resize(Size size) const {
  // A child is not the window manager's business. For it this is also called by the reader, from
  // Handle, when the parent has a new size.
  if (!parent_) Unmaximize();
  const auto [width, height] = AllowedSize(size);
  const std::int32_t values[] = {width, height};
  xcb_configure_window(connection_, id_, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values);
  xcb_flush(connection_);
}

void ScreenWindow::SetTitle(const std::string& title) const {
  const xcb_atom_t type = connection_.Atom("UTF8_STRING");
  // Older programs read the first name and newer ones the second, so both carry the same text.
  for (const xcb_atom_t name : {xcb_atom_t{XCB_ATOM_WM_NAME}, connection_.Atom("_NET_WM_NAME")}) {
    xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, id_, name, type, 8, title.size(), title.data());
  }
  xcb_flush(connection_);
}

void ScreenWindow::SetVisible(bool visible) const {
  visible ? xcb_map_window(connection_, id_) : xcb_unmap_window(connection_, id_);
  xcb_flush(connection_);
}

void ScreenWindow::MovePointer(Point screen_point) const {
  // Without a source window the pointer moves wherever it was before. The protocol has 16 bits for
  // each coordinate.
  xcb_warp_pointer(connection_, XCB_NONE, connection_.screen().root, 0, 0, 0, 0,
                   Truncate<std::int16_t>(screen_point.x), Truncate<std::int16_t>(screen_point.y));
  xcb_flush(connection_);
}

void ScreenWindow::ReadEvents() {
  NameThread("dicom-events");
  while (Owned<xcb_generic_event_t> event{xcb_wait_for_event(connection_)}) {
    try {
      // Takes everything that is already queued before CatchUp speaks. If six new sizes wait, each
      // replaces the one before it in new_size_, and OnResized is called once, with the sixth.
      for (; event; event.reset(xcb_poll_for_event(connection_))) Handle(*event);
      CatchUp();
    } catch (const std::bad_alloc&) {
      // The window stays as it was.
    }
  }
  // Reached when the connection has ended, be it through the server or the destructor.
  Tell(Message{.number = WM_CLOSE});
}

// The steps of a drag pile up while a large picture grows. Only the last size counts, and is shown once.
void ScreenWindow::CatchUp() {
  // The size goes first, so that the exposure is answered with a picture of the new size. Both
  // notes are cleared before the call, so an observer that throws isn't told the same again.
  if (const auto size = std::exchange(new_size_, std::nullopt)) observer_.OnResized(*size);
  if (std::exchange(is_exposed_, false)) observer_.OnExposed();
}

void ScreenWindow::Handle(const xcb_generic_event_t& event) {
  // Other events match no case and are dropped. So are the errors of unchecked requests, which
  // come through the same queue with type 0.
  switch (TypeOf(event)) {
    case XCB_EXPOSE:
      is_exposed_ = true;
      return;
    case XCB_CONFIGURE_NOTIFY: {
      const auto changed = As<xcb_configure_notify_event_t>(event);
      const Size size = {changed.width, changed.height};
      // Any other window here is the parent, whose events FollowParent asked for. Resizing ours
      // brings a second event, with our own id, and that one is reported.
      if (changed.window != id_) return Resize(size);
      new_size_ = size;
      return;
    }
    case XCB_DESTROY_NOTIFY:
      // The end of a parent destroys its children, so a child hears of its own end here. The
      // parent's event carries another id and is passed over.
      if (As<xcb_destroy_notify_event_t>(event).window == id_) Tell(Message{.number = WM_CLOSE});
      return;
    case XCB_CLIENT_MESSAGE:
      if (As<xcb_client_message_event_t>(event).data.data32[0] == close_request_)
        Tell(Message{.number = WM_CLOSE});
      return;
    case XCB_FOCUS_IN:
      // With this detail the parent has the focus and the mouse merely lies over the child, so the
      // keys stay with the parent. A top-level window gets no focus events, for it didn't ask for
      // them.
      return ListenToKeys(As<xcb_focus_in_event_t>(event).detail != XCB_NOTIFY_DETAIL_POINTER);
    case XCB_FOCUS_OUT:
      return ListenToKeys(false);
    case XCB_MAPPING_NOTIFY:
      return input_.ReadKeyboard();
    case XCB_KEY_PRESS:
      return Tell(input_.Typed(As<xcb_key_press_event_t>(event)));
    case XCB_MOTION_NOTIFY:
    case XCB_BUTTON_PRESS:
    case XCB_BUTTON_RELEASE:
      CatchUp();  // its place counts in the new size
      return HandleMouse(event);
  }
}

void ScreenWindow::HandleMouse(const xcb_generic_event_t& event) {
  const auto mouse = As<xcb_button_press_event_t>(event);  // a motion is laid out alike
  // The position is told before the message, and also for buttons that Input has no use for.
  observer_.OnMouseAt({mouse.root_x, mouse.root_y});
  if (TypeOf(event) == XCB_MOTION_NOTIFY) return Tell(input_.Moved(mouse));
  if (TypeOf(event) == XCB_BUTTON_RELEASE) return Tell(input_.Released(mouse));
  Tell(input_.Pressed(mouse));
}

void ScreenWindow::ListenToKeys(bool listen) const {
  // The new mask replaces the old one whole, so the other events have to be named again.
  const std::uint32_t events = listen ? kChildEvents | XCB_EVENT_MASK_KEY_PRESS : kChildEvents;
  xcb_change_window_attributes(connection_, id_, XCB_CW_EVENT_MASK, &events);
  xcb_flush(connection_);
}

void ScreenWindow::Tell(const std::optional<Message>& message) {
  if (message) observer_.OnMessage(*message);
}

}  // namespace platform::x11
