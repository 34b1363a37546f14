/*
 * Renders the shown images after a change of their view or of what lies over them. A change of the
 * view goes through Drawing, which picks the images that take part and then either only stores the
 * new values or also renders and paints. The other operations use the basis directly, and but for
 * the displayed area they end by painting the window. When GivesWay holds, a draw still stores its
 * values, while the others do nothing and answer false.
 */
#include "operation/drawing.h"

#include "operation/basis.h"
#include "operation/cells/labels.h"

namespace NUV_image {
namespace {

using enum EngineMessage;

// Nothing for a Redraw, for which Settle then owes no notice.
std::optional<Notice> NoticeOf(const ViewChange& change) {
  using namespace view_change;
  if (IsOneOf<Window>(change)) return Notice::kWindow;
  if (IsOneOf<Zoom>(change)) return Notice::kZoom;
  if (IsOneOf<Pan>(change)) return Notice::kPan;
  if (IsOneOf<Rotation>(change)) return Notice::kRotation;
  if (IsOneOf<VerticalFlip>(change)) return Notice::kFlipVertical;
  if (IsOneOf<HorizontalFlip>(change)) return Notice::kFlipHorizontal;
  if (IsOneOf<Inversion>(change)) return Notice::kInverted;
  return std::nullopt;
}

bool MovesTheLetters(const ViewChange& change) {
  using namespace view_change;
  // Redraw turns nothing, but is listed so that Settle draws the letters anew with the rest.
  // Window, zoom and pan leave them alone.
  return IsOneOf<Rotation, VerticalFlip, HorizontalFlip, Redraw>(change);
}

// Overlays and annotations are asked for after every change of the view, and most images have neither.
template <typename Objects>
bool IsNeedless(const OperationSetting& setting, Objects ndl::TanDICOMStackViewObjects::*objects) {
  // While something is still unpainted the work is never skipped, even if no image has such
  // objects. An image without a state counts as having none.
  return setting.all_painted && std::ranges::none_of(setting.Shown(), [&](const ShownImage& shown) {
           const CurrentState state = shown.image.GetState();
           return state && (state->Objects.*objects).Count() > 0;
         });
}

// Applies one change to the shown images. The constructor settles which of them take part, and
// then one of the two public methods carries it out; both answer false when there are none.
class Drawing : public TgbImageEngineOperarionBasis {
 public:
  Drawing(const OperationSetting& setting, const ViewChange& change)
      : TgbImageEngineOperarionBasis(setting),
        change_(change),
        changes_nothing_(IsOneOf<view_change::Redraw>(change)) {
    for (const ShownImage& shown : setting.Shown()) {
      if (changes_nothing_ || !shown.KeepsOwnView()) images_.push_back(shown);
    }
    // The window gets the number of the leading shown image, whatever the caller has put there.
    // The check for images comes before the leading one is dereferenced.
    if (auto* window = std::get_if<view_change::Window>(&change_); window && !images_.empty())
      window->image = setting.LeadingShownImage()->GetImageIndex();
  }

  // The request that finally renders will find the values in place.
  bool ApplyWithoutRendering() const {
    if (images_.empty()) return false;
    for (const ShownImage& shown : images_) {
      shown.image.view() = Changed(shown.image, change_);
    }
    // Must follow the loop: for a window, Settle hands the module the values it finds in the
    // leading image's view.
    Settle();
    return true;
  }

  bool RenderAndPaint() const {
    if (images_.empty()) return false;
    DrawCellCaptions();
    // A redraw brings no new value, so it is the one change that asks for rendering by force.
    const bool rendered = Render<OperationKind::kDraw>({change_}, /*force=*/changes_nothing_);
    Settle();
    if (changes_nothing_) NotifyShownRange();
    using enum TgbImageEnginePaletteColorOperation::Rendered;
    painter_.DrawAllCells(changes_nothing_ ? kAll : kFollowers);
    // The paint stands first in the condition so that it also takes place after a failed
    // rendering. The answer is true only if both succeeded.
    return PaintAndShare() && rendered;
  }

 private:
  // What the user has changed by hand goes on to the next images, whatever their presentation states say.
  void Settle() const {
    using namespace view_change;
    if (IsOneOf<Window>(change_) && !images_.empty()) {
      const TgbImageInstance& leading = *setting_.LeadingShownImage();
      setting_.module().ChooseWindow({leading.view().window, leading.GetImageIndex()});
    }
    if (const auto notice = NoticeOf(change_)) setting_.Owe(*notice);
    for (const ShownImage& shown : images_) {
      TgbPresentationStateProperty& property = shown.image.GetPresentationStateProperty();
      if (ChangesGeometry(change_)) property.SetGeometryShared(true);
      if (IsOneOf<Rotation, VerticalFlip, HorizontalFlip>(change_)) property.SetOrientationShared(true);
      // After a turn or a flip the letters belong to other edges, so the old ones are cleared.
      if (MovesTheLetters(change_)) DrawCellOrientationLabels(shown, /*clear=*/true);
    }
  }

  ViewChange change_;
  const bool changes_nothing_;
  std::vector<ShownImage> images_;  // those that keep their own view take part only when nothing changes
};

}  // namespace

bool IMAGE_ENGINE_OPERATION<kDraw>::Execute(const OperationSetting& setting) {
  const auto* automatic = std::get_if<view_change::AutoWindow>(&change);
  const Drawing drawing(setting, change);
  // Switching the automatic window off takes the same way as a draw that gives way: the views get
  // the value, and nothing is rendered.
  return GivesWay(kDraw) || (automatic && !automatic->on) ? drawing.ApplyWithoutRendering()
                                                          : drawing.RenderAndPaint();
}

bool IMAGE_ENGINE_OPERATION<kOverlay>::Execute(const OperationSetting& setting) {
  if (GivesWay(kOverlay)) return false;
  if (IsNeedless(setting, &ndl::TanDICOMStackViewObjects::Overlay)) return true;
  const TgbImageEngineOperarionBasis basis(setting);
  const bool rendered = basis.Render<OperationKind::kOverlay>({planes}, /*force=*/true);
  return basis.PaintWindow() && rendered;
}

bool IMAGE_ENGINE_OPERATION<kAnnotation>::Execute(const OperationSetting& setting) {
  if (GivesWay(kAnnotation)) return false;
  if (IsNeedless(setting, &ndl::TanDICOMStackViewObjects::GraphicAnnotation)) return true;
  const TgbImageEngineOperarionBasis basis(setting);
  for (const ShownImage& shown : setting.Shown()) ClearAnnotations(shown.cell);
  bool rendered = true;
  // With an empty mask the clearing above is all there is to do, and the answer depends on the
  // paint alone.
  if (annotations.bits != 0) {
    rendered = basis.Render<OperationKind::kAnnotation>({annotations, setting.cell_font}, /*force=*/true);
  }
  // Comes after the clearing, and with an empty mask too, so that the cells have their letters
  // either way.
  basis.DrawOrientationLabelsAll(/*clear=*/false);
  return basis.PaintWindow() && rendered;
}

bool IMAGE_ENGINE_OPERATION<kCurve>::Execute(const OperationSetting& setting) {
  if (!control || GivesWay(kCurve)) return false;
  const TgbImageOperationContext<OperationKind::kCurve> context(curve);
  if (!setting.pool.PostCellRequest(context, *control, setting.matrix().GetCell(0).GetImageIndex()))
    return false;
  // The worker must be done before the window is painted, since the function passed to PaintWindow
  // reads the image layer of the caller's cell.
  if (!setting.pool.Wait()) return false;
  return TgbImageEngineOperarionBasis(setting).PaintWindow(
      [&](const platform::Canvas& picture) { return control->EnsureLayer(kImageLayer).Draw(picture); });
}

bool IMAGE_ENGINE_OPERATION<kDisplayedArea>::Execute(const OperationSetting& setting) {
  if (GivesWay(kDisplayedArea)) return false;
  const TgbImageEngineOperarionBasis basis(setting);
  // Ends early only if the chosen image is in a cell and keeps its own view. A chosen image that
  // looks like the others falls through to the rendering of them all.
  for (const ShownImage& shown : setting.Shown()) {
    if (shown.KeepsOwnView() && shown.cell.GetImageIndex() == chosen)
      return basis.RenderCell<OperationKind::kDisplayedArea>({}, shown.cell, shown.image);
  }
  return basis.Render<OperationKind::kDisplayedArea>({}, /*force=*/false);
}

template <>
bool IMAGE_ENGINE_OPERATION<kShutter>::Execute(const OperationSetting& setting) {
  if (GivesWay(kShutter)) return false;
  const TgbImageEngineOperarionBasis basis(setting);
  const bool rendered = basis.Render<OperationKind::kShutter>({}, /*force=*/false);
  // The painter works before the window is painted, as in kRepaint, so that its result is shown at
  // once.
  basis.painter().Execute();
  return basis.PaintWindow() && rendered;
}

}  // namespace NUV_image
