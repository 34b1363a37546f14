#pragma once

#include "engine/clients/client.h"
#include "operation/coupling/fusion.h"

namespace NUV_image {

// Requests that blend a partner's pictures with ours. None is posted while fusion is off. For any thread.
class TgbEngineFusionObject : public TgbEngineObjectBasis {
 public:
  using TgbEngineObjectBasis::TgbEngineObjectBasis;

  bool PostFusion(fusion_step::Picture picture) { return Request(std::move(picture)); }
  // A positive step shows more of our own pictures.
  bool SetFusionValue(double step) { return Request(fusion_step::Weight{step}); }

 private:
  bool Request(FusionStep&& step);
};

}  // namespace NUV_image
