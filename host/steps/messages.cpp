// Steps in the numbers of include/engine/, for whatever has no name of its own.
#include "host/steps/table.h"
#include "platform/system/file_system.h"

namespace host {
namespace {

constexpr std::chrono::seconds kPatience{20};

// Lets a step name the viewer's window, whose handle can't be known beforehand. Any other word
// must be an integer or "a|b".
std::int64_t Parameter(Session& session, Arguments& words) {
  return words.Take("window") ? session.viewer().window().handle() : words.Integer();
}

void Post(Session& session, Arguments& words) {
  const std::uint32_t number = words.Integer();
  // Read in a statement of its own, because the order in which a call evaluates its arguments
  // isn't fixed.
  const platform::WParam wparam = Parameter(session, words);
  session.viewer().Post(number, wparam, Parameter(session, words));
}

void HandRecord(Session& session, Arguments& words) {
  const std::uint32_t kind = words.Integer();
  const std::string path = words.Word();
  const auto record = platform::ReadWholeFile(path);
  if (!record) throw Failure(path + " can't be read");
  const platform::WParam wparam = words.IsEmpty() ? 0 : Parameter(session, words);
  // A refusal doesn't fail the step: the answer is only printed, as 1 or 0.
  const bool taken = session.viewer().Hand(kind, platform::AsBytes(*record), wparam);
  std::cout << taken << std::endl;
}

void Wait(Session& session, Arguments& words) {
  const std::uint32_t number = words.Integer();
  // TakeArrival() uses up the arrival, so a message that came earlier ends one wait at once, and
  // the next wait needs a new one.
  const auto has_come = [&] { return session.viewer().window().TakeArrival(number); };
  if (!PumpUntil(has_come, kPatience)) throw Failure("it hasn't come");
}

void Keep(Session& session, Arguments& words) {
  const std::uint32_t kind = words.Integer();
  // The path is all that is left, so single blanks in it need no quotes.
  session.viewer().window().SaveRecord(kind, words.Rest());
}

}  // namespace

Steps MessageSteps() {
  return {
      {"post", "NUMBER WPARAM LPARAM", "to the listener", Post},
      {"command", "KIND FILE [WPARAM]",
       "hands the file's bytes to the engine as a record, and prints the answer", HandRecord},
      {"wait", "NUMBER", "for such a message or record, unless one has come since the last wait for it",
       Wait},
      {"keep", "KIND FILE", "saves the last record of that kind", Keep},
  };
}

}  // namespace host
