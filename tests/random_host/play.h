#pragma once

#include <string>

#include "tests/random_host/script.h"

namespace random_host {

// Plays the script on two new viewers, under a watchdog. Then it resets them, and answers how their pictures
// differ from those of fresh ones: empty when they don't. All that they write goes to a scratch folder.
std::string Play(const Script& script);

// What is left of a script whose pictures differ, once every step is gone that they differ without.
Script Shrink(Script script);

}  // namespace random_host
