// The control's layout and its texts.
#include "mpr/views/control.h"

#include <algorithm>

#include "mpr/view_labels.h"
#include "platform/decimals.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

constexpr std::int32_t kLeastFontHeight = 12;
constexpr std::int32_t kBaseFontHeight = -13;

// Raises small fonts to the least height and keeps the sign, which heights of either kind carry: 8
// becomes 12, -8 becomes -12 and -20 stays. Zero counts with the negative ones and becomes -12.
platform::Font Readable(const platform::Font& font) {
  const std::int32_t height = font.description().height;
  return font.WithHeight(height > 0 ? std::max(height, kLeastFontHeight)
                                    : std::min(height, -kLeastFontHeight));
}

platform::Font Bold(const platform::Font& font) {
  platform::FontDescription description = font.description();
  description.height = kBaseFontHeight;
  description.weight = platform::FontDescription::kBold;
  return platform::Font(description);
}

}  // namespace

TgbDrawMPRControl::TgbDrawMPRControl(TgbImageInstanceStack& images, TgbImageMatrix& matrix,
                                     const platform::Font& base_font)
    : TgbDrawMPRControlBasis(images, matrix), base_font_(base_font) {}

// The order matters: the new cells decide the scale of the buffers, and the labels take their font
// from the size of the cells.
void TgbDrawMPRControl::RefreshViews() {
  ResetGrid();
  for (const MprView view : kAllViews) GetBuffer(view).plane().Clear();
  ScaleBuffers();
  DrawViewLabels();
}

// Goes without `ApplyLayout`, which would exchange the views of the large and the active cell at
// every change of size.
bool TgbDrawMPRControl::Refresh(const platform::Rect& client_area) {
  SetRect(client_area);
  ScaleBuffers();
  return DrawViewLabels();
}

void TgbDrawMPRControl::RenderViews() {
  ApplyLayout();
  ScaleBuffers();
  DrawViewLabels();
}

void TgbDrawMPRControl::StartOver(const ByOrthogonalView<components::Slab>& slabs) {
  // Assigning from the slabs alone also puts the turns back to their defaults.
  planes() = {slabs};
  SetObliqueBase(kAxialView);
  SetLastPlane({});
  // This may post the message that the targets have ended, if they were showing.
  SetBusy(false);
  SetSliceBase(0);
  // With 0 the getter falls back to the number of images.
  SetSliceLimit(0);
  SetLayout(kObliqueView);
  RenderViews();
}

bool TgbDrawMPRControl::DrawThicknessTexts() {
  // The second cell's font serves all views, so the texts have one size even beside a large cell.
  // Unlike the labels, which pass over a view without a cell, these texts fail there, and the
  // views after it keep what they had.
  const TgbImageMatrixCell* small = GetCell(1);
  const platform::Font font = small ? FontFor(*small) : platform::Font();
  return std::ranges::all_of(kAllViews, [&](MprView view) {
    TgbImageMatrixCell* cell = GetViewCell(view);
    if (!cell) return false;
    TgbImageLayer& layer = cell->EnsureLayer(kImageLayer);
    layer.Notes().Clear();
    return TgbTextControl::Draw(layer, font, ThicknessText(view), kThicknessTextHeight);
  });
}

std::u16string TgbDrawMPRControl::ThicknessText(MprView view) const {
  return u"Thickness:" + platform::WithDecimals(GetThickness(view), 2) + u" mm";
}

bool TgbDrawMPRControl::DrawViewLabels() {
  return std::ranges::all_of(kAllViews, [&](MprView view) {
    TgbImageMatrixCell* cell = GetViewCell(view);
    if (!cell) return true;
    TgbImageLayer& layer = cell->EnsureLayer(kAnnotationLayer);
    // Cells change their views, so labels of the former view must go before the new ones are
    // drawn.
    layer.Notes().Clear();
    layer.Shapes().Clear();
    return DrawLabels(view, layer, FontFor(*cell));
  });
}

bool TgbDrawMPRControl::DrawLabels(MprView view, TgbImageLayer& layer, const platform::Font& font) const {
  // The first image speaks for the whole stack, both for the orientation and for the lossy mark.
  // The oblique view gets its name but no letters at its edges.
  const TgbViewImageOrientation orientation(GetImageStack(), 0);
  if (!orientation.IsValid()) return false;
  const bool lossy = GetImageStack().GetImage(0).view().IsLossy();
  if (view == kObliqueView) return DrawViewLabel(layer, font, u"Oblique", lossy);
  // Relies on the orthogonal views and the volume's planes being numbered alike; a change to one
  // enumeration needs the same in the other.
  const auto plane = static_cast<VolumePlane>(view);
  return DrawEdgeLetters(layer, font, orientation.GetLetters(plane)) &&
         DrawViewLabel(layer, font, PlaneName(orientation.CodeOf(plane)), lossy);
}

platform::Font TgbDrawMPRControl::GetLabelFont(MprView view) const {
  const TgbImageMatrixCell* cell = GetViewCell(view);
  return cell ? FontFor(*cell) : platform::Font();
}

// The rectangle has to be set before the font is asked for, as the font follows it. That leaves
// the information set to the last cell asked about. Without information the base font is used,
// bold and at a fixed height whatever the cell.
platform::Font TgbDrawMPRControl::FontFor(const TgbImageMatrixCell& cell) const {
  auto* information = GetInformation();
  if (!information) return Bold(base_font_);
  information->SetTextRect(cell.GetRect());
  return Readable(information->GetFont());
}

}  // namespace NUV_image
