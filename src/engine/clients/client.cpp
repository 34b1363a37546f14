#include "engine/clients/client.h"

#include "include/engine/commands.h"

namespace NUV_image {

// The answer may be queued behind a long job, and the command that cancels that job behind this wait.
void TgbEngineObjectBasis::AwaitAnswer(platform::Event& ended) const {
  constexpr std::chrono::milliseconds kLookInterval{20};
  while (!ended.Wait(kLookInterval)) {
    while (platform::TakeMessage(Command::kJobStarted)) ++link_.jobs;
    if (platform::TakeMessage(Command::kCancelJob) || platform::TakeMessage(Command::kCancelStackCreation))
      link_.CancelJob();
  }
}

}  // namespace NUV_image
