#include "engine/clients/reference_lines.h"

#include <algorithm>

#include "operation/coupling/planes.h"

namespace NUV_image {
namespace {

// Each is tried against each of our cells. No series has more.
constexpr std::int32_t kMostSlices = 0xFFFF;

}  // namespace

bool TgbEngineReferenceLineObject::ShowPlanes(std::int32_t first, std::int32_t last) {
  first = std::max(first, 0);
  shown_ = {first, std::min(std::max(last, first) - first, kMostSlices - 1) + 1};
  return RepeatPlanes();
}

bool TgbEngineReferenceLineObject::RepeatPlanes() {
  if (!shown_) return false;
  const auto place = linked_set_.Locate(shown_->first);
  if (!place) return HidePlanes();
  const TgbLinkedStackImagePlaneData& run = *linked_set_.GetPlaneData(place->run);
  const std::int32_t count = std::min(shown_->count, run.GetSliceCount() - place->slice);
  module().SetReferenceLinesOn(true);
  return Post<EngineMessage::kLinkedPlanes>({{{run.record(), place->slice, place->slice + count - 1}}});
}

bool TgbEngineReferenceLineObject::HidePlanes() {
  if (!shown_) return false;
  module().SetReferenceLinesOn(false);
  return Post<EngineMessage::kLinkedPlanes>();
}

bool TgbEngineReferenceLineObject::PostClearPlanes() {
  module().SetReferenceLinesOn(false);
  shown_.reset();
  return Post<EngineMessage::kClearPlanes>();
}

}  // namespace NUV_image
