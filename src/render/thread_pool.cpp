/*
 * Chooses which image and cell pairs a request goes to, and posts them to the worker as one batch.
 * The posts for all visible cells collect their targets from the matrix, while the others build a
 * single target from what the caller names. Anything that changes an image must happen before the
 * post, because the worker has the images from then on.
 */
#include "render/thread_pool.h"

#include "display/cells/matrix.h"
#include "render/parameters.h"

namespace NUV_image {

std::vector<RenderTarget> TgbImageThreadPool::VisibleTargets(bool with_independent) const {
  std::vector<RenderTarget> targets;
  const auto add = [&](TgbImageMatrixCell* cell) {
    // The index is checked before `GetInstance`, so a cell that points past the stack gets no
    // request.
    if (!cell || !cell->HasImage() || cell->GetImageIndex() >= images_.GetCount()) return;
    TgbImageInstance& image = images_.GetInstance(cell->GetImageIndex());
    if (with_independent || !image.KeepsOwnView()) targets.push_back({&image, cell});
  };
  if (matrix_.IsMaximized()) {
    add(matrix_.GetActiveCell());
  } else {
    // With 4 cells and 3 images, cells 0 to 2 are looked at.
    for (std::int32_t i = 0; i < std::min(matrix_.GetCount(), images_.GetCount()); ++i)
      add(&matrix_.GetCell(i));
  }
  return targets;
}

bool TgbImageThreadPool::PostRequest(const iIMAGE_OPERATION_CONTEXT& context, bool force) {
  images_.SetAttached(false);
  return worker_.Post(context, VisibleTargets(force));
}

bool TgbImageThreadPool::PostRedrawAll(bool fit) {
  if (fit) {
    // Only images without an independent view are refitted, but the forced request below redraws
    // the others too.
    for (const RenderTarget& target : VisibleTargets(false)) target.image->view().fits_cell = true;
  }
  return PostRequest(TgbImageOperationContext<OperationKind::kDraw>({view_change::Redraw{}}), /*force=*/true);
}

bool TgbImageThreadPool::PostCellRequest(const iIMAGE_OPERATION_CONTEXT& context, TgbImageMatrixCell& cell,
                                         std::int32_t position) {
  return position >= 0 && position < images_.GetCount() &&
         PostImageRequest(context, cell, images_.GetInstance(position));
}

bool TgbImageThreadPool::PostImageRequest(const iIMAGE_OPERATION_CONTEXT& context, TgbImageMatrixCell& cell,
                                          TgbImageInstance& image) {
  const RenderTarget target{&image, &cell};
  // The span covers a local, which may end here because the batch copies its targets.
  return worker_.Post(context, {&target, 1});
}

bool TgbImageThreadPool::PostViewRequests(const iIMAGE_OPERATION_CONTEXT& context, TgbImageInstance& image) {
  return !matrix_.IsEmpty() && PostImageRequest(context, matrix_.GetCell(0), image);
}

}  // namespace NUV_image
