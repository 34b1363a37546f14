/*
 * Changes the grid of cells, which images fill it and how large they appear, and tells the host.
 * Grid holds the steps that the operations share: LayOut fills new cells, Enlarge and ReturnToGrid
 * switch between one cell and the grid, and Reorder lays out again after the set of images has
 * changed. Cells are released before they are laid out anew. The leading image is settled before
 * the notices go out, and the refresh comes last.
 */
#include "operation/layout.h"

#include <algorithm>

#include "operation/refresh.h"

namespace NUV_image {
namespace {

using enum EngineMessage;

class Grid : public TgbImageEngineRefreshOperation {
 public:
  explicit Grid(const OperationSetting& setting)
      : TgbImageEngineRefreshOperation(setting), matrix_(setting.matrix()), images_(setting.images()) {}

  // New cells, with the images from `first` on or as many before it as fill them.
  bool LayOut(std::int32_t columns, std::int32_t rows, std::int32_t first) const {
    const bool is_same = columns == matrix_.GetColumns() && rows == matrix_.GetRows();
    // Comes before SetMaximized and SetLayout, while the matrix still has its old state. A
    // maximized matrix needs it even for the same grid, since its image goes back to a smaller
    // cell.
    if (!is_same || matrix_.IsMaximized()) RescaleForLayout(columns, rows);
    matrix_.SetMaximized(false);
    if (!matrix_.SetLayout(columns, rows, matrix_.GetRect())) return false;
    // With 10 images, 4 cells and `first` 8 it begins at 6, so that no cell stays empty. With 3
    // images the difference is -1, and it begins at 0.
    FillCells(std::max(std::min(first, images_.GetCount() - matrix_.GetCount()), 0));
    matrix_.SetActiveCell(0, 0);
    FollowLeading();

    NotifyCurrentImage();
    NotifyZoom();
    setting_.Notify(Notice::kLayout, 0, platform::PackWords(columns, rows));
    NotifyLayoutMode();
    return Refresh();
  }

  // The same grid, after `change` has altered which images take part in it.
  template <typename Change>
  bool Reorder(std::int32_t first, Change change) const {
    // The cells let go of their images before `change` alters which of them take part.
    ReleaseCells();
    change();
    return LayOut(matrix_.GetColumns(), matrix_.GetRows(), first);
  }

  bool Enlarge(TgbImageMatrixCell* cell) const {
    // Without an image in the cell nothing is enlarged, but the host is still told and the cells
    // are refreshed.
    if (TgbImageInstance* image = setting_.ImageOf(cell)) {
      SetScale(1);
      matrix_.SetActiveCell(cell->GetColumn(), cell->GetRow());
      matrix_.SetMaximized(true);
      // Only now, since the cell has its full size once the matrix is maximized.
      if (image->view().fits_cell) FitImageToCell({*cell, *image});
      ChooseLeading();
    }
    return Announce();
  }

  // Also reached through kLeaveSingleCell while no cell is maximized; the first cell becomes the
  // active one then too.
  bool ReturnToGrid() const {
    RescaleForLayout(matrix_.GetColumns(), matrix_.GetRows());
    matrix_.SetMaximized(false);
    matrix_.SetActiveCell(0, 0);
    FollowLeading();
    return Announce();
  }

  // Its own view ends, and it looks like the others again.
  void Rejoin(const ShownImage& shown) const {
    shown.image.SetKeepsOwnView(false);
    ShowImageInCell(images_.GetLeading(), shown);
  }

  bool HasMarks() const { return std::ranges::any_of(setting_.AllImages(), &TgbImageInstance::IsMarked); }

  bool ShowCaptions() const {
    DrawCellCaptions();
    return PaintWindow();
  }

 private:
  // The common end of the switches between one cell and the grid. It sends no kLayout, since the
  // numbers of columns and rows stay as they are.
  bool Announce() const {
    NotifyCurrentImage();
    NotifyZoom();
    NotifyLayoutMode();
    return Refresh();
  }

  TgbImageMatrix& matrix_;
  TgbImageInstanceStack& images_;
};

}  // namespace

bool IMAGE_ENGINE_OPERATION<kSetLayout>::Execute(const OperationSetting& setting) {
  if (columns < 1 || rows < 1) return false;
  const Grid grid(setting);
  grid.ReleaseCells();
  // The image in the leading cell becomes the first of the new grid, as far as LayOut can still
  // fill the cells from there on.
  return grid.LayOut(columns, rows, setting.LeadingCell()->GetImageIndex());
}

bool IMAGE_ENGINE_OPERATION<kResize>::Execute(const OperationSetting& setting) {
  if (GivesWay(kResize) || !setting.window) return true;
  // Checked before the matrix is touched, so a refused rectangle leaves the cells where they were.
  if (!CanBePainted(rect)) return false;
  setting.matrix().Arrange(rect);
  setting.matrix().RefreshMaximized();

  const Grid grid(setting);
  for (const ShownImage& shown : setting.Shown()) {
    // An image that doesn't fit itself to the cell keeps its zoom when the window changes its
    // size.
    if (shown.image.view().fits_cell) grid.FitImageToCell(shown);
  }
  const bool rendered = grid.Redraw();
  // Asked again, since a newer request may have come in during the rendering. The notice and the
  // paint are then left to that one.
  if (GivesWay(kResize)) return true;
  grid.NotifyZoom();
  return grid.Show(rendered);
}

bool IMAGE_ENGINE_OPERATION<kSetScale>::Execute(const OperationSetting& setting) {
  if (IsQueued(kSetScale)) return true;
  // Written this way round it also turns down NaN, which `scale <= 0` would let through.
  if (!(scale > 0)) return false;
  Grid(setting).SetScale(scale);
  return true;
}

template <>
bool IMAGE_ENGINE_OPERATION<kSetSizeMode>::Execute(const OperationSetting& setting) {
  const Grid grid(setting);
  if (setting.size_mode == SizeMode::kFit) {
    // A fitted image must not stay shifted by an old pan. Those outside the cells are included,
    // since they may be shown later.
    for (TgbImageInstance* image : setting.AllImages()) image->view().pan = {};
  }
  return grid.Refresh();
}

template <>
bool IMAGE_ENGINE_OPERATION<kFitAll>::Execute(const OperationSetting& setting) {
  if (GivesWay(kFitAll)) return true;
  const Grid grid(setting);
  // Unlike kResize it also fits the images that don't have fits_cell set.
  for (const ShownImage& shown : setting.Shown()) grid.FitImageToCell(shown);
  const bool rendered = grid.Redraw();
  grid.NotifyZoom();
  return grid.Show(rendered);
}

template <>
bool IMAGE_ENGINE_OPERATION<kRepaint>::Execute(const OperationSetting& setting) {
  if (IsQueued(kRepaint)) return true;
  const Grid grid(setting);
  grid.painter().Execute();
  return grid.PaintWindow();
}

bool IMAGE_ENGINE_OPERATION<kShowInformation>::Execute(const OperationSetting& setting) {
  if (GivesWay(kShowInformation)) return true;
  // The module keeps the choice, while the loop below applies it to the cells there are now.
  setting.module().SetDrawOptionB(visible);
  for (const auto& cell : setting.matrix()) cell->EnsureLayer(kInformationLayer).SetVisible(visible);
  const Grid grid(setting);
  grid.painter().Execute();
  return grid.PaintWindow();
}

bool IMAGE_ENGINE_OPERATION<kToggleSingleCell>::Execute(const OperationSetting& setting) {
  const Grid grid(setting);
  // While one cell is maximized the point doesn't matter: a toggle anywhere leads back to the
  // grid.
  return setting.matrix().IsMaximized() ? grid.ReturnToGrid() : grid.Enlarge(grid.CellAt(point));
}

template <>
bool IMAGE_ENGINE_OPERATION<kLeaveSingleCell>::Execute(const OperationSetting& setting) {
  return Grid(setting).ReturnToGrid();
}

bool IMAGE_ENGINE_OPERATION<kReportImageAt>::Execute(const OperationSetting& setting) {
  const TgbImageInstance* image = setting.ImageOf(Grid(setting).CellAt(point));
  // A point without an image is no failure, and nothing is reported for it.
  return !image || setting.Notify(Notice::kImageAt, token, image->GetImageIndex());
}

bool IMAGE_ENGINE_OPERATION<kToggleMark>::Execute(const OperationSetting& setting) {
  const Grid grid(setting);
  TgbImageInstanceStack& images = setting.images();
  TgbImageInstance* image = setting.ImageOf(grid.CellAt(point));
  if (!image) return true;
  // In subset mode a toggle can only take the mark away. The mode is off while the mark changes,
  // and comes back only if marks are left: of two marked images the first toggle leaves a subset
  // of one, and the second brings all images back.
  if (images.GetSubsetMode()) {
    return grid.Reorder(setting.LeadingCell()->GetImageIndex(), [&] {
      images.SetSubsetMode(false);
      image->SetMarked(false);
      images.SetSubsetMode(grid.HasMarks());
    });
  }
  image->SetMarked(!image->IsMarked());
  grid.NotifyCurrentImage();
  return grid.ShowCaptions();
}

template <>
bool IMAGE_ENGINE_OPERATION<kClearMarks>::Execute(const OperationSetting& setting) {
  const Grid grid(setting);
  // Kept as a function because Reorder must release the cells before it runs. Outside subset mode
  // the same images stay in the cells, so new captions are enough.
  const auto clear = [&] {
    setting.images().SetSubsetMode(false);
    for (TgbImageInstance* image : setting.AllImages()) image->SetMarked(false);
  };
  if (setting.images().GetSubsetMode()) return grid.Reorder(0, clear);
  clear();
  return grid.ShowCaptions();
}

template <>
bool IMAGE_ENGINE_OPERATION<kSubsetOn>::Execute(const OperationSetting& setting) {
  const Grid grid(setting);
  // Without a mark the subset would be empty, so the request is answered with true and changes
  // nothing.
  if (setting.images().GetSubsetMode() || !grid.HasMarks()) return true;
  return grid.Reorder(0, [&] { setting.images().SetSubsetMode(true); });
}

template <>
bool IMAGE_ENGINE_OPERATION<kSubsetOff>::Execute(const OperationSetting& setting) {
  return !setting.images().GetSubsetMode() ||
         Grid(setting).Reorder(0, [&] { setting.images().SetSubsetMode(false); });
}

bool IMAGE_ENGINE_OPERATION<kToggleOwnView>::Execute(const OperationSetting& setting) {
  const Grid grid(setting);
  TgbImageMatrixCell* cell = grid.CellAt(point);
  TgbImageInstance* image = setting.ImageOf(cell);
  if (!image) return true;
  image->KeepsOwnView() ? grid.Rejoin({*cell, *image}) : setting.images().SetApart(*image);
  // Chosen after the change, since who keeps a view of his own can decide which image leads.
  grid.ChooseLeading();
  return grid.ShowCaptions();
}

template <>
bool IMAGE_ENGINE_OPERATION<kClearOwnViews>::Execute(const OperationSetting& setting) {
  const Grid grid(setting);
  for (const ShownImage& shown : setting.Shown()) {
    if (shown.KeepsOwnView()) grid.Rejoin(shown);
  }
  // Must come after the loop above, which finds the images to rejoin by this very flag. Those
  // outside the cells have nothing to show anew and only lose it.
  for (TgbImageInstance* image : setting.AllImages()) image->SetKeepsOwnView(false);
  grid.ChooseLeading();
  return grid.ShowCaptions();
}

}  // namespace NUV_image
