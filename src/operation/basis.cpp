#include "operation/basis.h"

#include <algorithm>

#include "operation/cells/labels.h"
#include "operation/coupling/senders.h"

namespace NUV_image {
namespace {

bool HasChoiceOfStates(const TgbImageInstance& image) {
  const CurrentState state = image.GetState();
  return state && state.image().Records.size() > 1;
}

}  // namespace

bool TgbImageEngineOperarionBasis::PaintWindow(const PaintHook& hook) const {
  setting_.all_painted = false;
  if (!setting_.paint || !platform::IsWindow(setting_.window)) return true;
  if (!hook && IsQueued(EngineMessage::kMagnifier)) return true;
  if (setting_.images().GetCount() > 0) {
    return setting_.all_painted = BlitBufferToWindow(setting_, setting_.matrix(), setting_.window, hook);
  }
  return platform::PaintWindow(setting_.window, [&](const platform::Canvas& surface) {
    surface.Fill(setting_.matrix().GetRect(), platform::kBlack);
  });
}

bool TgbImageEngineOperarionBasis::PaintAndShare(const CellRecordKind& kind) const {
  return PaintWindow([&](const platform::Canvas&) {
    SendCellImageRecords(setting_, kind);
    return !IsQueued(EngineMessage::kMagnifier);
  });
}

TgbImageMatrixCell* TgbImageEngineOperarionBasis::CellAt(platform::Point point) const {
  const TgbImageMatrix& matrix = setting_.matrix();
  if (matrix.IsMaximized()) return matrix.GetActiveCell();
  const auto found =
      std::ranges::find_if(matrix, [&](const auto& cell) { return cell->GetRect().Contains(point); });
  return found == matrix.end() ? nullptr : found->get();
}

void TgbImageEngineOperarionBasis::DrawCellCaptions() const {
  const TgbImageEngineCellSpecialSymbols symbols(platform::FontOf(setting_.cell_font));
  for (const ShownImage& shown : setting_.Shown()) symbols.DrawImageNumber(shown);
}

void TgbImageEngineOperarionBasis::DrawOrientationLabelsAll(bool clear) const {
  for (const ShownImage& shown : setting_.Shown()) DrawCellOrientationLabels(shown, clear);
}

void TgbImageEngineOperarionBasis::ReleaseCells() const {
  for (const auto& cell : setting_.matrix()) {
    cell->EnsureLayer(kImageLayer).Shapes().Clear();
    ReleaseMeasurementLayer(*cell);
    if (TgbImageLayer* texts = cell->Layers().GetLayerUnchecked(kInformationLayer)) texts->Notes().Clear();
  }
}

bool TgbImageEngineOperarionBasis::NotifyCurrentImage() const {
  const TgbImageMatrixCell* cell = setting_.LeadingCell();
  const TgbImageInstance* image = setting_.ImageOf(cell);
  return image && setting_.module().GetReportShownImage() &&
         setting_.Notify(Notice::kCurrentImage, image->GetImageIndex(), cell->GetImageIndex());
}

bool TgbImageEngineOperarionBasis::NotifyZoom() const {
  const TgbImageInstance* image = setting_.ImageOf(setting_.LeadingCell());
  return image && setting_.module().GetReportShownImage() &&
         setting_.Notify(Notice::kZoom, 0,
                         ToFixedPoint(setting_.matrix().GetDisplayScale() * image->GetZoom()));
}

bool TgbImageEngineOperarionBasis::NotifyLayoutMode() const {
  return setting_.Notify(Notice::kSingleCell, 0, setting_.ShowsSingleCell());
}

void TgbImageEngineOperarionBasis::NotifyShownRange() const {
  const std::vector<ShownImage> shown = setting_.Shown();
  TgbImageInstanceModule& module = setting_.module();
  if (!module.GetPlaneDataLinked() || !setting_.window || shown.empty()) return;
  if (StackGeometry(setting_.images()).CountRead() > module.GetLinkedPlaneIndex())
    module.SetLinkedPlaneIndex(TgbImagePlaneDataSender(setting_.images()).SendPlaneData(setting_.window));
  setting_.Notify(Notice::kShownRange, shown.back().image.GetImageIndex(),
                  shown.front().image.GetImageIndex());
}

void TgbImageEngineOperarionBasis::NotifyPresentationStates() const {
  if (!setting_.module().GetReportShownImage() || !setting_.module().GetReportMaskState()) return;
  const TgbImageInstance* alone =
      setting_.ShowsSingleCell() ? setting_.ImageOf(setting_.LeadingCell()) : nullptr;
  setting_.Notify(Notice::kHasStates, alone ? alone->GetImageIndex() : 0, alone && HasChoiceOfStates(*alone));
  const auto has_mask = [](const ShownImage& shown) { return shown.image.HasMaskOperation(); };
  setting_.Notify(Notice::kHasMask, 0, std::ranges::any_of(setting_.Shown(), has_mask));
}

}  // namespace NUV_image
