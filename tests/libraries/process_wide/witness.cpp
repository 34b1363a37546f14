// A library with one process-wide object, which tells when it is made and when it ends.
#include <cstdio>

#include "platform/com/com_server.h"
#include "platform/system/process_wide.h"

struct Witness {
  Witness() { std::fputs("made ", stderr); }
  ~Witness() { std::fputs("ended", stderr); }
};

PLATFORM_EXPORT void Use() { platform::ProcessWide<Witness>(); }
