#pragma once

#include "display/cells/cell.h"

namespace NUV_image {

// The cells of a viewer, row by row in a grid with gaps. It has none until it is given a layout. A cell
// without an image shows only its background.
class TgbImageMatrix final : public EntityGroup<> {
 public:
  static constexpr std::int32_t kMaxCells = 4096;

  // Each of these makes all cells anew, without an image; only hidden measurements stay hidden. A count of 0
  // leaves the cells as they are. Nothing changes for a negative count, too many cells, or an empty
  // rectangle.
  bool SetLayout(std::int32_t columns, std::int32_t rows, const Rect& rect);
  void SetColumns(std::int32_t columns) { SetCounts(columns, rows_, rect_); }
  void SetRows(std::int32_t rows) { SetCounts(columns_, rows, rect_); }
  std::int32_t GetColumns() const { return columns_; }
  std::int32_t GetRows() const { return rows_; }
  void Clear() { cells_.Clear(); }

  // Gives every cell its row, its column and its part of `rect`.
  void Arrange(const Rect& rect);
  const Rect& GetRect() const { return rect_; }
  // Maximised, the active cell takes the whole rectangle and is the only one drawn.
  bool IsMaximized() const { return maximized_; }
  void SetMaximized(bool maximized);
  void RefreshMaximized() { SetMaximized(maximized_); }

  // In all cells, and in those of later layouts.
  void ShowMeasurements(bool on);

  bool IsEmpty() const { return GetCount() == 0; }
  std::int32_t GetCount() const { return cells_.count(); }
  // `kAtEnd` is the last cell. Outside the matrix `GetCell` throws "Out of bounds", and the others give null.
  TgbImageMatrixCell& GetCell(std::int32_t index) const { return cells_.At(index); }
  TgbImageMatrixCell* GetCellUnchecked(std::int32_t index) const { return cells_.Find(index); }
  TgbImageMatrixCell* GetCellAt(std::int32_t column, std::int32_t row) const;
  auto begin() const { return cells_.begin(); }
  auto end() const { return cells_.end(); }
  // Rows and columns stay with the places; rectangles go with the cells until they are arranged again.
  bool SwapCells(std::int32_t first, std::int32_t second);

  TgbImageMatrixCell* GetActiveCell() const { return GetCellAt(active_column_, active_row_); }
  // Null, and no change, when there is no such cell.
  TgbImageMatrixCell* SetActiveCell(std::int32_t column, std::int32_t row);
  TgbImageMatrixCell* SetActiveCellByIndex(std::int32_t index);

  // The cells show planes of MPR mode, and only name images. A new layout ends that.
  bool ShowsPlanes() const { return shows_planes_; }
  void SetShowsPlanes() { shows_planes_ = true; }

  // By which rendering multiplies the zoom of every image.
  double GetDisplayScale() const { return display_scale_; }
  void SetDisplayScale(double scale) { display_scale_ = scale; }
  // Between the cells and around them. It counts from the next arranging on.
  std::int32_t GetGap() const { return gap_; }
  void SetGap(std::int32_t gap) { gap_ = gap; }
  // What shows in the gaps.
  Color GetFillColor() const { return fill_color_; }
  void SetFillColor(Color color) { fill_color_ = color; }

  bool Paint(const Canvas& canvas, const std::optional<Rect>& clip, RasterOp op) override;

 private:
  bool SetCounts(std::int32_t columns, std::int32_t rows, const Rect& rect);
  bool IsDrawn(const TgbImageMatrixCell& cell) const;
  void FillGaps(const Canvas& canvas, const Rect& area, std::int32_t first_cell) const;

  std::int32_t MemberCount() const override { return GetCount(); }
  iDISPLAY_ENTITY& Member(std::int32_t index) const override { return GetCell(index).Layers(); }

  OwnedList<TgbImageMatrixCell> cells_;
  std::int32_t columns_ = 0;
  std::int32_t rows_ = 0;
  std::int32_t active_column_ = -1;
  std::int32_t active_row_ = -1;
  bool maximized_ = false;
  bool shows_planes_ = false;
  Rect rect_;
  double display_scale_ = 1;
  std::int32_t gap_ = 1;
  Color fill_color_ = platform::kBlack;
};

using iIMAGE_MATRIX = TgbImageMatrix;

}  // namespace NUV_image
