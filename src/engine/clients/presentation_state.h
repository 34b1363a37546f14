/*
 * Wraps each change to overlays, annotations, displayed area or window in one message for the
 * engine thread. The result tells of the posting only, since the outcome of the operation doesn't
 * come back here.
 */
#pragma once

#include "engine/clients/client.h"
#include "operation/drawing.h"
#include "operation/presentation.h"

namespace NUV_image {

// Requests for what a presentation state adds to an image.
class TgbEngineDrawPresentationStateObject : public TgbEngineObjectBasis {
 public:
  using TgbEngineObjectBasis::TgbEngineObjectBasis;

  bool PostOverlay(ItemMask planes, bool draw) { return Post<EngineMessage::kOverlay>({planes}, draw); }
  bool PostAnnotation(ItemMask items, bool draw) { return Post<EngineMessage::kAnnotation>({items}, draw); }
  bool PostDisplayedArea(std::int32_t chosen) { return Post<EngineMessage::kDisplayedArea>({chosen}); }
  bool PostWindowFromPixelRange(std::int32_t index) { return Post<EngineMessage::kWindowFromVoi>({index}); }
};

}  // namespace NUV_image
