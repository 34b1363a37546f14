#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "platform/windows/window.h"

namespace host {

struct WindowStyle {
  platform::Size size = {1024, 768};  // of the client area
  bool on_screen = true;
  bool trace = false;  // prints every message
};

// A window that remembers what it was last told.
class HostWindow {
 public:
  struct Parameters {
    std::int32_t wparam = 0;
    std::int32_t lparam = 0;
  };

  // `procedure` sees each message after that, and may be empty. Throws when the screen gives no window.
  HostWindow(const WindowStyle& style, const std::string& title, platform::Window::Procedure procedure);

  platform::WindowHandle handle() const { return window_.handle(); }
  bool HasFocus() const { return window_.HasFocus(); }
  platform::Size size() const { return platform::ClientRect(handle())->size(); }
  void Resize(platform::Size size) { window_.Resize(size); }
  void SetTitle(const std::string& title) { window_.SetTitle(title); }
  void SetVisible(bool visible) { window_.SetVisible(visible); }
  // As PNG, and the last record of that kind. Both throw when that fails; an older file then stays.
  void SavePicture(const std::string& path) const;
  void SaveRecord(platform::MessageNumber kind, const std::string& path) const;

  // Zeros, or null, before the first.
  Parameters LastNotice(platform::MessageNumber number) const;
  const std::vector<std::uint8_t>* LastRecord(platform::MessageNumber kind) const;
  // Whether such a message or record has come since this was last asked.
  bool TakeArrival(platform::MessageNumber number) { return arrivals_.erase(number.value) > 0; }
  std::int64_t message_count() const { return message_count_; }

 private:
  platform::LParam Receive(const platform::Message& message);

  const bool trace_;
  const platform::Window::Procedure procedure_;
  std::map<std::uint32_t, Parameters> notices_;
  std::map<std::uint32_t, std::vector<std::uint8_t>> records_;
  std::set<std::uint32_t> arrivals_;
  std::int64_t message_count_ = 0;
  platform::Window window_;
};

// Serves this thread's windows until `is_done`, which it asks after every message. False when the time is
// over.
bool PumpUntil(const std::function<bool()>& is_done, std::chrono::milliseconds limit);

}  // namespace host
