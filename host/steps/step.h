// A step is one thing that the user can have done: by its name after --do, or by a key.
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "host/failure.h"
#include "host/session.h"
#include "host/steps/arguments.h"

namespace host {

// Takes its arguments, and throws when it fails. It needn't wait for the engine.
using Action = std::function<void(Session&, Arguments&)>;

struct Step {
  struct Key {
    std::uint32_t symbol;  // a character, or a `platform::Key`
    std::string arguments = "";
  };

  std::string name;
  std::string parameters;  // this and the next are for the help
  std::string effect;
  Action action;
  std::vector<Key> keys = {};
};
using Steps = std::vector<Step>;

// Most steps post one command. These differ in what its lParam is made of.
Action Posts(Command command, platform::LParam lparam = 0);
Action PostsInteger(Command command);
// Two numbers; without them the place of the mouse.
Action PostsPoint(Command command);
// "on" or "off"; without a word the opposite of the last time.
Action Switches(Command command, bool at_first);

// A command of image mode would end MPR mode, which has its own.
Action ByMode(Action image, Action mpr);
// The next word picks one of several actions.
Action Chooses(std::vector<std::pair<std::string, Action>> choices);

}  // namespace host
