/*
 * Turns a fusion step into a message whose sub-kind is the index of the step's alternative.
 */
#include "engine/clients/fusion.h"

namespace NUV_image {

bool TgbEngineFusionObject::Request(FusionStep&& step) {
  const std::size_t sub_kind = step.index();
  return link().pool.images().GetModule().IsFusionEnabled() &&
         Post<EngineMessage::kFusion>({std::move(step)}, true, sub_kind);
}

}  // namespace NUV_image
