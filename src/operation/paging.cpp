/*
 * Moves the stretch of the stack that the cells show. An operation that a newer message makes
 * needless returns true at once; otherwise `Page` works out the new first image, refills the
 * cells, tells the host and refreshes. Nothing is kept between operations: the current place is
 * read from the first cell each time.
 */
#include "operation/paging.h"

#include <algorithm>

#include "operation/refresh.h"

namespace NUV_image {
namespace {

using enum EngineMessage;

// A window that waits counts in the steps of the image that was asked for before it.
bool GivesWayTo(EngineMessage newer) { return GivesWay(newer) && !IsQueued(kDraw); }

// The stretch of the stack that the cells show.
class Page : public TgbImageEngineRefreshOperation {
 public:
  using TgbImageEngineRefreshOperation::TgbImageEngineRefreshOperation;

  std::int32_t Length() const { return setting_.matrix().GetCount(); }
  std::int32_t LastImage() const { return setting_.images().GetCount() - 1; }

  // The enlarged cell stays the same, until the page can go no further.
  bool Step(std::int32_t step) const {
    // With 10 images in 4 cells the page stops at 6. A further step forward leaves the cells
    // alone, and an enlarged cell that shows 7 goes on to 8, which is cell 8 - 6 = 2.
    if (!MoveTo(First() + step) && setting_.matrix().IsMaximized()) {
      const std::int32_t image = setting_.LeadingCell()->GetImageIndex() + step;
      if (setting_.FindImage(image)) Turn(First(), image - First());
    }
    NotifyCurrentImage();
    NotifyPresentationStates();
    return Refresh();
  }

  bool Leaf(std::int32_t pages) const {
    // Ten images in 4 cells go from 0 to 4 and then to 6, not 8; back from there to 2 and 0.
    MoveTo(First() + pages * Length());
    NotifyCurrentImage();
    return Refresh();
  }

  bool GoTo(std::int32_t image) const {
    image = std::max(std::min(image, LastImage()), 0);
    const std::int32_t first = Held(image);
    // Turns also when the first image stays: the enlarged cell may have to change.
    Turn(first, image - first);
    NotifyCurrentImage();
    return Refresh();
  }

 private:
  std::int32_t First() const { return setting_.matrix().GetCell(0).GetImageIndex(); }
  // The last page is a full one.
  std::int32_t Held(std::int32_t first) const {
    // The limit of 0 wins when the stack is shorter than the page: 3 images in 4 cells give at
    // most -1, then 0.
    return std::max(std::min(first, LastImage() + 1 - Length()), 0);
  }

  bool MoveTo(std::int32_t first) const {
    if (Held(first) == First()) return false;
    Turn(Held(first), std::nullopt);
    return true;
  }

  void Turn(std::int32_t first, std::optional<std::int32_t> enlarged_cell) const {
    TgbImageMatrix& matrix = setting_.matrix();
    // The cells let go of their images before they are refilled, and follow the leading one last,
    // once the enlarged cell is settled.
    ReleaseCells();
    FillCells(first);
    if (matrix.IsMaximized() && enlarged_cell) {
      matrix.SetActiveCellByIndex(*enlarged_cell);
      matrix.RefreshMaximized();
    }
    FollowLeading();
  }
};

}  // namespace

template <>
bool IMAGE_ENGINE_OPERATION<kStepForward>::Execute(const OperationSetting& setting) {
  return GivesWayTo(kStepForward) || Page(setting).Step(1);
}

template <>
bool IMAGE_ENGINE_OPERATION<kStepBack>::Execute(const OperationSetting& setting) {
  return GivesWayTo(kStepBack) || Page(setting).Step(-1);
}

template <>
bool IMAGE_ENGINE_OPERATION<kPageForward>::Execute(const OperationSetting& setting) {
  return GivesWayTo(kPageForward) || Page(setting).Leaf(1);
}

template <>
bool IMAGE_ENGINE_OPERATION<kPageBack>::Execute(const OperationSetting& setting) {
  return GivesWayTo(kPageBack) || Page(setting).Leaf(-1);
}

template <>
bool IMAGE_ENGINE_OPERATION<kGoFirst>::Execute(const OperationSetting& setting) {
  return GivesWayTo(kGoFirst) || Page(setting).GoTo(0);
}

template <>
bool IMAGE_ENGINE_OPERATION<kGoLast>::Execute(const OperationSetting& setting) {
  const Page page(setting);
  return GivesWayTo(kGoLast) || page.GoTo(page.LastImage());
}

bool IMAGE_ENGINE_OPERATION<kShowImage>::Execute(const OperationSetting& setting) {
  return GivesWayTo(kShowImage) || Page(setting).GoTo(index);
}

}  // namespace NUV_image
