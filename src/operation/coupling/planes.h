// The operations that take in a partner's geometry. None of them paints.
#pragma once

#include "operation/coupling/linked_set.h"
#include "operation/coupling/space.h"
#include "operation/operation.h"

namespace NUV_image {

// Replaces the module's linked set. The listener reads that, and so must wait meanwhile.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kTakeLinkedSet> {
  bool Execute(const OperationSetting& setting);

  TgbLinkedImageSet set;
};

// Puts the reference lines of the shown images into their cells, or takes them out while the module has them
// switched off.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kLinkedPlanes> {
  bool Execute(const OperationSetting& setting);

  // The first and the last of them that cross an image become its lines. Without any it keeps those it has.
  std::vector<ImageRectangle> planes;
};

// No image has reference lines any more.
template <>
bool IMAGE_ENGINE_OPERATION<EngineMessage::kClearPlanes>::Execute(const OperationSetting& setting);

// Shifts all images to meet the partner's; or no longer, for one that needs no shift.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kTandem> {
  bool Execute(const OperationSetting& setting);

  TandemRecord partner;
};

// Shifts all images: each for itself, or in the volume of MPR mode.
void MeetPartner(const OperationSetting& setting, bool as_volume);
// One image alone, whose place may have been read only since.
void MeetPartner(const OperationSetting& setting, TgbImageInstance& image);

}  // namespace NUV_image
