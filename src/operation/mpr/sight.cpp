/*
 * Keeps a copy of the MPR cells and their lines behind a mutex, written by `Update` and searched
 * by point in `At`.
 */
#include "operation/mpr/sight.h"

#include <algorithm>

namespace NUV_image {

void MprSight::Update(const TgbDrawMPRControl& control) {
  // Without a plane, as while the control is busy, no view gets a line.
  const auto plane = control.IsBusy() ? std::nullopt : control.GetLastPlane();
  const std::scoped_lock lock(mutex_);
  for (const MprView view : kAllViews) {
    const TgbImageMatrixCell* cell = control.GetViewCell(view);
    const bool has_line = plane && view != plane && view != kObliqueView;
    // Filed under the cell's index, not the view's, so that `At` can fall back on the first cell.
    by_cell_[control.GetViewCellIndex(view)] = {
        view, cell ? cell->GetRect() : platform::Rect(),
        has_line ? std::optional(control.GetLine(view)) : std::nullopt};
  }
}

MprSight::View MprSight::At(platform::Point point) const {
  const std::scoped_lock lock(mutex_);
  const auto found =
      std::ranges::find_if(by_cell_, [&](const View& each) { return each.cell.Contains(point); });
  return found == by_cell_.end() ? by_cell_.front() : *found;
}

}  // namespace NUV_image
