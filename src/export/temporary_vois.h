#pragma once

#include <cstdint>
#include <vector>

#include "display/instance/image_module.h"

namespace NUV_image {

enum class Vois {
  kRestored,   // MPR mode has switched them off, but windows are meant for the values that a VOI table gives
  kSuspended,  // no VOI table makes something else of the modality's values
};

// While it lives all images have their VOI items on, or off. Then they go back to the presentation states and
// the VOI items that they had, whatever another image has made of them. For the engine thread, which must cut
// no plane while they are restored.
class TemporaryVois {
 public:
  TemporaryVois(TgbImageInstanceModule& module, Vois vois);
  TemporaryVois(const TemporaryVois&) = delete;
  TemporaryVois& operator=(const TemporaryVois&) = delete;
  ~TemporaryVois();

 private:
  void Switch(std::int32_t image, bool on) const {
    on ? module_.EnableVOI(image) : module_.DisableVOI(image);
  }

  TgbImageInstanceModule& module_;
  const bool on_;
  std::vector<std::int32_t> states_;
  std::vector<std::int32_t> changed_;  // also those that will get a VOI by following another image
};

}  // namespace NUV_image
