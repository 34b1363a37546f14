#include "platform/system/page_supply.h"

#include <sys/mman.h>

#include <algorithm>

#include "platform/system/memory.h"
#include "platform/system/swallowed.h"
#include "platform/system/thread_name.h"

namespace platform {
namespace {

// A large page at a time, since no thread of the process can map memory during a call.
void Supply(std::stop_token stop, MutableBytes room) {
  NameThread("dicom-pages");
  for (std::uint64_t at = 0; at < room.size() && !stop.stop_requested(); at += kLargePageSize) {
    if (madvise(&room[at], std::min(kLargePageSize, room.size() - at), MADV_POPULATE_WRITE) != 0) return;
  }
}

}  // namespace

void PageSupply::Start(MutableBytes room) try {
  thread_ = {};
  if (room.size() > kLargePageSize) thread_ = std::jthread(Supply, room);
} catch (const std::exception&) {
  // It would only have saved time.
  ReportSwallowed();
}

}  // namespace platform
