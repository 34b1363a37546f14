// The series as a volume. The steps for window, inversion, fit and reset, and the tools, serve here too.
#include "host/steps/table.h"

namespace host {
namespace {

using enum Command;

// Only the last image may show that the slices are irregular.
void EnterMpr(Viewer& viewer) {
  viewer.AwaitProgress(viewer.series().size());
  if (!viewer.window().LastNotice(Notice::kMprAllowed).lparam) throw Failure("these images make no volume");
  // Posted without asking whether the mode is on already.
  viewer.Post(kMprMode, 0, true);
}

// Wraps an action so that MPR mode is entered before it. If the images make no volume, EnterMpr()
// throws and the action never runs. With Chooses() inside, a wrong name is noticed only after the
// mode has been requested.
Action InMpr(Action action) {
  return [=](Session& session, Arguments& words) {
    EnterMpr(session.viewer());
    action(session, words);
  };
}

Action PostsWindow(Command command) {
  return [=](Session& session, Arguments&) {
    // The handle is fetched when the action runs, not when the table is built, so it belongs to
    // the viewer that the session has then.
    session.viewer().Post(command, 0, session.viewer().window().handle());
  };
}

void SwitchMpr(Session& session, Arguments& words) {
  // Switching on also chooses the middle slab. The action is built and called on the spot, and
  // reads no words of its own.
  const bool on = words.SwitchedFrom(session.viewer().IsInMpr());
  (on ? InMpr(PostsWindow(kMprSlabMiddle)) : Posts(kMprMode, false))(session, words);
}

void Navigate(Session& session, Arguments& words) {
  // navigation() is called even when no word follows; the step then does nothing further.
  HostWindow& window = session.viewer().navigation();
  if (words.IsEmpty()) return;
  // Runs inside Chooses(), which has taken "picture" by then, so Rest() is the path. Settle()
  // comes first so that the picture can show what earlier steps asked for.
  const auto save = [&](Session&, Arguments&) {
    session.Settle();
    window.SavePicture(words.Rest());
  };
  Chooses({{"next", Posts(kNavigationNext)},
           {"previous", Posts(kNavigationPrevious)},
           {"angle", PostsInteger(kNavigationAngle)},
           {"pick", PostsPoint(kNavigationPick)},
           {"resize", [&](Session&, Arguments&) { window.Resize(words.Size()); }},
           {"picture", save}})(session, words);
}

}  // namespace

// Neither enters nor checks MPR mode. That is up to the callers, which use InMpr(), ByMode() or a
// test of their own.
Action TakesMprTool(Command tool) {
  return [=](Session& session, Arguments&) {
    session.viewer().GiveMouseToView();
    session.viewer().Post(tool);
  };
}

Steps MprSteps() {
  return {
      {"mpr", "[on|off]", "axial, coronal, sagittal and oblique views", SwitchMpr, {{'m'}}},
      {"plane",
       "NAME",
       "makes that view the large one",
       InMpr(Chooses({{"axial", Posts(kMprShowAxial)},
                      {"coronal", Posts(kMprShowCoronal)},
                      {"sagittal", Posts(kMprShowSagittal)},
                      {"all", Posts(kMprShowAll)}})),
       {{'X', "axial"}, {'C', "coronal"}, {'S', "sagittal"}, {'V', "all"}}},
      {"slab",
       "NAME",
       "what a thick slab shows",
       InMpr(Chooses({{"middle", PostsWindow(kMprSlabMiddle)},
                      {"minimum", PostsWindow(kMprSlabMinimum)},
                      {"mean", PostsWindow(kMprSlabMean)},
                      {"maximum", PostsWindow(kMprSlabMaximum)}})),
       {{'*', "middle"}, {'<', "minimum"}, {'~', "mean"}, {'>', "maximum"}}},
      {"mpr-tool",
       "NAME",
       "a drag moves the slab, thickens it, or takes all planes to the point",
       InMpr(Chooses({{"position", TakesMprTool(kMprPositionTool)},
                      {"thickness", TakesMprTool(kMprThicknessTool)},
                      {"point", TakesMprTool(kMprPointTool)}})),
       {{'G', "position"}, {'T', "thickness"}, {'P', "point"}}},
      {"navigation",
       "[WHAT]",
       "a window of projections: next, previous, angle DEGREES, pick X Y, resize W H, picture FILE.png",
       InMpr(Navigate),
       {{'n'}}},
  };
}

}  // namespace host
