/*
 * Turns a partner's plane records into runs of slices, and finds the run in which an image number
 * falls.
 */
#include "operation/coupling/linked_set.h"

#include <algorithm>

#include "operation/coupling/space.h"

namespace NUV_image {
namespace {

constexpr double kShortestStep = 0.001;  // mm

}  // namespace

void TgbLinkedStackImagePlaneData::SetPlaneData(const IMAGE_PLANE_DATA& record) {
  record_ = record;
  const double step = Length(record.step);
  // A depth of 48 in steps of 5 gives 9.6, which is rounded to 10. A step close to 0 is never
  // divided by.
  slice_count_ = step > kShortestStep ? std::max(platform::Truncate(record.depth / step + 0.5), 1) : 1;
}

void TgbLinkedImageSet::SetPlanes(std::span<const IMAGE_PLANE_DATA> records) {
  runs_.clear();
  for (const IMAGE_PLANE_DATA& record : records) runs_.emplace_back().SetPlaneData(record);
}

std::optional<TgbLinkedImageSet::Place> TgbLinkedImageSet::Locate(std::int32_t image) const {
  for (std::size_t run = 0; image >= 0 && run < GetCount(); ++run) {
    if (image < runs_[run].GetSliceCount()) return Place{run, image};
    // With runs of 10 and 20 slices, image 12 becomes slice 2 of run 1.
    image -= runs_[run].GetSliceCount();
  }
  return std::nullopt;
}

}  // namespace NUV_image
