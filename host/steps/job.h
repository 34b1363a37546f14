#pragma once

#include "host/viewer.h"

namespace host {

// Hands the engine `request` with the folder behind it, which it makes first. Then it tells how many records
// have come until the status is there, and prints that. Throws when the job is refused, or fails.
void RunJob(Viewer& viewer, Record kind, platform::Bytes request, const std::string& folder);

}  // namespace host
