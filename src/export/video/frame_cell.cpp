/*
 * Draws one image after the other into a matrix with a single cell and copies the result into a
 * video frame. Draw lends the image to that cell, renders its layers through RenderAll, and then
 * undoes the loan: the view settings go back, and images on the screen are tied to their own cells
 * again.
 */
#include "export/video/frame_cell.h"

#include "render/operations/draw.h"
#include "render/parameters.h"

namespace NUV_image {
namespace {

// The corner texts and the measurements of an image are in the cell that it was last drawn into.
void ReturnTo(const ShownImage& home, const PictureMap& map) {
  auto* information = home.image.GetInformation();
  if (information) {
    information->SetTextRect(TextRectOf(home.cell));
    information->SetZoom(home.image.view().zoom * home.cell.GetDisplayScale());
    information->FillNotes(home.cell.EnsureLayer(kInformationLayer).Notes());
  }
  home.image.FollowPicture(home.cell, map, information ? information->GetFont() : platform::Font());
}

}  // namespace

FrameCell::FrameCell(const OperationSetting& setting, TgbImageInstance& leading, platform::Size size,
                     bool mpr_mode)
    : TgbImageEngineRefreshOperation(setting),
      leading_(leading),
      mpr_mode_(mpr_mode),
      on_screen_(mpr_mode ? std::vector<ShownImage>() : setting.Shown()),
      captions_(platform::FontOf(setting.cell_font)) {
  // Without a gap the single cell covers the whole size.
  matrix_.SetGap(0);
  matrix_.SetLayout(1, 1, platform::Rect::At({}, size));
  if (setting.LeadingCell()->HidesMeasurements()) matrix_.ShowMeasurements(false);
}

bool FrameCell::Draw(std::int32_t index, const platform::Canvas& frame) {
  const ShownImage shown{matrix_.GetCell(0), setting_.images().GetInstance(index)};
  const ViewSettings view = shown.image.view();
  // Must be read before the drawing, which ties the image to the cell of the video; ReturnTo needs
  // the map of the screen.
  const std::optional<PictureMap> map = shown.image.picture_map();

  shown.cell.SetImageIndex(index);
  ShowImageInCell(leading_, shown);
  if (mpr_mode_ && !shown.KeepsOwnView()) {
    // MPR mode gives each image its own window, with which the video would flicker.
    shown.image.view().window = leading_.view().window;
    shown.image.view().auto_window = leading_.view().auto_window;
  }
  if (shown.image.view().fits_cell && shown.image.GetState()) FitImageToCell(shown);
  // The outcome is held back and not returned at once, since the view must be restored after a
  // failure too.
  const bool drawn = RenderAll(shown) && matrix_.Draw(frame);

  shown.image.view() = view;
  for (const ShownImage& home : on_screen_) {
    // The same image can be in several cells on the screen, so the loop doesn't stop at the first.
    // In MPR mode the list is empty and nothing is returned.
    if (map && &home.image == &shown.image) ReturnTo(home, *map);
  }
  return drawn;
}

// Draws from the bottom up: the image first, then overlay and annotations, the orientation labels
// last. A layer that fails ends the frame.
bool FrameCell::RenderAll(const ShownImage& shown) const {
  const auto& [cell, image] = shown;
  ClearAnnotations(cell);
  captions_.DrawImageNumber(shown);
  if (!RenderCell<OperationKind::kDraw>({view_change::Redraw{}}, cell, image)) return false;
  painter_.UpdateCell(shown);

  if (!RenderCell<OperationKind::kOverlay>({ItemMask{}}, cell, image) ||
      !RenderCell<OperationKind::kAnnotation>({ItemMask{}, setting_.cell_font}, cell, image)) {
    return false;
  }
  DrawCellOrientationLabels(shown, /*clear=*/false);
  return true;
}

}  // namespace NUV_image
