#pragma once

#include "operation/basis.h"

namespace NUV_image {

// The steps of the operations that change which images the cells show, or how large the cells are.
class TgbImageEngineRefreshOperation : public TgbImageEngineOperarionBasis {
 public:
  using TgbImageEngineOperarionBasis::TgbImageEngineOperarionBasis;

  // The cells show the images from `first` on, as far as there are any.
  void FillCells(std::int32_t first) const;
  // After other images have come on show: they take what the user has changed in the view of the leading one.
  void FollowLeading() const;
  // The first on show that doesn't keep its own view leads from now on. Without any the last one goes on.
  void ChooseLeading() const;
  void ShowImageInCell(TgbImageInstance& leading, const ShownImage& shown) const;
  void FitImageToCell(const ShownImage& shown) const;

  // Sets the scale that all cells share: how large one of such a grid is beside a single one.
  void RescaleForLayout(std::int32_t columns, std::int32_t rows) const;
  void SetScale(double scale) const;

  // Renders every visible cell with its caption and letters, in the setting's size mode. False when one
  // failed.
  bool Redraw() const;
  // Colours what `Redraw` has made, and paints it: an image that failed mustn't hold back the others.
  bool Show(bool rendered) const;
  // Both, and tells the host about the new images in between. It gives way to a change of the size mode.
  bool Refresh() const;
};

// Gives an image the state and the VOI item that the user has chosen for all, or else its own.
void TakeChosenState(const TgbImageInstance& image);
// Gives an image the window of its VOI item, or the automatic one when it has none.
void ResetWindow(TgbImageInstance& image);
// Gives an image the window and the geometry of its presentation state, unless it keeps its own view.
void ResetCell(const ShownImage& shown);

}  // namespace NUV_image
