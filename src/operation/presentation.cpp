/*
 * Changes the window, geometry, palette and VOI items of the images, and passes news to the host.
 * What the stack shares goes into the module, what belongs to one image into its view. `kVoisOff`
 * and `kVoisBack` work as a pair: unless it is for good, the first notes in the module which items
 * were on, and the second reads those notes.
 */
#include "operation/presentation.h"

#include <cmath>

#include "operation/coupling/planes.h"
#include "operation/refresh.h"

namespace NUV_image {

using enum EngineMessage;

bool IMAGE_ENGINE_OPERATION<kWindowFromVoi>::Execute(const OperationSetting& setting) {
  TgbImageInstance* image = setting.FindImage(index);
  if (!image) return true;
  ResetWindow(*image);
  setting.Owe(Notice::kWindow);
  // An automatic window isn't passed on: the default then stays what it was.
  if (!image->IsAutoWindow()) setting.module().SetDefaultWindow(image->view().window);
  if (image->KeepsOwnView()) return true;
  setting.module().ForgetChosenWindows();
  for (const ShownImage& shown : setting.Shown()) {
    if (&shown.image == image || shown.KeepsOwnView()) continue;
    // The state and the VOI item must be chosen first, since `ResetWindow` reads the window from
    // that choice.
    TakeChosenState(shown.image);
    ResetWindow(shown.image);
  }
  return true;
}

template <>
bool IMAGE_ENGINE_OPERATION<kResetView>::Execute(const OperationSetting& setting) {
  TgbImageInstanceModule& module = setting.module();
  module.SetSharpening(0);
  module.SetVOIsOff(false);
  const std::vector<ShownImage> cells = setting.Shown();
  for (const ShownImage& shown : cells) {
    if (shown.KeepsOwnView()) continue;
    module.ForgetChosenWindows();
    // Must come before `ResetCell`, which takes the window from the selected item.
    module.SelectVOI(shown.image.GetImageIndex(), module.GetChosenVOI());
    shown.image.view().inverted = false;
    shown.image.view().subtraction = {};
    ResetCell(shown);
  }
  if (!cells.empty()) module.SetDefaultWindow(cells.front().image.view().window);
  return true;
}

bool IMAGE_ENGINE_OPERATION<kTakeView>::Execute(const OperationSetting& setting) {
  // A later call divides by this zoom, so zero, negative and non-finite ones are refused before
  // any image changes.
  if (!std::isfinite(view.zoom) || view.zoom <= 0 || !std::isfinite(view.rotation)) return false;
  const ViewOrientation orientation{view.rotation, view.flip_horizontal != 0, view.flip_vertical != 0};
  const TgbRealValuePoint pan{1.0 * view.pan_x, 1.0 * view.pan_y};
  const auto take = [&](TgbImageInstance& image) {
    ViewSettings& own = image.view();
    const TgbRealValuePoint told = setting.module().GetLayersFollowImage() ? orientation.ToImage(pan) : pan,
                            zoomed = own.pan * (view.zoom / own.zoom);
    // It is told in whole pixels. Two that zoom by turns would come to the middle if each forgot the rest.
    const bool has_rest = std::trunc(zoomed.x) == told.x && std::trunc(zoomed.y) == told.y;
    // A pan of 1.3 at zoom 2 becomes 2.6 at zoom 4. Told 2, the image keeps 2.6; told 5, it takes
    // 5. Both axes must agree.
    own.pan = has_rest ? zoomed : told;
    own.zoom = view.zoom;
    own.orientation = orientation;
    own.inverted = view.inverted;
    // Otherwise the next `ShowImageInCell` would fit the image to its cell again and drop this
    // zoom.
    own.fits_cell = false;
    image.GetPresentationStateProperty().SetGeometryShared(true);
    image.GetPresentationStateProperty().SetOrientationShared(true);
  };
  for (const ShownImage& shown : setting.Shown()) {
    if (!shown.KeepsOwnView()) take(shown.image);
  }
  // If it is on show, it may have been through this already. The second time the zoom factor is 1
  // and the pan comes out the same.
  take(setting.images().GetLeading());  // it needn't be on show
  return true;
}

template <>
bool IMAGE_ENGINE_OPERATION<kReportView>::Execute(const OperationSetting& setting) {
  TgbImageEngineOperarionBasis(setting).NotifyView();
  return true;
}

template <>
bool IMAGE_ENGINE_OPERATION<kNotifyDone>::Execute(const OperationSetting& setting) {
  setting.Notify(Notice::kDone);
  return true;
}

bool IMAGE_ENGINE_OPERATION<kPalette>::Execute(const OperationSetting& setting) {
  PaletteTable table;
  auto entry = table.begin();
  for (std::size_t grey = 0; grey < std::size(palette.red); ++grey) {
    // Three separate planes become triples in the order blue, green, red: grey 5 fills entries 15,
    // 16 and 17.
    for (const std::uint8_t* plane : {palette.blue, palette.green, palette.red}) *entry++ = plane[grey];
  }
  TgbPaletteColorLutStorage& palettes = setting.module().GetPaletteStorage();
  palettes.AddTable(table);
  for (const TgbImageInstance* image : setting.AllImages()) {
    if (!image->KeepsOwnView()) palettes.SetFrameIndex(image->GetImageIndex());
  }
  return true;
}

bool IMAGE_ENGINE_OPERATION<kVoisOff>::Execute(const OperationSetting& setting) {
  TgbImageInstanceModule& module = setting.module();
  if (for_good) {
    module.ForgetChosenWindows();
    module.SetVOIsOff(true);
    setting.Owe(Notice::kWindow);
  } else {
    module.GetExistedVOILuts().Resize(module.GetImageCount());
    MeetPartner(setting, true);
  }
  for (TgbImageInstance* image : setting.AllImages()) {
    const std::int32_t index = image->GetImageIndex();
    // Read before the item is switched off, because `kVoisBack` brings back just those that were
    // on.
    const bool was_shown = module.HasShownVOI(index);
    if (was_shown) module.DisableVOI(index);
    for_good ? image->SetAutoWindow(true) : module.GetExistedVOILuts().SetAt(index, was_shown);
  }
  return true;
}

template <>
bool IMAGE_ENGINE_OPERATION<kVoisBack>::Execute(const OperationSetting& setting) {
  TgbImageInstanceModule& module = setting.module();
  for (std::int32_t index = 0; index < module.GetImageCount(); ++index) {
    if (module.GetExistedVOILuts().GetAt(index)) module.EnableVOI(index);
  }
  MeetPartner(setting, false);
  return true;
}

}  // namespace NUV_image
