/*
 * Brings the texts of the screen into a print in two ways. For a page, the corner texts are filled
 * into the notes of a temporary cell, moved to the corners of the rendered image and burnt into
 * its pixels, and warnings and orientation letters follow in a second temporary cell. For a single
 * image, the lines are read as strings and added to the record's texts. The information object
 * also serves the screen, so it is set back after its use for the page.
 */
#include "export/print/texts.h"

#include "export/print/print_cell.h"
#include "mpr/view_labels.h"
#include "render/operations/draw.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using namespace NUV_image_com;
using platform::Point;
using platform::Rect;
using platform::Size;
using platform::Truncate;

constexpr std::int32_t kTallestCornerFont = 72;
// Font heights are negative here, so the smaller number is the larger font: std::min turns -5 into
// -8 and leaves -20 alone.
constexpr std::int32_t kLeastFont = -8;
// By so much the corner font shrinks as the image leaves the cell's whole width unused.
constexpr double kNarrowingFontLoss = 10;
constexpr std::int32_t kWarningGap = 4;

// Takes a line from its corner of a cell of the screen to the same corner of `print`.
struct CornerMap {
  // The offsets of the note are its centre.
  void Move(iNOTE& note) const {
    const auto [x, y] = note.GetOffset();
    const bool left = x < screen.width / 2, top = y < screen.height / 2;
    const double to_middle = left ? 0.5 : -0.5;
    // The outer edge of the note, measured before SetFont because the width depends on the font. A
    // left note centred at 60 and 100 wide has its edge at 10, which becomes 20 in a print twice
    // as wide. The new centre then lies half the new width inside that edge.
    const double edge = (x - note.GetWidth() * to_middle) * print.width() / screen.width;
    note.SetFont(font);
    // The warnings have the first line at the top left.
    const double down = top ? y * line_scale + (left ? note.GetHeight() : 0)
                            : print.height() - (screen.height - y) * line_scale;
    // Notes at the bottom keep their scaled distance from the lower edge: at 480 of 500, with a
    // line scale of 2 and a print 1000 high, the note goes to 960.
    note.SetOffset({Truncate(print.left + edge + note.GetWidth() * to_middle), Truncate(print.top + down)});
    note.SetVisible(top || !left);
  }

  Size screen;
  Rect print;
  platform::Font font;
  double line_scale;
};

// The font loses height where the image is narrower than its picture, but the line scale is taken
// from the height before that loss. With a height of -40, a screen font of -20 and a quarter of
// the width unused, the font becomes -37 (-37.5 truncated) and the line scale stays 2.
CornerMap MapCorners(const PageCell& cell, const platform::Font& font) {
  const Size screen = cell.shown.cell.GetRect().size();
  const Rect& print = cell.rendered.visible;
  const std::int32_t height =
      PrintFontHeight(cell.font_height, 1.0 * print.height() / screen.height, kTallestCornerFont);
  const double unused = 1 - 1.0 * print.width() / cell.rendered.picture.size().width;
  return {screen, print,
          font.WithHeight(std::min(Truncate(height + unused * kNarrowingFontLoss), kLeastFont)),
          1.0 * height / cell.font_height};
}

// Set numbers follow the order of kCorners. The caption goes into the last set whatever the filter
// says.
template <typename Filter>
TanDicomScreenInfoHandler ReadLines(IVisualDicomInfoEx& information, Filter is_wanted) {
  TanDicomScreenInfoHandler handler;
  for (std::size_t set = 0; set < std::size(kCorners); ++set) {
    const Corner corner = kCorners[set];
    for (std::int32_t line = 0; line < information.GetLineCount(corner); ++line) {
      if (is_wanted(corner, line)) handler.GetStringSet(set).push_back(information.GetLine(corner, line));
    }
  }
  const std::u16string caption = information.GetCaption();
  handler.SetLastSetText(caption.empty() ? u" " : caption);
  return handler;
}

}  // namespace

// Having nothing to draw counts as success, so false means that the burning failed.
bool TgbCopyDicomInfo::Copy(const PageCell& cell) {
  const auto& [on_screen, image] = cell.shown;
  IVisualDicomInfo* information = image.GetInformation();
  TgbImageLayer* screen_texts = on_screen.Layers().GetLayerUnchecked(kInformationLayer);
  if (!information || !screen_texts || !screen_texts->IsVisible() || !image.GetModule().GetDrawOptionB())
    return true;

  // Without a rectangle the layer counts from the cell's corner. The object then goes back to the screen.
  PrintCell print_cell({});
  TgbNotes& notes = print_cell.EnsureLayer(kInformationLayer).Notes();
  const Rect text_rect = TextRectOf(on_screen);
  // Counted from the cell's own corner, as CornerMap expects: in a cell that starts at 300, a left
  // edge of 310 becomes 10.
  information->SetTextRect(text_rect.MovedBy({-on_screen.GetRect().left, -on_screen.GetRect().top}));
  information->FillNotes(notes);
  // The object is shared with the screen, so its rectangle is restored and the screen's notes are
  // filled again.
  information->SetTextRect(text_rect);
  information->FillNotes(screen_texts->Notes());

  const CornerMap corners = MapCorners(cell, information->GetFont());
  for (std::int32_t i = 0; i < notes.GetCount(); ++i) corners.Move(*notes.GetEntity(i));
  return print_cell.BurnInto(cell.rendered.picture);
}

bool DrawPrintInfoTexts(const PageCell& cell, const platform::Font& font, bool letters) {
  const TgbImageInstance& image = cell.shown.image;
  const double scale = 1.0 * cell.rendered.visible.height() / cell.shown.cell.GetRect().height();
  const platform::Font scaled = font.WithHeight(PrintFontHeight(cell.font_height, scale));
  // Without a usable font the cell fails, and with it the page.
  if (!scaled) return false;
  PrintCell print_cell(cell.rendered.visible);
  TgbImageLayer& layer = print_cell.EnsureLayer(kImageLayer);

  // Where the next warning starts, so that two stand side by side: after one 120 wide, the second
  // begins at 124.
  std::int32_t taken = 0;
  const auto warn = [&](std::u16string_view text) {
    iNOTE& note = *layer.Notes().AddNote(scaled, text);
    note.AlignTopLeft();
    note.Offset(taken, 0);
    note.SetBackgroundColor(platform::kWhite);
    note.SetTextColor(platform::kRed);
    taken += note.GetWidth() + kWarningGap;
  };
  if (image.GetImageStack().GetImage(image.GetImageIndex()).view().IsLossy()) warn(u" LOSSY ");
  if (image.GetModule().GetSharpening() != 0) warn(u" Sharpening ");

  const TgbViewImageOrientation orientation(image.GetImageStack(), image.GetImageIndex());
  if (letters && orientation.IsValid())
    DrawEdgeLetters(layer, scaled, orientation.GetLetters().Turned(image.view().orientation));
  // An empty layer needs no burning and counts as success.
  return layer.IsEmpty() || print_cell.BurnInto(cell.rendered.picture);
}

void AddInformationTexts(const TgbImageInstance& image, TanScreenInfoHandler& texts) {
  const auto add = [&](IVisualDicomInfo* information) {
    // An object without this interface adds nothing.
    if (const auto lines = platform::Query<IVisualDicomInfoEx>(information)) {
      texts.AddHandler(ReadLines(*lines, [](Corner, std::int32_t) { return true; }));
    }
  };
  add(image.GetInformation());
  const auto& extra_sets = image.GetImageStack().imageSet().visualInfoCollection();
  for (std::int32_t set = 0; set < extra_sets.Count(); ++set)
    add(extra_sets.At(set).Find(image.GetImageIndex()));
}

void AddMPRInformationTexts(const TgbImageInstance& image, TanScreenInfoHandler& texts) {
  const auto lines = platform::Query<IVisualDicomInfoEx>(image.GetInformation());
  const auto marks = platform::Query<IVisualDicomInfoEx1>(image.GetInformation());
  if (!lines || !marks) return;
  bool any = false;
  // The filter also notes whether any line was marked.
  TanDicomScreenInfoHandler handler = ReadLines(*lines, [&](Corner corner, std::int32_t line) {
    const bool marked = marks->IsLineForMPR(corner, line);
    any = any || marked;
    return marked;
  });
  // The handler has a caption even when no line was kept, so its content can't tell whether it is
  // worth adding.
  if (any) texts.AddHandler(std::move(handler));
}

}  // namespace NUV_image
