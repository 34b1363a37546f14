/*
 * Writes captions, marks, patient directions and reference lines into the layers of a cell;
 * nothing is painted here. The caption is made of notes in the image's layer, and the reference
 * lines are shapes in that same layer. The letters go into the annotation layer, which they share
 * with the annotations, so clearing one clears the other.
 */
#include "operation/cells/labels.h"

#include "display/instance/placement.h"
#include "mpr/view_labels.h"
#include "platform/text.h"
#include "render/operations/draw.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

constexpr std::int32_t kCaptionHeight = -13;
constexpr std::int32_t kWarningGap = 4;
constexpr platform::Point kMarkShift{2, -2};
constexpr char kOwnViewSymbol[] = "\xCF";
constexpr char kMarkSymbol[] = "\xD1";
constexpr platform::Pen kReferencePen{.color = platform::kWhite, .style = platform::Pen::Style::kDotted};

platform::Font CaptionFont(const platform::Font& cell_font, const char* face,
                           std::optional<std::int32_t> weight = {}) {
  // An empty cell font gives an empty caption font, which DrawImageNumber takes as the sign to
  // write nothing.
  if (!cell_font) return {};
  platform::FontDescription description = cell_font.description();
  description.face = face;
  description.height = kCaptionHeight;
  description.weight = weight.value_or(description.weight);
  return platform::Font(description);
}

}  // namespace

TgbImageEngineCellSpecialSymbols::TgbImageEngineCellSpecialSymbols(const platform::Font& cell_font)
    : text_font_(CaptionFont(cell_font, "Courier New", platform::FontDescription::kBold)),
      symbol_font_(CaptionFont(cell_font, "Webdings")) {}

void TgbImageEngineCellSpecialSymbols::DrawImageNumber(const ShownImage& shown) const {
  // This comes before the clearing, so without a font the notes already there stay.
  if (!text_font_) return;
  TgbNotes& notes = shown.cell.EnsureLayer(kImageLayer).Notes();
  notes.Clear();
  std::int32_t taken = 0;
  const auto append = [&](const std::string& text, platform::Color background) {
    iNOTE& note = *notes.AddNote(text_font_, platform::Widen(text));
    note.AlignTopLeft();
    note.Offset(taken, 0);
    note.SetBackgroundColor(background);
    // Each note starts where the last one ended plus the gap: after one 40 wide, the next begins
    // at 44.
    taken += note.GetWidth() + kWarningGap;
  };

  const ndl::TanDICOMInstanceStack& image_set = shown.image.GetImageStack();
  const std::int32_t index = shown.image.GetImageIndex();
  // The cell would cut one that is too wide to another number.
  const std::string number = std::to_string(index + 1);
  // Image 5 of 120 is tried as "5\120", then as "5". If neither fits there is no number, and the
  // warnings start at the left edge.
  for (const std::string& text : {number + '\\' + std::to_string(image_set.GetImageCount()), number}) {
    if (text_font_.Measure(platform::Widen(text)).width > shown.cell.GetRect().width()) continue;
    append(text, platform::kBlack);
    break;
  }
  if (image_set.GetImage(index).view().IsLossy()) append(" LOSSY ", platform::kRed);
  if (shown.image.GetModule().GetSharpening() != 0) append(" Sharpening ", platform::kRed);
  DrawMarks(notes, shown.image);
}

void TgbImageEngineCellSpecialSymbols::DrawMarks(TgbNotes& notes, const TgbImageInstance& image) const {
  const auto add = [&](const char* symbol) {
    iNOTE* note = notes.AddNote(symbol_font_, platform::Widen(symbol));
    note->AlignTopRight();
    note->Offset(kMarkShift.x, kMarkShift.y);
    return note;
  };
  const iNOTE* own_view = image.KeepsOwnView() ? add(kOwnViewSymbol) : nullptr;
  iNOTE* mark = image.IsMarked() ? add(kMarkSymbol) : nullptr;
  // With both marks this one moves left to make room: by 10 when the other is 13 wide. The other
  // note is read after a second one was added, so notes must keep their address when the list
  // grows.
  if (own_view && mark) mark->Offset(kMarkShift.x + 1 - own_view->GetWidth(), 0);
}

void DrawCellOrientationLabels(const ShownImage& shown, bool clear) {
  // Clearing comes before the early returns, so an image without letters doesn't keep those of the
  // one before it.
  if (clear) ClearAnnotations(shown.cell);
  auto* information = shown.image.GetInformation();
  if (!information) return;
  const TgbViewImageOrientation orientation(shown.image.GetImageStack(), shown.image.GetImageIndex());
  if (!orientation.IsValid()) return;
  information->SetTextRect(TextRectOf(shown.cell));
  DrawEdgeLetters(shown.cell.EnsureLayer(kAnnotationLayer), information->GetFont(),
                  orientation.GetLetters().Turned(shown.image.view().orientation));
}

void DrawReferenceLines(const TgbImageInstance& image, const ViewSettings& view, TgbImageMatrixCell& cell) {
  // The lines are mapped with the view passed in, which needn't be the image's own. New shapes
  // join those already in the layer; nothing is cleared first.
  const PictureMap map = Placement(image.GetModule(), view, cell).map();
  TgbShapes& shapes = cell.EnsureLayer(kImageLayer).Shapes();
  for (const auto& [x1, y1, x2, y2] : image.GetReferenceLinesConst()) {
    const figure::Line line{map.ToWindow({x1, y1}).Rounded(), map.ToWindow({x2, y2}).Rounded()};
    shapes.AddShape(kReferencePen, line);
  }
}

// The layer's pixel buffers stay: the second pictures are kept there and outlive the annotations.
void ClearAnnotations(TgbImageMatrixCell& cell) {
  TgbImageLayer& layer = cell.EnsureLayer(kAnnotationLayer);
  layer.Shapes().Clear();
  layer.Notes().Clear();
}

}  // namespace NUV_image
