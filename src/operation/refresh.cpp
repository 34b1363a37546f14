#include "operation/refresh.h"

#include <algorithm>

#include "operation/coupling/planes.h"
#include "render/displayed_area.h"

namespace NUV_image {
namespace {

std::string CurrentLabel(const TgbImageInstance& image) {
  const CurrentState state = image.GetState();
  return state ? state->Label : "";
}

std::optional<std::int32_t> FindState(const TgbImageInstance& image, const std::string& label) {
  const CurrentState state = image.GetState();
  if (!state) return std::nullopt;
  const auto& records = state.image().Records;
  const auto found = std::ranges::find(records, label, &ndl::TanStackViewPresentationState::Label);
  return found == records.end() ? std::nullopt : std::optional<std::int32_t>(found - records.begin());
}

}  // namespace

void ResetWindow(TgbImageInstance& image) {
  TgbImageInstanceModule& module = image.GetModule();
  module.SetPresentationStateMode(true);
  ViewSettings& view = image.view();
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
    cell->SetImageIndex(first < setting_.images().GetCount() ? first++ : TgbImageMatrixCell::kNoImage);
  }
}

void TgbImageEngineRefreshOperation::FollowLeading(TgbImageInstance* leading) const {
  if (!leading) return;
  const std::vector<ShownImage> cells = setting_.Shown();
  // The leading image may have to fit a new cell, before the others can look like it.
  for (const bool its_own : {true, false}) {
    for (const ShownImage& shown : cells) {
      if ((&shown.image == leading) == its_own) ShowImageInCell(*leading, shown);
    }
  }
}

void TgbImageEngineRefreshOperation::ShowImageInCell(TgbImageInstance& leading,
                                                     const ShownImage& shown) const {
  // Its presentation states, its plane and its texts come with its frame.
  if (!setting_.module().IsImageReady(shown.image.GetImageIndex())) shown.image.GetStackImage();
  MeetPartner(setting_, shown.image);

  if (&shown.image == &leading) {
    if (leading.view().fits_cell) FitImageToCell(shown);
  } else if (!shown.image.GetState()) {
    shown.image.view() = leading.view();  // it can't be read, but the next image will follow it
    shown.image.view().window = setting_.module().CarryWindow(leading.view().window, leading.GetImageIndex(),
                                                              shown.image.GetImageIndex());
  } else if (CarryPresentationState(leading, shown.image)) {
    ResetCell(shown);
    if (!shown.KeepsOwnView()) shown.image.view().inverted = leading.view().inverted;
  } else if (!shown.KeepsOwnView()) {
    leading.CopyViewSettingsTo(shown.image);
    const ViewSettings& view = shown.image.view();
    if (view.fits_cell && view.aspect != leading.view().aspect) FitImageToCell(shown);
  }
}

bool TgbImageEngineRefreshOperation::CarryPresentationState(const TgbImageInstance& leading,
                                                            TgbImageInstance& image) const {
  TgbImageInstanceModule& module = setting_.module();
  TgbPresentationStateProperty& property = image.GetPresentationStateProperty();
  const std::int32_t index = image.GetImageIndex();
  const std::int32_t leading_state = module.GetPresentationStateIndex(leading.GetImageIndex());

  if (leading_state > 0 && !leading.GetPresentationStatePropertyConst().IsGeometryShared()) {
    module.SelectPresentationState(index,
                                   FindState(image, CurrentLabel(leading)).value_or(property.GetMode()));
    if (const std::int32_t state = module.GetPresentationStateIndex(index); state > 0)
      property.SetMode(state);
    property.SetDisplayedAreaApplied(false);
    return true;
  }
  if (leading_state == 0) {
    module.SelectPresentationState(index, 0);
    CarryVoiChoice(leading, image);
  } else if (!property.IsDisplayedAreaApplied()) {
    module.SelectPresentationState(index, property.GetMode());
    if (leading.IsAutoWindow()) CarryVoiChoice(leading, image);
  }
  // From the image as it was acquired it goes back to its state as soon as the leading one does.
  property.SetDisplayedAreaApplied(leading_state != 0);
  return false;
}

void TgbImageEngineRefreshOperation::CarryVoiChoice(const TgbImageInstance& leading,
                                                    const TgbImageInstance& image) const {
  TgbImageInstanceModule& module = setting_.module();
  const std::int32_t voi = module.GetVOIIndex(leading.GetImageIndex());
  if (voi < 0) return;
  if (module.IsVOIShown(leading.GetImageIndex())) {
    module.SelectVOI(image.GetImageIndex(), voi);
  } else {
    module.DisableVOI(image.GetImageIndex());
  }
}

void TgbImageEngineRefreshOperation::FitImageToCell(const ShownImage& shown) const {
  FitDisplayedArea(shown.image, shown.cell);
}

void TgbImageEngineRefreshOperation::RescaleForLayout(std::int32_t columns, std::int32_t rows) const {
  const platform::Size whole = setting_.matrix().GetRect().size();
  const auto shorter_side = [&](std::int32_t across, std::int32_t down) {
    const std::int32_t gap = setting_.matrix().GetGap();
    return std::min((whole.width - gap) / across, (whole.height - gap) / down) - gap;
  };
  const std::int32_t single = shorter_side(1, 1), cell = shorter_side(columns, rows);
  if (single > 0 && cell > 0) SetScale(1.0 * cell / single);
}

void TgbImageEngineRefreshOperation::SetScale(double scale) const {
  setting_.matrix().SetDisplayScale(scale);
  setting_.module().SetCommonZoom(scale);
}

GreyWindow TgbImageEngineRefreshOperation::LeadingWindow() const {
  const TgbImageInstance* leading = setting_.LeadingShownImage();
  return leading ? leading->view().window : GreyWindow();
}

BatchResult TgbImageEngineRefreshOperation::Redraw() const {
  DrawCellCaptions();
  if (!setting_.pool.PostRedrawAll(setting_.size_mode == SizeMode::kFit)) return {};
  const BatchResult result = setting_.pool.Wait();
  DrawOrientationLabelsAll(/*clear=*/true);
  return result;
}

bool TgbImageEngineRefreshOperation::Show(const BatchResult& result) const {
  painter_.DrawAllCells(TgbImageEnginePaletteColorOperation::Rendered::kAll);
  return PaintAndShare() && !result.any_failed;
}

bool TgbImageEngineRefreshOperation::Refresh() const {
  if (IsQueued(EngineMessage::kSetSizeMode)) return true;
  const BatchResult result = Redraw();
  if (result.any_succeeded) {
    NotifyPresentationStates();
    NotifyShownRange();
    if (const GreyWindow window = LeadingWindow(); window != window_before_)
      NotifyGreyWindow(setting_.window, window);
  }
  return Show(result);
}

}  // namespace NUV_image
