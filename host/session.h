#pragma once

#include <deque>
#include <string>

#include "host/coupling.h"
#include "host/options.h"
#include "host/viewer.h"

namespace host {

// The viewers of one run of the program, and the two ways of driving them: by keys, and by a list of steps.
class Session {
 public:
  // Loads and attaches. Throws when there is nothing to show.
  explicit Session(const Options& options);
  ~Session();

  // Until the user closes a viewer's window.
  void Interact();
  // One step, or several joined by "and", to the last paint. Throws when one fails.
  void Run(const std::string& line);

  // For the steps: the viewer that they address.
  Viewer& viewer() { return *addressed_; }
  // These two throw when there is no such viewer, or no second one.
  void Address(std::int64_t index);
  Coupling& coupling();
  // Of the addressed viewer; 0 when it has no partner.
  platform::WindowHandle PartnersInbox() { return coupling_ ? coupling_->PartnersInbox(*addressed_) : 0; }
  // Until no viewer has anything left to do.
  void Settle();
  // Closes all viewers, whatever they are doing. False when one of them doesn't stop.
  bool Quit();
  bool has_quit() const { return has_quit_; }

 private:
  void AddViewer(Series series, const WindowStyle& style);
  platform::LParam Receive(Viewer& viewer, const platform::Message& message);
  platform::LParam ReceiveInFusionWindow(const platform::Message& message);
  void Couple(const WindowStyle& style);
  void Address(Viewer& viewer);
  void Press(Viewer& viewer, std::uint32_t key);
  void RunWaiting();

  std::optional<Coupling> coupling_;  // first: a closing viewer still asks for it
  std::deque<Viewer> viewers_;
  Viewer* addressed_ = nullptr;
  // What the user has asked for while a step was running, or before all viewers were open.
  std::deque<std::function<void()>> waiting_;
  bool is_busy_ = true;
  bool has_quit_ = false;
};

}  // namespace host
