#pragma once

namespace platform {

// What debuggers and process lists call the calling thread: at most 15 bytes.
void NameThread(const char* name);

}  // namespace platform
