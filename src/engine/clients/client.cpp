#include "engine/clients/client.h"

#include "include/engine/commands.h"

namespace NUV_image {

bool EngineLink::CancelJob() {
  const std::lock_guard lock(jobs_mutex);
  if (cancelled_jobs == jobs) return false;
  ++cancelled_jobs;
  return job_cancelled = true;
}

void EngineLink::EndJob() {
  const std::lock_guard lock(jobs_mutex);
  --jobs;
  if (cancelled_jobs > 0) --cancelled_jobs;
  job_cancelled = cancelled_jobs > 0;
}

// The answer may be queued behind a long job, and the command that cancels that job behind this wait.
void TgbEngineObjectBasis::AwaitAnswer(platform::Event& ended) const {
  constexpr std::chrono::milliseconds kLookInterval{20};
  while (!ended.Wait(kLookInterval)) {
    for (const Command cancel : {Command::kCancelJob, Command::kCancelStackCreation}) {
      // One that finds no job is for one that waits here too, and keeps its place behind that.
      if (platform::PeekMessage(cancel) && link_.CancelJob()) platform::TakeMessage(cancel);
    }
  }
}

}  // namespace NUV_image
