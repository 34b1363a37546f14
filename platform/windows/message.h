// What threads and windows say to each other: a number, two parameters, and perhaps an object.
#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <type_traits>

#include "platform/geometry.h"

namespace platform {

// 0 is nobody. Neither is given out again before four billion others.
using ThreadId = std::uint32_t;
using WindowHandle = std::uint32_t;

// Wide enough for a pointer. Numbers travel in the low 32 bits.
using WParam = std::uintptr_t;
using LParam = std::intptr_t;

// Every receiver has an enumeration of its own for what it is told. Each of them converts to this.
struct MessageNumber {
  constexpr MessageNumber(std::uint32_t number = 0) : value(number) {}
  template <typename Enum>
  requires std::is_enum_v<Enum>
  constexpr MessageNumber(Enum number) : value(static_cast<std::uint32_t>(number)) {}

  std::uint32_t value;
};

inline constexpr std::uint32_t WM_QUIT = 0x12;

// The base of whatever travels with a message. It ends with the message, unless the receiver takes it.
class MessageObject {
 public:
  virtual ~MessageObject() = default;
};

struct Message {
  bool Is(MessageNumber other) const { return number == other.value; }

  // Null when the message carries no `T`.
  template <std::derived_from<MessageObject> T>
  T* ObjectAs() const {
    return dynamic_cast<T*>(object.get());
  }

  WindowHandle window = 0;  // 0 in a message to a thread
  std::uint32_t number = 0;
  WParam wparam = 0;
  LParam lparam = 0;
  std::unique_ptr<MessageObject> object = nullptr;
};

// Two numbers of 16 bits in one parameter.
constexpr std::uint32_t PackWords(std::uint32_t low, std::uint32_t high) {
  return (low & 0xFFFF) | high << 16;
}
constexpr std::uint16_t LowWord(WParam packed) { return packed & 0xFFFF; }
constexpr std::uint16_t HighWord(WParam packed) { return packed >> 16 & 0xFFFF; }

// x is the low word and y the high one, each with its sign.
constexpr std::uint32_t PackPoint(Point point) { return PackWords(point.x, point.y); }
constexpr Point UnpackPoint(WParam packed) {
  return {static_cast<std::int16_t>(LowWord(packed)), static_cast<std::int16_t>(HighWord(packed))};
}

}  // namespace platform
