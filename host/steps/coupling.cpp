// What the viewers of --beside do together.
#include "host/steps/table.h"

namespace host {
namespace {

using enum Coupling::Bond;

// The user counts the viewers from 1, the session from 0.
void Address(Session& session, Arguments& words) { session.Address(words.Integer() - 1); }

void SwitchTandem(Session& session, Arguments& words) {
  Coupling& coupling = session.coupling();
  session.Settle();  // the other may still be on its way
  // Fusion counts as on here: without a word it ends in no bond at all, and "on" turns it into a
  // plain tandem.
  coupling.SetBond(words.SwitchedFrom(coupling.bond() != kNone) ? kTandem : kNone);
}

void SwitchLines(Session& session, Arguments& words) {
  Coupling& coupling = session.coupling();
  coupling.ShowLines(words.SwitchedFrom(coupling.ShowsLines()));
}

void SwitchFusion(Session& session, Arguments& words) {
  Coupling& coupling = session.coupling();
  session.Settle();
  // The second viewer gets its palette before the bond is set. Switching fusion off falls back to
  // the tandem rather than to no bond, and "off" without fusion leaves the bond as it is.
  if (words.SwitchedFrom(coupling.bond() == kFusion)) {
    coupling.second().Hand(Record::kPalette, platform::BytesOf(HotPalette()));
    coupling.SetBond(kFusion);
  } else if (coupling.bond() == kFusion) {
    coupling.SetBond(kTandem);
  }
}

void TakeWeightTool(Session& session, Arguments& words) {
  // Unlike the steps wrapped in InMpr(), this one doesn't enter the mode by itself. TakesMprTool()
  // only builds an action, which is then called on the spot.
  if (!session.viewer().IsInMpr()) throw Failure("that takes MPR mode");
  TakesMprTool(Command::kMprFusionTool)(session, words);
}

void SavePartnersPicture(Session& session, Arguments& words) {
  session.coupling().follower().window().SavePicture(words.Rest());
}

void SaveFusedPicture(Session& session, Arguments& words) {
  const HostWindow* window = session.coupling().fusion_window();
  if (!window) throw Failure("fusion is off");
  window->SavePicture(words.Rest());
}

}  // namespace

Steps CouplingSteps() {
  // The keys of these rows carry no arguments, so '&', '/' and 'F' change their switch over.
  return {
      {"viewer", "1|2", "the following steps address that one, and it leads", Address},
      {"tandem", "[on|off]", "the other goes to the same place, zoom and pan", SwitchTandem, {{'&'}}},
      {"lines", "[on|off]", "the other shows where these images cut its own", SwitchLines, {{'/'}}},
      {"fusion",
       "[on|off]",
       "a tandem, and a window with the second in colour over the first",
       SwitchFusion,
       {{'F'}}},
      {"weight-tool", "", "in MPR mode a drag upward shows more of the first", TakeWeightTool, {{'W'}}},
      {"partner-picture", "FILE.png", "saves what the other shows", SavePartnersPicture},
      {"fused-picture", "FILE.png", "saves what the fusion window shows", SaveFusedPicture},
  };
}

}  // namespace host
