/*
 * Lays cells out in a grid, keeps track of the active one and paints them. SetCounts makes the
 * cells, Arrange places them with two Axis objects, and Paint fills what lies between them before
 * it draws them. The cells form one list, row by row, so index, column and row convert through
 * `columns_`. Rectangles change only in Arrange and SetMaximized; a new gap or active cell does
 * not alter them until one of these runs.
 */
#include "display/cells/matrix.h"

namespace NUV_image {
namespace {

// One side of the grid, cut into equal parts. What is left over goes to both ends.
class Axis {
 public:
  // Each pitch holds a gap and then a cell; the one gap taken off beforehand closes the far end.
  // From 0 to 800 with 2 cells and a gap of 1, the pitch is 799 / 2 = 399, and the cells run from
  // 1 to 399 and from 400 to 798. `count` must not be 0.
  Axis(std::int64_t first, std::int64_t end, std::int32_t count, std::int32_t gap)
      : pitch_((end - first - gap) / count), origin_(first + (end - first - gap) % count / 2), gap_(gap) {}

  std::int32_t Start(std::int32_t index) const { return platform::Saturate(origin_ + index * pitch_ + gap_); }
  std::int32_t End(std::int32_t index) const { return platform::Saturate(origin_ + (index + 1) * pitch_); }

 private:
  const std::int64_t pitch_, origin_, gap_;
};

// Fills the background only where the lowest layer will not cover it; a hidden layer covers
// nothing. A cell without an image is filled whole, and its layers are not painted.
bool PaintCell(TgbImageMatrixCell& cell, const platform::Canvas& canvas,
               const std::optional<platform::Rect>& clip, platform::RasterOp op) {
  TgbImageLayersSet& layers = cell.Layers();
  const TgbImageLayer* lowest = cell.HasImage() ? layers.GetLayerUnchecked(0) : nullptr;
  const platform::Rect covered = lowest && lowest->IsVisible() ? lowest->Cover(clip, op) : platform::Rect{};
  for (const platform::Rect& rest : cell.GetRect().Without(covered)) canvas.Fill(rest, FillColorOf(layers));
  return !cell.HasImage() || layers.Paint(canvas, clip, op);
}

}  // namespace

bool TgbImageMatrix::SetLayout(std::int32_t columns, std::int32_t rows, const Rect& rect) {
  return !rect.IsEmpty() && SetCounts(columns, rows, rect);
}

bool TgbImageMatrix::SetCounts(std::int32_t columns, std::int32_t rows, const Rect& rect) {
  // Multiplied in 64 bits, since 65536 * 65536 would wrap to 0 in 32. The signs are tested apart,
  // as -1 * -2 gives a valid 2.
  const std::int64_t count = std::int64_t{columns} * rows;
  if (columns < 0 || rows < 0 || count > kMaxCells) return false;
  // Has to be read before Clear, because the setting lives in the cells themselves. The first cell
  // speaks for all.
  const bool hides_measurements = !IsEmpty() && GetCell(0).HidesMeasurements();
  // With a count of 0 the old cells stay, but the new numbers are still stored. So SetColumns(3)
  // on an empty matrix makes nothing yet, and SetRows(2) after it makes 6 cells.
  if (count > 0) Clear();
  while (GetCount() < count) {
    auto cell = std::make_unique<TgbImageMatrixCell>(&display_scale_);
    cell->EnsureLayer(kImageLayer);
    cells_.Insert(std::move(cell), kAtEnd);
  }
  if (hides_measurements) ShowMeasurements(false);
  columns_ = columns;
  rows_ = rows;
  shows_planes_ = false;
  if (!rect.IsEmpty()) Arrange(rect);
  return true;
}

void TgbImageMatrix::Arrange(const Rect& rect) {
  rect_ = rect;
  // Keeps the divisions here and in Axis from dividing by 0. The rectangle is stored all the same,
  // for a later layout.
  if (columns_ == 0 || rows_ == 0) return;
  const Axis across(rect.left, rect.right, columns_, gap_), down(rect.top, rect.bottom, rows_, gap_);
  for (std::int32_t index = 0; index < GetCount(); ++index) {
    const std::int32_t column = index % columns_, row = index / columns_;
    TgbImageMatrixCell& cell = GetCell(index);
    cell.SetColumn(column);
    cell.SetRow(row);
    cell.SetRect({across.Start(column), down.Start(row), across.End(column), down.End(row)});
  }
}

void TgbImageMatrix::ShowMeasurements(bool on) {
  for (const auto& cell : cells_) cell->EnsureLayer(kMeasurementLayer).SetVisible(on);
}

void TgbImageMatrix::SetMaximized(bool maximized) {
  maximized_ = maximized;
  if (!maximized) return Arrange(rect_);
  // Only the active cell is resized; the others keep their places in the grid but are not drawn.
  if (TgbImageMatrixCell* active = GetActiveCell()) active->SetRect(rect_.Inflated(-std::int64_t{gap_}));
}

TgbImageMatrixCell* TgbImageMatrix::GetCellAt(std::int32_t column, std::int32_t row) const {
  const std::int32_t index = platform::Saturate(column + std::int64_t{row} * columns_);
  // A negative index is stopped here because Find takes `kAtEnd` for the last cell. The initial
  // active place (-1, -1) thus gives null.
  return index < 0 ? nullptr : cells_.Find(index);
}

bool TgbImageMatrix::SwapCells(std::int32_t first, std::int32_t second) {
  if (!cells_.Swap(first, second)) return false;
  TgbImageMatrixCell &one = GetCell(first), &other = GetCell(second);
  // The list has already exchanged the cells, so each now takes over the column and row that the
  // other brought along.
  const std::int32_t column = one.GetColumn(), row = one.GetRow();
  one.SetColumn(other.GetColumn());
  one.SetRow(other.GetRow());
  other.SetColumn(column);
  other.SetRow(row);
  return true;
}

TgbImageMatrixCell* TgbImageMatrix::SetActiveCell(std::int32_t column, std::int32_t row) {
  TgbImageMatrixCell* cell = GetCellAt(column, row);
  if (!cell) return nullptr;
  active_column_ = column;
  active_row_ = row;
  return cell;
}

TgbImageMatrixCell* TgbImageMatrix::SetActiveCellByIndex(std::int32_t index) {
  return columns_ == 0 ? nullptr : SetActiveCell(index % columns_, index / columns_);
}

bool TgbImageMatrix::IsDrawn(const TgbImageMatrixCell& cell) const {
  return cell.Layers().IsVisible() && (!maximized_ || &cell == GetActiveCell());
}

// What the cells from `first_cell` on leave of `area`.
void TgbImageMatrix::FillGaps(const Canvas& canvas, const Rect& area, std::int32_t first_cell) const {
  if (area.IsEmpty()) return;
  for (std::int32_t index = first_cell; index < GetCount(); ++index) {
    const TgbImageMatrixCell& cell = GetCell(index);
    if (!IsDrawn(cell) || area.Intersection(cell.GetRect()).IsEmpty()) continue;
    // The first drawn cell that touches the area splits it, and the pieces go on to the cells
    // after it. Earlier cells need no second look: they did not touch the whole area, so they
    // touch no piece of it.
    for (const Rect& rest : area.Without(cell.GetRect())) FillGaps(canvas, rest, index + 1);
    return;
  }
  canvas.Fill(area, fill_color_);
}

// To fill a screen takes nearly as long as to copy one, so nothing is filled that will be painted over.
bool TgbImageMatrix::Paint(const Canvas& canvas, const std::optional<Rect>& clip, RasterOp op) {
  FillGaps(canvas, rect_, 0);
  return std::ranges::all_of(
      cells_, [&](const auto& cell) { return !IsDrawn(*cell) || PaintCell(*cell, canvas, clip, op); });
}

}  // namespace NUV_image
