#pragma once

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <functional>
#include <system_error>

// A copy of the test's process that runs up to a chosen point and stands there until it is killed.
// Make it before the test starts threads, or opens what the two are to open each for itself.
class ChildProcess {
 public:
  // Returns when `work` has called `Stand`, or has ended.
  explicit ChildProcess(const std::function<void()>& work) : id_(fork()) {
    if (id_ < 0) throw std::system_error(errno, std::generic_category(), "fork");
    if (id_ == 0) {
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      [&]() noexcept { work(); }();
      _exit(0);
    }
    int status = 0;
    waitpid(id_, &status, WUNTRACED);
    standing_ = WIFSTOPPED(status);
  }
  ChildProcess(const ChildProcess&) = delete;
  ChildProcess& operator=(const ChildProcess&) = delete;
  ~ChildProcess() { Kill(); }

  static void Stand() { raise(SIGSTOP); }
  bool IsStanding() const { return standing_; }

  // As a crash would: no destructor runs.
  void Kill() {
    if (!standing_) return;
    kill(id_, SIGKILL);
    waitpid(id_, nullptr, 0);
    standing_ = false;
  }

 private:
  pid_t id_;
  bool standing_ = false;
};
