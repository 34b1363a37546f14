#pragma once

#include <cstdint>

#include "display/cells/matrix.h"
#include "mpr/view.h"

namespace NUV_image {

enum class MprLayoutMode : std::uint8_t {
  kGrid,      // two by two
  kOneLarge,  // the first cell, with the others in a column beside it
};

// Which cell of the matrix shows which view, and where the cells lie.
class TgbMPRView4Cells {
 public:
  // Borrows the matrix, and leaves it as it is until `ResetGrid`.
  explicit TgbMPRView4Cells(TgbImageMatrix& matrix) : matrix_(matrix) {}

  // Null outside the matrix.
  TgbImageMatrixCell* GetCell(std::int32_t index) const;
  TgbImageMatrixCell* GetViewCell(MprView view) const { return GetCell(GetViewCellIndex(view)); }
  std::int32_t GetViewCellIndex(MprView view) const { return cell_of_view_[view]; }
  // The first cell stands in for a point outside all of them.
  std::int32_t FindCellAt(platform::Point point) const;
  MprView FindViewAt(platform::Point point) const;

  // These count from the next `ApplyLayout` on.
  MprLayoutMode GetLayoutMode() const { return layout_mode_; }
  void SetLayoutMode(MprLayoutMode mode) { layout_mode_ = mode; }
  // The cell whose view changes places with the large one.
  std::int32_t GetActiveCell() const { return active_cell_; }
  void SetActiveCell(std::int32_t index) { active_cell_ = index; }
  // Makes an orthogonal view the large one, with the others in their order; the oblique one means the grid.
  void SetLayout(MprView large);

 protected:
  ~TgbMPRView4Cells() = default;

  // Makes the matrix four new cells. All get the first one's image, as a cell must have one to be drawn.
  void ResetGrid();
  void SetRect(const platform::Rect& rect);
  void ApplyLayout();
  // Of the second cell to the first.
  double GetCellWidthRatio() const;

 private:
  void LayoutOneLarge();

  TgbImageMatrix& matrix_;
  ByView<std::int32_t> cell_of_view_{0, 1, 2, 3};
  std::int32_t active_cell_ = 0;
  MprLayoutMode layout_mode_ = MprLayoutMode::kGrid;
};

}  // namespace NUV_image
