/*
 * Works out the view that results from one change, without touching the image's own settings. A
 * visitor edits a copy of the view, and a change of geometry then ends its fitting to the cell.
 * The overload for an image also translates a window from the image it was stated for.
 */
#include "render/view_change.h"

#include <algorithm>

namespace NUV_image {
namespace {

using namespace view_change;

struct Applier {
  void operator()(Redraw) const {}
  void operator()(AutoWindow change) const { view.auto_window = change.on; }
  void operator()(Inversion change) const { view.inverted = change.on; }
  void operator()(Rotation change) const { view.orientation.rotation = change.degrees; }
  void operator()(VerticalFlip change) const { view.orientation.flip_vertical = change.on; }
  void operator()(HorizontalFlip change) const { view.orientation.flip_horizontal = change.on; }
  void operator()(SubtractionThreshold change) const { view.subtraction.threshold = change.threshold; }
  void operator()(SubtractionBlend change) const {
    // A blend of 0.9 with a step of 0.25 gives 1.0, not 1.15.
    view.subtraction.blend = std::clamp(view.subtraction.blend + change.step, 0.0, 1.0);
  }
  void operator()(Window change) const {
    view.window = change.window;
    // Otherwise the automatic window would stay on beside the one just set.
    view.auto_window = false;
  }
  void operator()(Zoom change) const {
    // The pan grows with the zoom, which keeps the same spot at the centre: from zoom 1 to 2, a
    // pan of 10 becomes 20. A zoom of 0 can't be divided by, so the pan then stays.
    const double ratio = view.zoom != 0 ? change.zoom / view.zoom : 1;
    view.pan = view.pan * ratio;
    view.zoom = change.zoom;
  }
  void operator()(Pan change) const {
    const TgbRealValuePoint step = platform::ToReal(change.step);
    view.pan = view.pan + (layers_follow_image ? view.orientation.ToImage(step) : step);
  }

  ViewSettings& view;
  bool layers_follow_image;
};

}  // namespace

bool ChangesGeometry(const ViewChange& change) {
  return IsOneOf<Zoom, Pan, Rotation, VerticalFlip, HorizontalFlip>(change);
}

ViewSettings Changed(ViewSettings view, const ViewChange& change, bool layers_follow_image) {
  std::visit(Applier{view, layers_follow_image}, change);
  if (ChangesGeometry(change)) view.fits_cell = false;
  return view;
}

ViewSettings Changed(const TgbImageInstance& image, const ViewChange& change) {
  const TgbImageInstanceModule& module = image.GetModule();
  ViewSettings view = Changed(image.view(), change, module.GetLayersFollowImage());
  if (const auto* stated = std::get_if<Window>(&change)) {
    const auto carried = module.CarryWindow(stated->window, stated->image, image.GetImageIndex());
    // The whole change is dropped, so `auto_window` keeps its value too.
    if (!carried) return image.view();
    view.window = *carried;
  }
  return view;
}

}  // namespace NUV_image
