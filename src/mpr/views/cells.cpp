/*
 * Keeps the table of which cell shows which view, and lays the cells out as a grid or as one large
 * cell beside a column of small ones. The matrix arranges its grid first, and the second layout
 * then overwrites the rectangles. `ApplyLayout` also exchanges views between cells, so layout mode
 * and active cell have to be set before it.
 */
#include "mpr/views/cells.h"

#include <algorithm>

namespace NUV_image {

using platform::Rect;

TgbImageMatrixCell* TgbMPRView4Cells::GetCell(std::int32_t index) const {
  return index < 0 ? nullptr : matrix_.GetCellUnchecked(index);
}

std::int32_t TgbMPRView4Cells::FindCellAt(platform::Point point) const {
  const auto found =
      std::ranges::find_if(matrix_, [&](const auto& cell) { return cell->GetRect().Contains(point); });
  return found == matrix_.end() ? 0 : found - matrix_.begin();
}

MprView TgbMPRView4Cells::FindViewAt(platform::Point point) const {
  for (const MprView view : kOrthogonalViews) {
    if (cell_of_view_[view] == FindCellAt(point)) return view;
  }
  return kObliqueView;
}

void TgbMPRView4Cells::SetLayout(MprView large) {
  const bool is_grid = large == kObliqueView;
  const MprView first = is_grid ? kAxialView : large;
  // Views before the large one move on by a cell and those after it stay, so no cell is used
  // twice. With view 2 large, views 0, 1, 2 and 3 get cells 1, 2, 0 and 3.
  for (const MprView view : kAllViews) cell_of_view_[view] = view == first ? 0 : view + (view < first);
  layout_mode_ = is_grid ? MprLayoutMode::kGrid : MprLayoutMode::kOneLarge;
  active_cell_ = 0;
}

void TgbMPRView4Cells::ResetGrid() {
  // Read before the layout below replaces the cells; a negative index becomes the first image.
  const std::int32_t image = GetCell(0) ? std::max(0, GetCell(0)->GetImageIndex()) : 0;
  matrix_.SetDisplayScale(1);
  matrix_.SetLayout(2, 2, matrix_.GetRect());
  matrix_.SetMaximized(false);
  matrix_.SetActiveCell(0, 0);
  matrix_.SetShowsPlanes();
  SetRect(matrix_.GetRect());
  for (const auto& cell : matrix_) cell->SetImageIndex(image);
}

void TgbMPRView4Cells::SetRect(const Rect& rect) {
  matrix_.Arrange(rect);
  if (layout_mode_ == MprLayoutMode::kOneLarge) LayoutOneLarge();
}

void TgbMPRView4Cells::ApplyLayout() {
  SetRect(matrix_.GetRect());
  if (layout_mode_ == MprLayoutMode::kGrid) return;
  // Exchanges cell 0 with the active one: for active cell 2, 2 becomes 0 and 0 becomes 2. A second
  // call with the same active cell changes them back.
  for (std::int32_t& cell : cell_of_view_) {
    if (cell == active_cell_ || cell == 0) cell = active_cell_ - cell;
  }
}

void TgbMPRView4Cells::LayoutOneLarge() {
  const Rect& whole = matrix_.GetRect();
  const std::int32_t gap = matrix_.GetGap();
  // A matrix of 1000 by 604 at the origin with a gap of 4 gives a border at 747 and a pitch of
  // 200. The small cells then reach from 751 to 996, and from 4 to 200, 204 to 400 and 404 to 600.
  const std::int32_t border = whole.left + (whole.width() - gap) * 3 / 4, pitch = (whole.height() - gap) / 3;
  const Rect large{whole.left + gap, whole.top + gap, border, whole.bottom - gap};
  const Rect small{border + gap, whole.top + gap, whole.right - gap, whole.top + pitch};
  for (std::int32_t index = 0; index < matrix_.GetCount(); ++index) {
    matrix_.GetCell(index).SetRect(index == 0 ? large : small.MovedBy({0, (index - 1) * pitch}));
  }
}

double TgbMPRView4Cells::GetCellWidthRatio() const {
  const std::int32_t large = GetCell(1) ? GetCell(0)->GetRect().width() : 0;
  return large > 0 ? 1.0 * GetCell(1)->GetRect().width() / large : 1;
}

}  // namespace NUV_image
