/*
 * Builds the actions that the tables of steps are made of. Each function returns a closure that
 * keeps its settings by value and does nothing until it is called; only then are the words read
 * and the viewer looked up.
 */
#include "host/steps/step.h"

namespace host {

Action Posts(Command command, platform::LParam lparam) {
  return [=](Session& session, Arguments&) { session.viewer().Post(command, 0, lparam); };
}

Action PostsInteger(Command command) {
  return [=](Session& session, Arguments& words) { session.viewer().Post(command, 0, words.Integer()); };
}

Action PostsPoint(Command command) {
  return [=](Session& session, Arguments& words) {
    Viewer& viewer = session.viewer();
    // The cursor comes in screen coordinates, and is converted because typed points are relative
    // to the window.
    const platform::Point mouse =
        platform::ScreenToClient(viewer.window().handle(), platform::CursorPosition());
    viewer.Post(command, 0, platform::PackPoint(words.IsEmpty() ? mouse : words.Point()));
  };
}

Action Switches(Command command, bool at_first) {
  return [=](Session& session, Arguments& words) {
    Viewer& viewer = session.viewer();
    // Goes by what was last posted, not by the engine's state. With at_first true and nothing
    // posted yet, the bare step posts false, and the next one true.
    viewer.Post(command, 0, words.SwitchedFrom(viewer.LastPosted(command).value_or(at_first)));
  };
}

Action ByMode(Action image, Action mpr) {
  return [=](Session& session, Arguments& words) {
    const Action& action = session.viewer().IsInMpr() ? mpr : image;
    action(session, words);
  };
}

Action Chooses(std::vector<std::pair<std::string, Action>> choices) {
  return [choices = std::move(choices)](Session& session, Arguments& words) {
    std::string names;
    for (const auto& [name, action] : choices) {
      // Take() removes the name only when it matches, so the action finds its own arguments in
      // front.
      if (words.Take(name)) return action(session, words);
      names += ' ' + name;
    }
    throw Failure("choose one of:" + names);
  };
}

}  // namespace host
