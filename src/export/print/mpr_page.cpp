/*
 * Composes the MPR views into one print record. The page size and bit depth are settled first, as
 * each view is rendered with them. A view then goes through window, palette, texts and marks in a
 * picture of its own before it is pasted at the place its cell has on the screen. The texts and
 * measurements follow, and the page gives up its pixels last.
 */
#include "export/print/mpr_page.h"

#include "export/measurement_xml.h"
#include "export/print/page.h"
#include "export/print/print_cell.h"
#include "export/print/print_frame.h"
#include "export/print/texts.h"
#include "mpr/view_labels.h"
#include "mpr/views/control.h"

namespace NUV_image {
namespace {

// The control places lines and targets by the scale of the view's buffer.
void DrawMarks(TgbDrawMPRControl& control, MprView view, double scale, PrintCell& cell) {
  // The oblique view gets neither a line nor a target.
  if (view == kObliqueView) return;
  TgbMPRBuffer& buffer = control.GetBuffer(view);
  const double on_screen = buffer.GetDisplayScale();
  // The buffer belongs to the control and is only lent this scale: 1.5 on the screen and a print
  // twice as large make 3. Any way out added before the last line has to put the old one back, or
  // the screen would draw with the print's scale.
  buffer.SetDisplayScale(on_screen * scale);
  if (const auto plane = control.GetLastPlane()) control.DrawReferenceLine(*plane, view, cell);
  control.DrawTarget(view, cell);
  buffer.SetDisplayScale(on_screen);
}

bool DrawPrintMPRInfoTexts(TgbDrawMPRControl& control, MprView view, double scale, Picture& picture) {
  const platform::Font label_font = control.GetLabelFont(view);
  const platform::Font font = label_font.WithHeight(PrintFontHeight(label_font.description().height, scale));
  PrintCell cell(picture.bounds());
  TgbImageLayer& layer = cell.EnsureLayer(kAnnotationLayer);
  // The thickness is written only when DrawLabels answers true; the marks are drawn either way.
  if (control.DrawLabels(view, layer, font)) {
    TgbTextControl::Draw(layer, font, control.ThicknessText(view),
                         platform::Truncate(scale * kThicknessTextHeight));
  }
  DrawMarks(control, view, scale, cell);
  return cell.BurnInto(picture);
}

bool ComposeMPRCell(TgbDrawMPRControl& control, MprView view, std::int32_t bits_stored, Page& page) {
  const TgbImageInstanceModule& module = control.GetModule();
  const TgbMPRBuffer& buffer = control.GetBuffer(view);
  // The view must have a cell, which the caller ensures by comparing its index with the cell
  // count.
  const TgbImageMatrixCell& cell = *control.GetViewCell(view);
  const TgbImageOnScreen on_screen{buffer.plane().layout(),
                                   {bits_stored},
                                   cell.GetRect().size(),
                                   /*turns_pan_with_view=*/false,
                                   module.GetPresentationLevels(control.GetImageIndex(), bits_stored)};
  auto rendered = on_screen.Render(
      buffer.plane().bytes(),
      TgbImageOnScreen::View::Of(buffer.view(), buffer.GetDisplayScale() * cell.GetDisplayScale()),
      control.view().window.Drawable(), IsPrintInverted(control, control.view()), page.scale());
  if (!rendered) return false;
  Picture& picture = rendered->picture;
  // The palette comes before the texts, or it would recolour the labels too.
  if (module.ShowsPalette()) TgbMapBufferToPaletteColorLut::Map(picture, *module.GetCurrentPaletteTable());
  if (!DrawPrintMPRInfoTexts(control, view, page.scale(), picture)) return false;
  page.Paste(cell.GetRect(), picture, picture.bounds());
  return true;
}

}  // namespace

std::optional<PrintRecord> ComposeMPRPage(TgbDrawMPRControl& control, const TgbImageMatrix& matrix) {
  const bool alone = control.GetLayoutMode() == MprLayoutMode::kOneLarge;
  // The large view is taken to be in cell 0. Its rectangle alone becomes the area, and a cell
  // count of 1 makes the loop below pass over the views in other cells.
  const platform::Rect& area = alone ? matrix.GetCell(0).GetRect() : matrix.GetRect();
  const platform::Size size = FitPageSize(control.GetModule().layout().size, 1, area.size());
  if (size.IsEmpty()) return std::nullopt;

  const TgbImageInstanceModule& module = control.GetModule();
  PrintRecord record{control.GetImageStack(), 0, PrintDepth::FitBitsStored(module, module.GetValueRange())};
  Page page(area, {.size = size, .bits_allocated = 16});
  const std::int32_t cell_count = alone ? 1 : matrix.GetCount();
  for (const MprView view : kAllViews) {
    if (control.GetViewCellIndex(view) >= cell_count) continue;
    // One view that fails gives up the whole page, so no record has a gap in it.
    if (!ComposeMPRCell(control, view, record.depth.bits_stored, page)) return std::nullopt;
  }
  if (alone) AddMPRInformationTexts(control, record.texts);
  record.texts.SetLastSetText(TgbMPRMeasurementsSerializer(page.mapping(), &control).Serialize(cell_count));
  std::move(page).MoveInto(record);
  return record;
}

}  // namespace NUV_image
