/*
 * Turns a stack into a ring of projections around z and shows one of them in a single cell. The
 * buffers are made here empty and filled elsewhere; the image index chooses among them, and steps
 * or angles are wrapped so that the ring has no end. The target cross lives in the shapes of the
 * cell's image layer. Redraws and picked points go out as messages to the thread given at the
 * start.
 */
#include "mpr/navigation/control.h"

#include <algorithm>
#include <cmath>

#include "include/engine/commands.h"
#include "mpr/marks.h"
#include "platform/windows/messages.h"

namespace NUV_image {
namespace {

constexpr std::int32_t kFullTurn = 360;
constexpr platform::Pen kTargetPen{.color = platform::kRed, .width = 2};

// From 0 up to `period`.
std::int32_t Wrapped(std::int32_t number, std::int32_t period) { return (number % period + period) % period; }

}  // namespace

TgbMPRNavigationControl::TgbMPRNavigationControl(TgbImageInstanceStack& images, platform::Size client_area,
                                                 platform::ThreadId notify_thread)
    : TgbMPRInstance(images, /*meets_partner=*/false), notify_thread_(notify_thread) {
  SetSlabMode(components::SlabMode::kMaximum);
  view().aspect = GetSpacing(kAxisZ) / GetSpacing(kAxisX);
  // The projections have their top row first.
  view().orientation.flip_vertical = true;
  SetCellRect(client_area);
}

void TgbMPRNavigationControl::SetCellRect(platform::Size client_area) {
  const auto rect = platform::Rect::At({}, client_area);
  if (matrix_.IsEmpty()) {
    // Without a layout there is no cell, and the lines below would use a null one. A later call
    // with a real size tries again.
    if (!matrix_.SetLayout(1, 1, rect)) return;
    matrix_.SetActiveCell(0, 0)->SetImageIndex(0);
  }
  matrix_.Arrange(rect);
  SetZoom(FittingZoom(GetCell()->GetRect().size()));
}

double TgbMPRNavigationControl::GetDiagonal() const {
  const auto extent = [this](VolumeAxis axis) { return shape().GetSize(axis) * GetSpacing(axis); };
  return std::hypot(extent(kAxisX), extent(kAxisY));
}

// A projection is as wide as the diagonal, and has a row for each image.
double TgbMPRNavigationControl::FittingZoom(platform::Size cell) const {
  // The zoom is window pixels per row. For a cell of 300 x 200, 100 images 2 mm apart and a
  // diagonal of 400 mm, the height allows 2 and the width 1.5, so 1.5 is taken.
  return std::min(1.0 * cell.height / shape().GetSize(kAxisZ),
                  cell.width * GetSpacing(kAxisZ) / GetDiagonal());
}

bool TgbMPRNavigationControl::EnsureObliqueBuffers() {
  // A running pass may be writing to the buffers, and clearing them would pull them from under it.
  if (!obliques_.IsDone()) return false;
  obliques_.Clear();
  while (obliques_.Count() < kObliqueCount) obliques_.Add();
  return true;
}

std::int32_t TgbMPRNavigationControl::GetAngleStep() const {
  return obliques_.IsEmpty() ? 0 : kFullTurn / obliques_.Count();
}

components::ObliquePlane TgbMPRNavigationControl::GetProjection(std::int32_t degrees) const {
  // A slab as thick as the diagonal, through the middle, holds the whole volume at each angle: 400
  // x 300 mm across z makes it 500 mm.
  return {.axis = kAxisZ,
          .base = kCoronalView,
          .degrees = 1.0 * degrees,
          .slab = {.position = 0, .thickness = GetDiagonal()}};
}

void TgbMPRNavigationControl::SelectOblique(std::int32_t index) {
  // Goes round at both ends: with twelve projections, -1 becomes 11 and 12 becomes 0.
  if (!obliques_.IsEmpty()) SetImageIndex(Wrapped(index, obliques_.Count()));
}

void TgbMPRNavigationControl::SelectObliqueByAngle(std::int32_t degrees) {
  const std::int32_t step = GetAngleStep(), angle = Wrapped(degrees, kFullTurn);
  // With a step of 30, 45 degrees gives 1 and 46 gives 2. 350 gives 12, which wraps to 0. A step
  // of 0 means no buffers, and must not be divided by.
  if (step > 0) SelectOblique(angle / step + (angle % step > step / 2));
}

bool TgbMPRNavigationControl::RefreshCell() {
  if (GetCell()) GetCell()->EnsureLayer(kImageLayer).Shapes().Clear();
  return GetCell() != nullptr;
}

void TgbMPRNavigationControl::MoveTarget(platform::Point point) {
  // The refresh comes first, so that the cross drawn before is gone and only one stands.
  if (RefreshCell()) TgbTargetControl{point}.Draw(GetCell()->EnsureLayer(kImageLayer).Shapes(), kTargetPen);
}

bool TgbMPRNavigationControl::RequestUpdate() const {
  return platform::PostToThread(notify_thread_, Command::kNavigationRedraw);
}

bool TgbMPRNavigationControl::SendTriangulationPoint() const {
  return TgbSendTriangulationPoint{notify_thread_, GetModule().GetCellRecordsWindow()}.Send(picked_);
}

}  // namespace NUV_image
