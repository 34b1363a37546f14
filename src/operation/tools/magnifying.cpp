/*
 * Moves, adjusts and draws a lens over the shown images or, if `views` is given, over the cells of
 * the MPR views. `Execute` builds a `Magnifying`, whose constructor brings the window up to date
 * with the image under the lens; `std::visit` then applies the one change, and `Show` renders and
 * paints. Place and settings live in the lens and outlast the operation, while the list of
 * subjects is made anew each time.
 */
#include "operation/tools/magnifying.h"

#include <algorithm>

#include "mpr/views/control.h"
#include "operation/basis.h"
#include "render/operations/magnifier.h"

namespace NUV_image {
namespace {

using namespace lens_change;

constexpr std::int32_t kSizeStep = 4;
constexpr std::int32_t kLargestSize = 4096;
constexpr double kNarrowestWindow = 2;

// A cell that the lens can be over.
struct Subject {
  const std::optional<PictureMap>& map() const { return plane ? plane->picture_map() : image.picture_map(); }
  platform::Point place() const { return {cell.GetColumn(), cell.GetRow()}; }

  const TgbImageMatrixCell& cell;
  TgbImageInstance& image;
  const TgbMPRBuffer* plane = nullptr;
};

std::vector<Subject> SubjectsOf(const OperationSetting& setting, TgbDrawMPRControl* views) {
  std::vector<Subject> subjects;
  if (!views) {
    for (const ShownImage& shown : setting.Shown()) subjects.push_back({shown.cell, shown.image});
    return subjects;
  }
  for (const MprView view : kAllViews) {
    // A view without a cell is left out. The control itself serves as the image of each view, so
    // window and index come from it.
    if (const auto* cell = views->GetViewCell(view))
      subjects.push_back({*cell, *views, &views->GetBuffer(view)});
  }
  return subjects;
}

class Magnifying : public TgbImageEngineOperarionBasis {
 public:
  Magnifying(const OperationSetting& setting, TgbImageMagnifier& lens, TgbDrawMPRControl* views)
      : TgbImageEngineOperarionBasis(setting),
        lens_(lens),
        settings_(lens.settings),
        subjects_(SubjectsOf(setting, views)) {
    if (const Subject* under = Under()) CarryWindowTo(under->image.GetImageIndex());
  }

  void operator()(Appear) const {
    // Without a spot there is no place to come back to; `Show` then centres the lens through
    // `Refresh`.
    if (!lens_.spot) return;
    (*this)(Move{});
    (*this)(Refresh{});
  }
  void operator()(Refresh) const {
    const Subject* under = Under();
    if (!under) return;
    const auto& map = under->map();
    // The spot is a point of the picture, the position one of the window. After a pan or zoom the
    // lens thus moves along with what it showed, or goes to the centre if that has left the cell.
    if (map && lens_.spot) lens_.position = map->ToWindow(*lens_.spot).Rounded();
    if (lens_.spot && under->cell.GetRect().Contains(lens_.position)) return;
    (*this)(Place{under->cell.GetRect().centre()});
  }
  void operator()(Place change) const {
    MoveTo(change.point);
    TakeSourceWindow();
  }
  void operator()(Move change) const {
    const Subject* before = Under();
    MoveTo(lens_.position.MovedBy(change.step));
    // Within one cell the window stays, so a move doesn't undo what the user has set.
    if (Under() != before) TakeSourceWindow();
  }

  void operator()(Window change) const {
    // Steps can take the width to zero or below: 3 with a step of -5 gives -2, which becomes 2.
    settings_.window = {change.window.width > 1 ? change.window.width : kNarrowestWindow,
                        change.window.centre};
    settings_.follows_image = false;
  }
  void operator()(WindowStep change) const {
    (*this)(Window{{settings_.window.width + change.step.x, settings_.window.centre + change.step.y}});
  }
  void operator()(Follow change) const {
    settings_.follows_image = change.on;
    TakeSourceWindow();
  }

  void operator()(Zoom change) const { settings_.zoom = std::max(1.0, change.zoom); }
  void operator()(UsualZoom change) const { settings_.usual_zoom = change.zoom; }
  void operator()(Reset) const {
    settings_.follows_image = true;
    settings_.zoom = settings_.usual_zoom;
  }
  void operator()(Size change) const {
    // Rounded up to a multiple of 4: 1 becomes 4 and 5 becomes 8. The largest size is such a
    // multiple itself, so rounding can't exceed it.
    settings_.size = (std::clamp(change.size, 1, kLargestSize) + kSizeStep - 1) / kSizeStep * kSizeStep;
  }
  void operator()(Shape change) const { settings_.is_elliptic = change.is_elliptic; }

  // The window is painted also without the lens: earlier operations have left that to this one.
  bool Show() const {
    if (!lens_.spot) (*this)(Refresh{});
    const bool has_picture = Under() && RenderLens(*Under());
    // Without a rendered lens the callback still returns true, so that the picture below is
    // painted; the result of `Show` is false all the same.
    return PaintWindow([&](const platform::Canvas& picture) {
             return !has_picture || lens_.DrawToDevice(picture);
           }) &&
           has_picture;
  }

 private:
  // Over a gap, and beside the cells, the lens goes on showing the cell that it was over last.
  const Subject* Under() const {
    // When the cell that the lens was over is no longer there, the first one takes its place. Null
    // means that nothing is on show.
    const auto found = std::ranges::find(subjects_, lens_.over, &Subject::place);
    return found != subjects_.end() ? &*found : subjects_.empty() ? nullptr : &subjects_.front();
  }

  void MoveTo(platform::Point position) const {
    lens_.position = position;
    for (const Subject& shown : subjects_) {
      if (shown.cell.GetRect().Contains(position)) lens_.over = shown.place();
    }
    // Without a map the window point can't be turned into a picture point, and the old spot stays.
    if (const Subject* under = Under(); under && under->map())
      lens_.spot = under->map()->ToPicture(platform::ToReal(position));
  }

  void TakeSourceWindow() const {
    const Subject* under = Under();
    if (!under) return;
    settings_.window = under->image.view().window;
    // Remembers which image the window belongs to: `CarryWindowTo` needs it to convert the window
    // for another image.
    settings_.image = under->image.GetImageIndex();
  }
  // The user may have paged meanwhile.
  void CarryWindowTo(std::int32_t image) const {
    const TgbImageInstanceModule& module = setting_.module();
    settings_.window =
        module.CarryWindow(settings_.window, settings_.image, image).value_or(module.GetVOIWindow(image));
    settings_.image = image;
  }

  bool RenderLens(const Subject& subject) const {
    const auto& [cell, image, plane] = subject;
    if (!RenderCell<OperationKind::kMagnifier>({settings_, lens_.position, plane}, lens_, image))
      return false;
    // A plane is cut from many images, so the module decides about its colours and no image index
    // is given.
    if (plane ? setting_.module().ShowsPalette() : image.IsColoured())
      painter_.ColourCellWithImagePalette(lens_,
                                          plane ? TgbImageMatrixCell::kNoImage : image.GetImageIndex());
    return true;
  }

  TgbImageMagnifier& lens_;
  LensSettings& settings_;
  const std::vector<Subject> subjects_;
};

}  // namespace

bool IMAGE_ENGINE_OPERATION<EngineMessage::kMagnifier>::Execute(const OperationSetting& setting) {
  const Magnifying magnifying(setting, lens, views);
  std::visit(magnifying, change);
  // The change has been applied by now. With another one waiting only the drawing is skipped, so
  // no step is lost.
  return IsQueued(EngineMessage::kMagnifier) || magnifying.Show();
}

}  // namespace NUV_image
