/*
 * Puts images into cells, gives them their state, window and geometry, and has the result rendered
 * and painted. After `FillCells`, `FollowLeading` takes each shown image through
 * `ShowImageInCell`, and `Refresh` then renders, tells the host and paints. The order inside these
 * steps counts: a state and a VOI item are chosen before the window is read from them, and the
 * changes of the leading view come on top.
 */
#include "operation/refresh.h"

#include <algorithm>

#include "operation/coupling/planes.h"
#include "render/displayed_area.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

std::string LabelOf(const ndl::TanDICOMInstanceStackImage& image, std::int32_t state) {
  const auto lock = image.Lock();
  // The label is returned as a copy, made while the lock is still held.
  return image.Records[state].Label;
}

// What the user has chosen for all images, if this one has it.
std::optional<std::int32_t> FindChosenState(const TgbImageInstance& image) {
  const ChosenState chosen = image.GetModule().GetChosenState();
  if (chosen.image < 0) return std::nullopt;
  // State 0 and the image's own choice can be used by number. In another image the same state may
  // have a different number, so it is looked up by its label.
  if (chosen.state == 0 || chosen.image == image.GetImageIndex()) return chosen.state;
  const std::string label = LabelOf(image.GetImageStack().GetImage(chosen.image), chosen.state);
  const CurrentState state = image.GetState();
  if (!state) return std::nullopt;
  const auto& records = state.image().Records;
  // Record 0 is skipped, as state 0 was dealt with above. The result counts from the true
  // beginning, so it can be used as a state number.
  const auto found = std::find_if(records.begin() + 1, records.end(),
                                  [&](const auto& record) { return record.Label == label; });
  return found == records.end() ? std::nullopt : std::optional<std::int32_t>(found - records.begin());
}

}  // namespace

void TakeChosenState(const TgbImageInstance& image) {
  TgbImageInstanceModule& module = image.GetModule();
  const std::int32_t index = image.GetImageIndex();
  module.SelectPresentationState(
      index, FindChosenState(image).value_or(image.GetPresentationStatePropertyConst().GetMode()));
  module.GetVOIsOff() ? module.DisableVOI(index) : module.SelectVOI(index, module.GetChosenVOI());
}

void ResetWindow(TgbImageInstance& image) {
  const TgbImageInstanceModule& module = image.GetModule();
  ViewSettings& view = image.view();
  // A negative index means that no VOI item is selected. The old window values then stay in the
  // view, marked as automatic.
  view.auto_window = module.GetVOIIndex(image.GetImageIndex()) < 0;
  if (!view.auto_window) view.window = module.GetVOIWindow(image.GetImageIndex());
}

void ResetCell(const ShownImage& shown) {
  if (shown.KeepsOwnView()) return;
  ResetWindow(shown.image);
  ApplyDisplayedArea(shown.image, shown.cell);
}

void TgbImageEngineRefreshOperation::FillCells(std::int32_t first) const {
  for (const auto& cell : setting_.matrix()) {
    // `first` moves on only while there are images: from 1 on, 3 images fill 4 cells with 1, 2 and
    // twice `kNoImage`.
    cell->SetImageIndex(first < setting_.images().GetCount() ? first++ : TgbImageMatrixCell::kNoImage);
  }
}

void TgbImageEngineRefreshOperation::FollowLeading() const {
  TgbImageInstance& leading = setting_.images().GetLeading();
  const std::vector<ShownImage> cells = setting_.Shown();
  // The leading image may have to fit a new cell, before the others can look like it.
  for (const bool its_own : {true, false}) {
    for (const ShownImage& shown : cells) {
      if ((&shown.image == &leading) == its_own) ShowImageInCell(leading, shown);
    }
  }
  // Only now may another image lead. Chosen before the loops, a newly shown one would be the
  // source of the copies, and the user's changes would be lost.
  ChooseLeading();
}

void TgbImageEngineRefreshOperation::ChooseLeading() const {
  TgbImageInstance* leading = setting_.LeadingShownImage();
  if (leading && !leading->KeepsOwnView()) setting_.images().SetLeading(*leading);
}

void TgbImageEngineRefreshOperation::ShowImageInCell(TgbImageInstance& leading,
                                                     const ShownImage& shown) const {
  // Its presentation states, its plane and its texts come with its frame.
  if (!setting_.module().IsImageReady(shown.image.GetImageIndex())) shown.image.GetStackImage();
  // Comes after the frame has been fetched, because the plane that a partner is compared by
  // arrives with it.
  MeetPartner(setting_, shown.image);

  if (&shown.image != &leading && !shown.KeepsOwnView()) {
    // From the general to the particular: the state, its displayed area, then what the user
    // changed in the leading view. Another order would overwrite those changes.
    TakeChosenState(shown.image);
    ApplyDisplayedArea(shown.image, shown.cell);
    leading.CopyViewSettingsTo(shown.image);
  }
  // Asked after the copy, which may have changed the view.
  if (shown.image.view().fits_cell) FitImageToCell(shown);
}

void TgbImageEngineRefreshOperation::FitImageToCell(const ShownImage& shown) const {
  FitDisplayedArea(shown.image, shown.cell);
}

void TgbImageEngineRefreshOperation::RescaleForLayout(std::int32_t columns, std::int32_t rows) const {
  const platform::Size whole = setting_.matrix().GetRect().size();
  const auto shorter_side = [&](std::int32_t across, std::int32_t down) {
    const std::int32_t gap = setting_.matrix().GetGap();
    // Each cell has a gap after it and the grid one more before it. With a gap of 4, 804 x 404
    // gives 400 - 4 = 396 for a single cell and 200 - 4 = 196 in a 2 x 2 grid: a scale of about
    // 0.495.
    return std::min((whole.width - gap) / across, (whole.height - gap) / down) - gap;
  };
  const std::int32_t single = shorter_side(1, 1), cell = shorter_side(columns, rows);
  // In a window too small for the gaps a side can be zero or less; the scale then stays as it was.
  if (single > 0 && cell > 0) SetScale(1.0 * cell / single);
}

void TgbImageEngineRefreshOperation::SetScale(double scale) const {
  setting_.matrix().SetDisplayScale(scale);
  setting_.module().SetCommonZoom(scale);
}

bool TgbImageEngineRefreshOperation::Redraw() const {
  DrawCellCaptions();
  if (!setting_.pool.PostRedrawAll(setting_.size_mode == SizeMode::kFit)) return true;
  const bool rendered = setting_.pool.Wait();
  DrawOrientationLabelsAll(/*clear=*/true);
  return rendered;
}

bool TgbImageEngineRefreshOperation::Show(bool rendered) const {
  painter_.DrawAllCells(TgbImageEnginePaletteColorOperation::Rendered::kAll);
  // `PaintAndShare` stands first so that it runs even when rendering failed.
  return PaintAndShare() && rendered;
}

bool TgbImageEngineRefreshOperation::Refresh() const {
  if (GivesWay(EngineMessage::kSetSizeMode)) return true;
  const bool rendered = Redraw();
  NotifyPresentationStates();
  NotifyShownRange();
  return Show(rendered);
}

}  // namespace NUV_image
