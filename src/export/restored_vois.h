#pragma once

#include <cstdint>
#include <vector>

#include "display/instance/image_module.h"

namespace NUV_image {

// While it lives the images have the VOI items back that MPR mode has switched off: their windows are meant
// for the values that a VOI table gives. For the engine thread, which must cut no plane meanwhile.
class RestoredVois {
 public:
  explicit RestoredVois(TgbImageInstanceModule& module);
  RestoredVois(const RestoredVois&) = delete;
  RestoredVois& operator=(const RestoredVois&) = delete;
  ~RestoredVois();

 private:
  TgbImageInstanceModule& module_;
  std::vector<std::int32_t> were_off_;  // also those that will get a VOI by following another image
};

// While it lives no VOI table makes something else of the modality's values. For the engine thread too.
class SuspendedVois {
 public:
  explicit SuspendedVois(TgbImageInstanceModule& module);
  SuspendedVois(const SuspendedVois&) = delete;
  SuspendedVois& operator=(const SuspendedVois&) = delete;
  ~SuspendedVois();

 private:
  TgbImageInstanceModule& module_;
  std::vector<std::int32_t> were_on_;
};

}  // namespace NUV_image
