/*
 * Runs Xvfb as a child process, waits until a pipe brings its display number, and ends and reaps
 * it in the destructor.
 */
#pragma once

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <stdexcept>
#include <string>

// An X server without a monitor, which $DISPLAY names while it lives.
class XServer {
 public:
  explicit XServer(const std::string& options) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("no pipe");
    // With exec the server replaces the shell under the same process id, so SIGTERM to id_ reaches
    // it.
    const std::string command = "exec Xvfb -noreset -nolisten tcp -displayfd 1 " + options + " 2>/dev/null";
    id_ = fork();
    if (id_ == 0) {
      prctl(PR_SET_PDEATHSIG, SIGTERM);
      dup2(ends[1], STDOUT_FILENO);
      execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
      _exit(1);
    }
    // If this copy stayed open, the read below would never meet the end of the pipe when the
    // server exits early.
    close(ends[1]);
    std::string display = ":";  // it tells its number when it is ready
    for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';) display += digit;
    close(ends[0]);
    if (display == ":") throw std::runtime_error("Xvfb doesn't start");
    setenv("DISPLAY", display.c_str(), true);
  }
  XServer(const XServer&) = delete;
  XServer& operator=(const XServer&) = delete;
  ~XServer() {
    unsetenv("DISPLAY");
    kill(id_, SIGTERM);
    waitpid(id_, nullptr, 0);
  }

 private:
  pid_t id_;
};
