/*
 * Turns a step into one line of readable text, by visiting the variant with an overload for each
 * kind of step.
 */
#include "tests/random_host/script.h"

#include <sstream>

#include "platform/text.h"

namespace random_host {
namespace {

constexpr std::size_t kBytesShown = 64;

std::ostream& operator<<(std::ostream& out, const Parameter& parameter) {
  // In the order of Place, whose values serve as index.
  constexpr const char* kPlaces[] = {"view", "secondary", "inbox", "partner's inbox", "gone"};
  if (parameter.place) return out << kPlaces[static_cast<int>(*parameter.place)];
  out << parameter.number;
  const auto [x, y] = platform::UnpackPoint(parameter.number);
  // A number that unpacks to a y other than zero is shown as a point too: 30 * 65536 + 120 gives
  // 1966200 (120|30).
  return y == 0 ? out : out << " (" << x << '|' << y << ')';
}

// std::visit compiles only while each alternative of Step finds an overload, so a new kind of step
// needs one here.
struct Describer {
  void operator()(const Post& step) {
    out << "post " << step.number.value << ", " << step.wparam << ", " << step.lparam;
  }
  void operator()(const Hand& step) {
    out << "hand " << step.kind.value << ", " << step.wparam << ", " << step.bytes.size() << " bytes ";
    // Read as unsigned, since a char above 0x7F may be negative. The size printed before is that
    // of the whole record.
    for (const std::uint8_t byte : step.bytes.substr(0, kBytesShown)) out << platform::Hex(byte, 2);
  }
  void operator()(Replay step) { out << "replay " << step.seed; }
  void operator()(Resize step) { out << "resize " << step.size.width << " x " << step.size.height; }
  void operator()(Load step) {
    out << "load " << static_cast<int>(step.series) << (step.shared ? ", shared" : "");
  }
  void operator()(Reopen) { out << "reopen"; }
  void operator()(ColourDepth step) { out << "depth " << step.bits; }
  void operator()(Ask step) { out << "ask " << step.image << ", " << step.state; }
  void operator()(CatchUp step) { out << "catch up " << step.pause; }
  void operator()(ChangeViewer) { out << "change viewer"; }
  void operator()(Lead) { out << "lead"; }

  std::ostream& out;
};

}  // namespace

std::string Describe(const Step& step) {
  std::ostringstream text;
  std::visit(Describer{text}, step);
  return text.str();
}

}  // namespace random_host
