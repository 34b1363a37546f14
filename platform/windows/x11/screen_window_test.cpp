/*
 * Tests windows against an X server of their own, with outside programs in the part of user and
 * desktop: xdotool moves the mouse and types, xwd takes screenshots, setxkbmap changes the layout.
 * What was painted is judged by the pixels on the screen, and input by the messages that arrive.
 * Most steps wait for a message before they go on, since the window's events come from another
 * thread. Each test starts its server before its windows.
 */
#include <gtest/gtest.h>

#include <csignal>

#include "platform/windows/window.h"
#include "tests/command.h"
#include "tests/x_server.h"

namespace platform {
namespace {

constexpr char kScreen[] = "-screen 0 640x480x24";
// At four bytes a pixel this makes 481,200 bytes, so over the wire it takes two strips.
constexpr Size kSize = {401, 300};  // padded rows, and more than one request holds

std::string Xdotool(const std::string& words) { return OutputOf("xdotool " + words); }

// The third part tells blocks of 256 pixels apart: 9 at {0, 0}, 10 at {300, 0}, 11 at {0, 256}, 12
// at {300, 256}. As it is at least 9, a black pixel never passes for the pattern.
Color Pattern(Point p) { return MakeColor(p.x, p.y, p.x / 256 + p.y / 256 * 2 + 9); }

void PaintPattern(const Canvas& canvas) {
  for (int y = 0; y < canvas.size().height; ++y) {
    for (int x = 0; x < canvas.size().width; ++x) canvas.Fill(Rect::At({x, y}, {1, 1}), Pattern({x, y}));
  }
}

// The pixels of the window's place that aren't the pattern's, in a screenshot that `xwd` takes.
int WrongPixels(const Window& window) {
  const Point origin = ClientToScreen(window.handle(), {});  // answered after all that was painted is shown
  const std::string shot = OutputOf("xwd -root -silent");
  const Bytes bytes = AsBytes(shot);
  const auto field = [&](int at) { return Load<std::uint32_t>(&bytes[at], std::endian::big); };
  // The pixels begin after the header, whose size is its first field, and a colour table with 12
  // bytes an entry. Rows are `stride` bytes apart, which may be more than their pixels take.
  const std::size_t first = field(0) + 12 * field(76), pixel_size = field(44) / 8, stride = field(48);
  const bool red_first = field(28) == 1;
  const Size size = ClientRect(window.handle())->size();
  int wrong = 0;
  for (int y = 0; y < size.height; ++y) {
    for (int x = 0; x < size.width; ++x) {
      const Bytes p =
          bytes.subspan(first + (origin.y + y) * stride + (origin.x + x) * pixel_size, pixel_size);
      // With red first, the unused byte of a four-byte pixel stands in front, so the colours are
      // counted from the end. Else blue comes first and the unused byte last.
      const Color color =
          red_first ? MakeColor(p.end()[-3], p.end()[-2], p.end()[-1]) : MakeColor(p[2], p[1], p[0]);
      wrong += color != Pattern({x, y});
    }
  }
  return wrong;
}

// The next message of a number for a window; those before it are dropped.
Message Await(const Window& window, std::uint32_t number) {
  // Waits must be written in the order in which the messages come, because whatever is skipped
  // here can't be awaited later.
  while (true) {
    Message message = NextMessage().value();
    if (message.window == window.handle() && message.Is(number)) return message;
  }
}

void ExpectInput(const Window& window) {
  constexpr LParam kAt = PackPoint({20, 10});
  // The cases build on each other, since buttons and keys stay down from one to the next: the left
  // button pressed in the third is still held in the fourth, and its release in the fifth leaves
  // the right one. The third also shows that a press right after a double click is a plain one.
  // The last drags from 20 by -25 to -5, outside the window, and the release must still arrive
  // there.
  const struct {
    const char* action;
    std::uint32_t number;
    WParam wparam;
    LParam lparam;
  } cases[] = {
      {"", WM_MOUSEMOVE, 0, kAt},
      {"click --repeat 2 --delay 0 1", WM_LBUTTONDBLCLK, kLeftButton, kAt},
      {"keydown ctrl mousedown 1", WM_LBUTTONDOWN, kLeftButton | kControlKey, kAt},
      {"keyup ctrl mousedown 3", WM_RBUTTONDOWN, kLeftButton | kRightButton, kAt},
      {"mouseup 1", WM_LBUTTONUP, kRightButton, kAt},
      {"mouseup 3 click 2", WM_MBUTTONDOWN, kMiddleButton, kAt},
      {"click 5", WM_MOUSEWHEEL, 0xFF880000, kAt},
      {"keydown ctrl click 4 keyup ctrl", WM_MOUSEWHEEL, 0x00780008, kAt},
      {"key h", WM_KEYDOWN, 'h', 0},
      {"key plus", WM_KEYDOWN, '+', kShiftKey},
      {"key Next", WM_KEYDOWN, kPageDownKey, 0},
      {"mousedown 1 mousemove_relative -- -25 0 mouseup 1", WM_LBUTTONUP, 0, PackPoint({-5, 10})},
  };
  const Point at = ClientToScreen(window.handle(), {20, 10});
  // The first case has no action of its own and checks the message of this move.
  Xdotool("mousemove " + std::to_string(at.x) + ' ' + std::to_string(at.y));
  for (const auto& c : cases) {
    SCOPED_TRACE(c.action);
    Xdotool(c.action);
    const Message message = Await(window, c.number);
    EXPECT_EQ(message.wparam, c.wparam);
    EXPECT_EQ(message.lparam, c.lparam);
  }
  EXPECT_EQ(ScreenToClient(window.handle(), CursorPosition()), (Point{-5, 10}));
}

TEST(ScreenWindow, ShowsItsPictureAgainWhenUncoveredOrResized) {
  // The second round runs without shared memory, so both ways of the presenter are tested.
  for (const std::string options : {"", " -extension MIT-SHM"}) {
    SCOPED_TRACE(options);
    const XServer server(kScreen + options);
    Window window(TopLevel{kSize, "first"}, {});
    ASSERT_EQ(window.error_text(), "");
    PaintWindow(window.handle(), PaintPattern);
    Await(window, WM_PAINT);
    EXPECT_EQ(WrongPixels(window), 0);

    std::optional<Window> cover(std::in_place, TopLevel{{50, 50}, ""}, nullptr);
    Await(*cover, WM_PAINT);
    // The cover lies wholly over the window, and none of its 2,500 pixels may look like the
    // pattern.
    EXPECT_EQ(WrongPixels(window), 50 * 50);
    cover.reset();
    Await(window, WM_PAINT);
    EXPECT_EQ(WrongPixels(window), 0);

    window.SetVisible(false);
    // While the window is hidden, none of the 401 * 300 = 120,300 pixels may match.
    EXPECT_EQ(WrongPixels(window), kSize.Area());
    window.SetVisible(true);
    Await(window, WM_PAINT);
    EXPECT_EQ(WrongPixels(window), 0);

    // The larger picture needs 960,000 bytes instead of 481,200, so in the first round the shared
    // memory has to be replaced as well.
    window.Resize({600, 400});
    EXPECT_EQ(Await(window, WM_SIZE).lparam, PackWords(600, 400));
    PaintWindow(window.handle(), PaintPattern);
    EXPECT_EQ(WrongPixels(window), 0);
  }
}

TEST(ScreenWindow, PassesOverSizesThatAreOutOfDate) {
  const XServer server(kScreen);
  const Window window(TopLevel{kSize, ""}, {});
  const std::string id = std::to_string(window.X11Id());
  Await(window, WM_PAINT);
  PaintWindow(window.handle(), [&](const Canvas&) {  // meanwhile they pile up
    for (const std::string width : {"100", "110", "120", "130", "140", "150"})
      Xdotool("windowsize --sync " + id + ' ' + width + " 90");
  });
  int count = 1;
  while (Await(window, WM_SIZE).lparam != PackWords(150, 90)) ++count;
  // Six sizes may give two messages at most: one for a size taken up before the others had piled
  // up, and one for the last. The count includes the message that ends the loop.
  EXPECT_LE(count, 2);
}

TEST(ScreenWindow, TakesMouseAndKeys) {
  const XServer server(kScreen);
  Window window(TopLevel{kSize, "first"}, {});
  const std::string id = std::to_string(window.X11Id());
  window.SetTitle("second");
  Await(window, WM_PAINT);
  Xdotool("windowmove " + id + " 30 40");
  // The window's corner is at {30, 40}, so {1, 2} inside it is {31, 42} on the screen.
  EXPECT_EQ(ClientToScreen(window.handle(), {1, 2}), (Point{31, 42}));
  EXPECT_EQ(Xdotool("getwindowname " + id), "second\n");
  EXPECT_EQ(ScreenSize(window.handle()), (Size{640, 480}));
  EXPECT_EQ(Xdotool("search --class platform_test"), id + '\n');
  ExpectInput(window);

  SetCursorPosition({100, 200});
  // Setting the cursor moves the real pointer, and the message gives the place within the window:
  // 100 - 30 and 200 - 40.
  EXPECT_EQ(UnpackPoint(Await(window, WM_MOUSEMOVE).lparam), (Point{70, 160}));
  EXPECT_TRUE(Xdotool("getmouselocation").starts_with("x:100 y:200 "));
}

TEST(ScreenWindow, TakesTheCharactersOfAltGr) {
  const XServer server(kScreen);
  Xdotool("key space");  // its keyboard comes with the first key, and would bring its own layout
  ASSERT_EQ(OutputOf("setxkbmap de"), "");
  const Window window(TopLevel{kSize, ""}, {});
  Await(window, WM_PAINT);
  // On the German layout all three characters are on one key: with AltGr, plain, and with Shift.
  // The presses of AltGr and Shift must give no messages, or the first comparison would already
  // meet the wrong one.
  Xdotool("mousemove 9 9 key bracketleft 8 parenleft");
  for (const WParam character : {'[', '8', '('}) EXPECT_EQ(Await(window, WM_KEYDOWN).wparam, character);
}

TEST(ScreenWindow, FillsAndFollowsAParent) {
  const XServer server(kScreen);
  std::optional<Window> parent(std::in_place, TopLevel{{90, 60}, ""}, nullptr);
  const std::string id = std::to_string(parent->X11Id());
  const Window child(ChildOf{parent->X11Id()}, {});
  EXPECT_EQ(ClientRect(child.handle()), (Rect{0, 0, 90, 60}));
  Xdotool("windowmove " + id + " 30 40 windowsize " + id + " 200 100");
  // The child was never resized itself; it takes the size from its parent's event.
  EXPECT_EQ(Await(child, WM_SIZE).lparam, PackWords(200, 100));
  PaintWindow(child.handle(), PaintPattern);
  EXPECT_EQ(WrongPixels(child), 0);

  // Neither the mouse over it nor a click takes the keys from the parent.
  Xdotool("windowfocus " + id + " mousemove 60 60 click 3");
  // The mouse is over the child, which gets the click, while the focus and so the key stay with
  // the parent.
  Await(child, WM_RBUTTONUP);
  Xdotool("key a");
  EXPECT_EQ(Await(*parent, WM_KEYDOWN).wparam, 'a');
  Xdotool("windowfocus " + std::to_string(child.X11Id()));
  ExpectInput(child);

  // This destroys the child's window on the server too. The child object lives on, and painting
  // must still report success.
  parent.reset();
  Await(child, WM_CLOSE);
  EXPECT_TRUE(PaintWindow(child.handle(), PaintPattern));
  EXPECT_EQ(Window(ChildOf{0x123}, {}).error_text(), "The display has no window 0x123");
}

TEST(ScreenWindow, OutlivesItsDisplay) {
  std::optional<XServer> server(std::in_place, kScreen);
  const Window window(TopLevel{kSize, ""}, {});
  // Would end the test if the connection hadn't set the signal to be ignored.
  std::raise(SIGPIPE);  // as a request does that meets the server's end
  server.reset();
  Await(window, WM_CLOSE);
  EXPECT_TRUE(PaintWindow(window.handle(), PaintPattern));

  const Window without(TopLevel{kSize, ""}, {});
  // A window that can't be made has the handle 0 and gives the reason as text.
  EXPECT_EQ(without.handle(), 0u);
  EXPECT_EQ(without.error_text(), "No display: DISPLAY is not set");
}

}  // namespace
}  // namespace platform
