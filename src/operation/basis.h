#pragma once

#include "operation/cells/painter.h"

namespace NUV_image {

// The steps that operations on the cells of the image view are made of. It lives within one `Execute`.
class TgbImageEngineOperarionBasis {
 public:
  explicit TgbImageEngineOperarionBasis(const OperationSetting& setting)
      : setting_(setting), painter_(setting) {}

  // Has the worker render the visible cells, and waits. Images with their own view take part only with
  // `force`. False when one failed.
  template <OperationKind kKind>
  bool Render(const OperationParameters<kKind>& parameters, bool force) const {
    return !setting_.pool.PostRequest(TgbImageOperationContext<kKind>(parameters), force) ||
           setting_.pool.Wait();
  }
  // The same for one cell, which needn't be in the matrix. Answers whether that has succeeded.
  template <OperationKind kKind>
  bool RenderCell(const OperationParameters<kKind>& parameters, TgbImageMatrixCell& cell,
                  TgbImageInstance& image) const {
    return setting_.pool.PostImageRequest(TgbImageOperationContext<kKind>(parameters), cell, image) &&
           setting_.pool.Wait();
  }

  // True also when there is no window, or the setting says not to paint. Without a hook the painting is left
  // to a lens that waits, which would otherwise flicker. The fusion window gets a new blend.
  bool PaintWindow(const PaintHook& hook = {}) const;
  // The same, and a partner gets the cells' second pictures.
  bool PaintAndShare(const CellRecordKind& kind = ImageCellKind) const;
  const TgbImageEnginePaletteColorOperation& painter() const { return painter_; }

  // The enlarged cell wherever the point is. Null in a gap, and outside.
  TgbImageMatrixCell* CellAt(platform::Point point) const;

  void DrawCellCaptions() const;
  void DrawOrientationLabelsAll(bool clear) const;
  // Before the cells get other images: takes away all that belongs to the present ones.
  void ReleaseCells() const;

  // What the host hears after a change. Painting corrects whatever else its toolbar shows.
  bool NotifyCurrentImage() const;
  bool NotifyZoom() const;
  bool NotifyLayoutMode() const;
  void NotifyShownRange() const;
  void NotifyPresentationStates() const;
  void NotifyView() const;

 private:
  void NotifyNews() const;

 protected:
  const OperationSetting& setting_;
  const TgbImageEnginePaletteColorOperation painter_;
};

}  // namespace NUV_image
