/*
 * Paints the cell matrix into its window and tells the host what the cells show. PaintWindow is
 * the hub: it first reports changed values, then blends and blits the images, or fills the area
 * with black when there are none. PaintAndShare is the same painting with a hook that sends the
 * cell pictures. The two Describe templates list the notices in one place, for NotifyNews to
 * filter and for NotifyView to send whole. The flag all_painted in the shared setting carries over
 * from one painting to the next whether the last one reached the window.
 */
#include "operation/basis.h"

#include <algorithm>

#include "operation/cells/labels.h"
#include "operation/coupling/fusion.h"
#include "operation/coupling/senders.h"

namespace NUV_image {
namespace {

bool HasChoiceOfStates(const TgbImageInstance& image) {
  const CurrentState state = image.GetState();
  return state && state.image().Records.size() > 1;
}

// Gives `tell` each notice about how the images are shown, with its parameters.
template <typename Tell>
void DescribeView(const OperationSetting& setting, const Tell& tell) {
  const TgbImageInstance* image = setting.LeadingShownImage();
  if (!image) return;
  const ViewSettings& view = image->view();
  // The pan is turned into screen directions first, so what the host hears fits the rotated or
  // flipped picture.
  const TgbRealValuePoint pan = view.orientation.ToScreen(view.pan);
  tell(Notice::kWindow, ToFixedPoint(view.window.width), ToFixedPoint(view.window.centre));
  tell(Notice::kZoom, 0, ToFixedPoint(setting.matrix().GetDisplayScale() * view.zoom));
  tell(Notice::kPan, platform::Truncate(pan.y), platform::Truncate(pan.x));
  tell(Notice::kRotation, 0, platform::Truncate(view.orientation.rotation));
  tell(Notice::kFlipVertical, 0, view.orientation.flip_vertical);
  tell(Notice::kFlipHorizontal, 0, view.orientation.flip_horizontal);
  tell(Notice::kInverted, 0, view.inverted);
}

// The same for the measurements that can be worked on.
template <typename Tell>
void DescribeMeasurements(const OperationSetting& setting, const Tell& tell) {
  const TgbImageMatrixCell* cell = setting.LeadingCell();
  // With several cells in view there is no image here, so the host hears "none selected" and a
  // count of 0 rather than nothing. The cell is read below only once an image was found.
  TgbImageInstance* image = setting.ShowsSingleCell() ? setting.ImageOf(cell) : nullptr;
  const bool has_selected = image && image->GetMeasurementObjects().Active() && !cell->HidesMeasurements();
  tell(Notice::kMeasurementSelected, 0, has_selected);
  tell(Notice::kMeasurementCount, 0, image ? image->GetMeasurementObjects().Count() : 0);
}

}  // namespace

// So its toolbar is right after every change, whatever gave way to what. What it was never told it doesn't
// show.
void TgbImageEngineOperarionBasis::NotifyNews() const {
  // While planes are shown, the host hears none of these values.
  if (setting_.matrix().ShowsPlanes()) return;
  const auto tell = [&](Notice notice, platform::WParam wparam, platform::LParam lparam) {
    const auto told = setting_.told.find(notice);
    if (told == setting_.told.end()) return;
    const bool is_news = setting_.module().GetReportShownImage() && told->second != std::pair(wparam, lparam);
    // An entry without a value is sent even when the module doesn't report shown images; one with
    // a value only when reporting is on and either parameter differs.
    if (is_news || !told->second) setting_.Notify(notice, wparam, lparam);
  };
  DescribeView(setting_, tell);
  DescribeMeasurements(setting_, tell);
}

// Sends the whole view without looking at what was told before.
void TgbImageEngineOperarionBasis::NotifyView() const {
  DescribeView(setting_, [&](auto... notice) { setting_.Notify(notice...); });
}

bool TgbImageEngineOperarionBasis::PaintWindow(const PaintHook& hook) const {
  // The flag is down from here on, and only a successful blit raises it again. Each early return
  // thus leaves it down, and the next call without a hook goes through PaintAndShare.
  const bool was_painted = std::exchange(setting_.all_painted, false);
  if (!setting_.paint || !platform::IsWindow(setting_.window)) return true;
  // What was rendered without painting is news to the partner too.
  if (!hook && !was_painted && !setting_.matrix().ShowsPlanes()) return PaintAndShare();
  NotifyNews();
  if (!hook && IsQueued(EngineMessage::kMagnifier)) return true;
  if (setting_.images().GetCount() > 0) {
    TgbImageEngineBlendingOperation(setting_).Execute();
    return setting_.all_painted = BlitBufferToWindow(setting_, setting_.matrix(), setting_.window, hook);
  }
  // The hook isn't called on this path, so no cell pictures go out when there are no images.
  return platform::PaintWindow(setting_.window, [&](const platform::Canvas& surface) {
    surface.Fill(setting_.matrix().GetRect(), platform::kBlack);
  });
}

bool TgbImageEngineOperarionBasis::PaintAndShare(const CellRecordKind& kind) const {
  // The hook runs between drawing the back buffer and painting the window. When a lens waits, the
  // pictures have been sent, but the false answer keeps the window as it was and the painting
  // counts as not done.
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
  // One object serves all the cells, so its two fonts are made once per call.
  const TgbImageEngineCellSpecialSymbols symbols(platform::FontOf(setting_.cell_font));
  for (const ShownImage& shown : setting_.Shown()) symbols.DrawImageNumber(shown);
}

void TgbImageEngineOperarionBasis::DrawOrientationLabelsAll(bool clear) const {
  for (const ShownImage& shown : setting_.Shown()) DrawCellOrientationLabels(shown, clear);
}

void TgbImageEngineOperarionBasis::ReleaseCells() const {
  // Goes through every cell of the matrix, also those without an image. The information layer is
  // only looked up, so a cell that has none doesn't get one here.
  for (const auto& cell : setting_.matrix()) {
    cell->EnsureLayer(kImageLayer).Shapes().Clear();
    ReleaseMeasurementLayer(*cell);
    if (TgbImageLayer* texts = cell->Layers().GetLayerUnchecked(kInformationLayer)) texts->Notes().Clear();
  }
}

bool TgbImageEngineOperarionBasis::NotifyCurrentImage() const {
  const TgbImageMatrixCell* cell = setting_.LeadingCell();
  const TgbImageInstance* image = setting_.ImageOf(cell);
  // False also when there is no leading image or the module doesn't report shown images.
  return image && setting_.module().GetReportShownImage() &&
         setting_.Notify(Notice::kCurrentImage, image->GetImageIndex(), cell->GetImageIndex());
}

bool TgbImageEngineOperarionBasis::NotifyZoom() const {
  const TgbImageInstance* image = setting_.LeadingShownImage();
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
  // The check for an empty list must come before front() and back() below.
  if (!module.GetPlaneDataLinked() || !setting_.window || shown.empty()) return;
  // Plane data goes out again only once more images have been read than the stored index covers,
  // and it goes before the range. The answer becomes the new index.
  if (StackGeometry(setting_.images()).CountRead() > module.GetLinkedPlaneIndex())
    module.SetLinkedPlaneIndex(TgbImagePlaneDataSender(setting_.images()).SendPlaneData(setting_.window));
  setting_.Notify(Notice::kShownRange, shown.back().image.GetImageIndex(),
                  shown.front().image.GetImageIndex());
}

void TgbImageEngineOperarionBasis::NotifyPresentationStates() const {
  if (!setting_.module().GetReportShownImage() || !setting_.module().GetReportMaskState()) return;
  // With several cells the choice of states is reported as absent, with index 0. The mask notice
  // below instead looks at all shown images, and one with a mask is enough.
  const TgbImageInstance* alone =
      setting_.ShowsSingleCell() ? setting_.ImageOf(setting_.LeadingCell()) : nullptr;
  setting_.Notify(Notice::kHasStates, alone ? alone->GetImageIndex() : 0, alone && HasChoiceOfStates(*alone));
  const auto has_mask = [](const ShownImage& shown) { return shown.image.HasMaskOperation(); };
  setting_.Notify(Notice::kHasMask, 0, std::ranges::any_of(setting_.Shown(), has_mask));
}

}  // namespace NUV_image
