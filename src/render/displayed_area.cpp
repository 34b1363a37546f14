/*
 * Works out an image's view, that is its area, zoom, aspect, pan and orientation, from its
 * presentation state and the cell's size. ApplyDisplayedArea first sets defaults, lets the state
 * override them, and then centres the area and fits it if asked. The pan depends on area, zoom,
 * aspect and orientation, so centring must come after all of these.
 */
#include "render/displayed_area.h"

#include <algorithm>

#include "display/cells/cell.h"

namespace NUV_image {
namespace {

using platform::Rect;

// The corners count from 1, belong to the area, and may come in either order.
Rect RectOf(const ndl::iDISPLAYED_AREA& area) {
  const platform::Point corners[] = {area.GetTopLeftHandCorner(), area.GetBottomRightHandCorner()};
  const Rect inner = platform::BoundingRect(corners), outer = inner.Inflated(1);
  // Only the near edges step back by one: a box from 1 to 512 becomes 0 to 512, which is 512
  // pixels wide.
  return {outer.left, outer.top, inner.right, inner.bottom};
}

void CentreDisplayedArea(TgbImageInstance& image) {
  const TgbImageInstanceModule& module = image.GetModule();
  ViewSettings& view = image.view();
  const Rect& area = view.displayed_area;
  // The pan is the distance between the centres of image and area, in zoomed pixels. With 512
  // columns, an area 256 wide at 0 and zoom 2, it is (128 - 0) x 2 = 256; an area at 128 needs
  // none.
  view.pan = {((module.GetColumns() - area.width()) / 2.0 - area.left) * view.zoom / view.aspect,
              ((module.GetRows() - area.height()) / 2.0 - area.top) * view.zoom};
  if (!module.GetLayersFollowImage()) view.pan = view.orientation.ToScreen(view.pan);
}

void ReadDisplayedArea(const ndl::iDISPLAYED_AREA& item, const TgbImageInstanceModule& module,
                       ViewSettings& view) {
  // An empty area, or a magnification or aspect that isn't positive, leaves the value that the
  // view already has.
  if (!RectOf(item).IsEmpty()) view.displayed_area = RectOf(item);
  if (item.GetMagnification() > 0) view.zoom = item.GetMagnification();
  if (item.GetAspectRatio() > 0) view.aspect = item.GetAspectRatio();
  view.fits_cell = item.GetPresentationSizeMode() == ndl::PresentationSizeMode::kScaleToFit;

  const bool has_spacing = item.GetRowSpacing() > 0 && item.GetColumnSpacing() > 0;
  const double pixel_width = module.GetDisplayPixelWidth(), pixel_height = module.GetDisplayPixelHeight();
  if (item.GetPresentationSizeMode() == ndl::PresentationSizeMode::kTrueSize && has_spacing &&
      pixel_width > 0 && pixel_height > 0) {
    // A row spacing of 0.5 on display pixels 0.25 high doubles the zoom, on top of any
    // magnification.
    view.zoom = item.GetRowSpacing() * view.zoom / pixel_height;
    view.aspect = item.GetRowSpacing() * pixel_width / item.GetColumnSpacing() / pixel_height;
  }
}

}  // namespace

ViewOrientation OrientationOf(const ndl::TanStackViewPresentationState& state) {
  const auto& transformations = state.Settings.SpatialTransformation;
  if (transformations.IsEmpty()) return {};
  const ndl::iSPATIAL_TRANSFORMATION& item = transformations.GetActive();
  const double rotation = item.GetRotation();
  // Any other angle counts as no rotation, but the flip still holds.
  const bool by_quarters = rotation == 90 || rotation == 180 || rotation == 270;
  return {.rotation = by_quarters ? rotation : 0, .flip_horizontal = item.GetHorizontalFlip()};
}

void FitDisplayedArea(TgbImageInstance& image, const TgbImageMatrixCell& cell) {
  ViewSettings& view = image.view();
  // Set before the checks, so the view stays marked as fitting even when the cell has no room yet.
  view.fits_cell = true;
  platform::Size room = cell.GetRect().size();
  if (room.IsEmpty() || view.displayed_area.IsEmpty() || !(cell.GetDisplayScale() > 0)) return;
  // A quarter turn lays the area's width along the cell's height.
  if (view.orientation.IsSideways()) std::swap(room.width, room.height);
  const double across = static_cast<double>(room.width) / view.displayed_area.width();
  const double down = static_cast<double>(room.height) / view.displayed_area.height();
  // Width is scaled by zoom / aspect, hence the factor for `across`. A room of 600 x 400 and an
  // area of 300 x 100 with aspect 1 allow 2 across and 4 down, so 2 is taken.
  view.zoom = std::min(down, across * view.aspect) / cell.GetDisplayScale();
  CentreDisplayedArea(image);
}

bool ApplyDisplayedArea(TgbImageInstance& image, const TgbImageMatrixCell& cell) {
  image.GetStackImage();  // its states come with it, also when its pixels turn out to be bad
  const CurrentState state = image.GetState();
  const TgbImageInstanceModule& module = image.GetModule();

  ViewSettings& view = image.view();
  view.zoom = 1;
  view.aspect = image.GetPixelAspect();
  view.displayed_area = Rect::At({}, module.layout().size);
  view.fits_cell = !state || state->Settings.SpatialTransformation.IsEmpty();
  view.orientation = state ? OrientationOf(*state) : ViewOrientation();
  if (state && !state->Settings.DisplayedArea.IsEmpty())
    ReadDisplayedArea(state->Settings.DisplayedArea.GetActive(), module, view);
  // Needed even before fitting, which returns without a pan when the cell has no size.
  CentreDisplayedArea(image);
  if (view.fits_cell) FitDisplayedArea(image, cell);

  image.GetPresentationStateProperty().SetGeometryShared(false);
  image.GetPresentationStateProperty().SetOrientationShared(false);
  return static_cast<bool>(state);
}

}  // namespace NUV_image
