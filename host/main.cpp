// A host of the engine: it makes windows, passes on their input, and posts commands. All else is the
// engine's.
#include "host/failure.h"
#include "host/session.h"
#include "host/steps/table.h"

namespace host {
namespace {

void RunSteps(Session& session, const std::vector<std::string>& steps) {
  for (const std::string& step : steps) {
    if (session.has_quit()) return;
    if (step != "-") {
      session.Run(step);
    } else {
      for (std::string line; !session.has_quit() && std::getline(std::cin, line);) session.Run(line);
    }
  }
}

void Main(const Options& options) {
  if (options.help) {
    std::cout << Options::Usage();
    return PrintSteps();
  }
  Session session(options);
  options.steps.empty() ? session.Interact() : RunSteps(session, options.steps);
}

}  // namespace
}  // namespace host

int main(int count, char** words) try {
  host::Main(host::Options::Parse({words + 1, words + count}));
  return 0;
} catch (const std::exception& failure) {
  host::Warn(failure.what());
  return 1;
}
