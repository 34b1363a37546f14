#pragma once

#include <thread>

#include "platform/bytes.h"

namespace platform {

// The system clears each page of fresh memory when it is first written, and the writer waits for that. This
// has it done ahead of the writer, on another core. No byte changes, and any thread may use them meanwhile.
// Where no thread can be started, or the system is too old, the pages come with the first write as ever.
class PageSupply {
 public:
  // Gives up earlier work. `room` starts at a page, and is to stay mapped until the next call or the end.
  void Start(MutableBytes room);

 private:
  std::jthread thread_;
};

}  // namespace platform
