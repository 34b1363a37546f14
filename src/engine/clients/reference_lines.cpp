/*
 * Keeps a range of the partner's images and posts their planes, looked up anew in the linked set
 * each time. Hiding keeps the range for a later repeat; clearing drops it.
 */
#include "engine/clients/reference_lines.h"

#include <algorithm>
#include <utility>

#include "operation/coupling/planes.h"

namespace NUV_image {
namespace {

// No partner shows more at once.
constexpr std::int32_t kMostSlices = TgbImageMatrix::kMaxCells;

}  // namespace

bool TgbEngineReferenceLineObject::ShowPlanes(std::int32_t first, std::int32_t last) {
  first = std::max(first, 0);
  // The count is at least 1, also for a `last` before `first`; 5 to 7 gives min(2, kMostSlices -
  // 1) + 1 = 3. Adding 1 after the limit keeps it from overflowing.
  shown_ = {first, std::min(std::max(last, first) - first, kMostSlices - 1) + 1};
  return RepeatPlanes();
}

bool TgbEngineReferenceLineObject::RepeatPlanes() {
  if (!shown_) return false;
  const auto place = linked_set_.Locate(shown_->first);
  if (!place) return HidePlanes();
  std::vector<ImageRectangle> planes;
  auto [run, slice] = *place;
  // Only the first run may begin in its middle; `slice = 0` starts the others at their first
  // image.
  for (; run < linked_set_.GetCount() && std::ssize(planes) < shown_->count; ++run, slice = 0) {
    const TgbLinkedStackImagePlaneData& images = *linked_set_.GetPlaneData(run);
    for (; slice < images.GetSliceCount() && std::ssize(planes) < shown_->count; ++slice)
      planes.push_back(ImageRectangle::Of(images.record(), slice));
  }
  module().SetReferenceLinesOn(true);
  return Post<EngineMessage::kLinkedPlanes>({std::move(planes)});
}

bool TgbEngineReferenceLineObject::HidePlanes() {
  if (!shown_) return false;
  module().SetReferenceLinesOn(false);
  return Post<EngineMessage::kLinkedPlanes>();
}

bool TgbEngineReferenceLineObject::PostClearPlanes() {
  if (!std::exchange(shown_, std::nullopt)) return false;
  module().SetReferenceLinesOn(false);
  return Post<EngineMessage::kClearPlanes>();
}

}  // namespace NUV_image
