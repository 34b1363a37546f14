// What a window is told by the screen, and by other threads.
#pragma once

#include <cstdint>

#include "platform/bytes.h"
#include "platform/windows/message.h"

namespace platform {

inline constexpr std::uint32_t WM_SIZE = 0x05;      // lParam: the new width and height, as words
inline constexpr std::uint32_t WM_PAINT = 0x0F;     // it was uncovered, and shows its surface again
inline constexpr std::uint32_t WM_CLOSE = 0x10;     // the user wants it closed, or its place is gone
inline constexpr std::uint32_t WM_COPYDATA = 0x4A;  // see `CopyData`
inline constexpr std::uint32_t WM_KEYDOWN =
    0x100;  // wParam: a Latin-1 character or a `Key`; lParam: key state

// wParam is the key state after the event, and lParam the packed point, in the client area's coordinates.
inline constexpr std::uint32_t WM_MOUSEMOVE = 0x200;
inline constexpr std::uint32_t WM_LBUTTONDOWN = 0x201;
inline constexpr std::uint32_t WM_LBUTTONUP = 0x202;
inline constexpr std::uint32_t WM_LBUTTONDBLCLK = 0x203;  // in place of the second WM_LBUTTONDOWN
inline constexpr std::uint32_t WM_RBUTTONDOWN = 0x204;
inline constexpr std::uint32_t WM_RBUTTONUP = 0x205;
inline constexpr std::uint32_t WM_MBUTTONDOWN = 0x207;
inline constexpr std::uint32_t WM_MBUTTONUP = 0x208;
inline constexpr std::uint32_t WM_MOUSEWHEEL = 0x20A;  // the high word of wParam is the turn, with its sign

// One notch, away from the user.
inline constexpr std::int32_t kWheelStep = 120;

// The bits of a key state.
inline constexpr std::uint32_t kLeftButton = 1;
inline constexpr std::uint32_t kRightButton = 2;
inline constexpr std::uint32_t kShiftKey = 4;
inline constexpr std::uint32_t kControlKey = 8;
inline constexpr std::uint32_t kMiddleButton = 16;

// Keys without a character. These, and the ones that have no name here, are X11 key symbols.
enum Key : std::uint32_t {
  kBackspaceKey = 0xFF08,
  kTabKey = 0xFF09,
  kEnterKey = 0xFF0D,
  kEscapeKey = 0xFF1B,
  kHomeKey = 0xFF50,
  kLeftKey = 0xFF51,
  kUpKey = 0xFF52,
  kRightKey = 0xFF53,
  kDownKey = 0xFF54,
  kPageUpKey = 0xFF55,
  kPageDownKey = 0xFF56,
  kEndKey = 0xFF57,
  kDeleteKey = 0xFFFF,
};

// What the lParam of WM_COPYDATA points to. It lives, with its bytes, only until the procedure returns.
struct CopyData {
  static const CopyData& Of(const Message& message) {
    return *reinterpret_cast<const CopyData*>(message.lparam);
  }

  std::uintptr_t kind = 0;
  Bytes bytes;
};

}  // namespace platform
