/*
 * Composes the cells on the screen into one print record of one or two frames. The page size is
 * settled first, from the largest zoom on show. Then, for each frame, every shown image is
 * rendered, gets its texts burnt in and is pasted at its cell's place. The cells share one bit
 * depth, taken from the value range of the whole module, so that their pixels can stand in one
 * picture. A single cell that fails drops the whole record.
 */
#include "export/print/screen_page.h"

#include "export/measurement_xml.h"
#include "export/print/page.h"
#include "export/print/print_frame.h"
#include "export/print/texts.h"

namespace NUV_image {
namespace {

// Where the search for the largest zoom starts, so the page also has a zoom when no image is
// shown.
constexpr double kLeastZoom = 0.1;
constexpr std::int32_t kUsualFontHeight = -20;

struct Extras {
  bool letters;
  bool reference_lines;
};

FrameLayout PageLayout(const OperationSetting& setting) {
  const TgbImageMatrix& matrix = setting.matrix();
  double zoom = kLeastZoom;
  for (const ShownImage& shown : setting.Shown()) zoom = std::max(zoom, shown.image.GetZoom());
  // The smaller count serves both directions, so the box below keeps the proportions of the
  // matrix: 3 columns by 2 rows count as 2 by 2.
  const std::int32_t cells = std::min(matrix.GetColumns(), matrix.GetRows());

  FrameLayout layout = setting.module().layout();
  const double aspect = setting.images().GetInstance(0).view().aspect;
  layout.size = FitPageSize({platform::Truncate(layout.size.width / aspect), layout.size.height}, zoom,
                            {matrix.GetRect().width() * cells, matrix.GetRect().height() * cells});
  // The depth has moved the values up until none is negative, so the page holds unsigned samples.
  layout.is_signed = false;
  return layout;
}

// The active cell sets the height for all cells of the page. Without an image or an information
// object there, the usual height stands in.
std::int32_t TakeInfoFontHeight(const OperationSetting& setting) {
  const TgbImageInstance* active = setting.ImageOf(setting.matrix().GetActiveCell());
  auto* information = active ? active->GetInformation() : nullptr;
  return information ? information->GetFont().description().height : kUsualFontHeight;
}

bool ComposeScreenCell(const OperationSetting& setting, const ShownImage& shown, std::int32_t bits_stored,
                       Extras extras, Page& page) {
  const auto frame = PrintFrame::CopyFramePixels(shown.image);
  if (!frame) return false;
  const platform::Font font = InformationFont(shown.image, setting.cell_font);
  auto rendered = frame->Render({.view = shown.image.view(),
                                 .cell = shown.cell.GetRect().size(),
                                 .display_scale = shown.cell.GetDisplayScale(),
                                 .scale = page.scale(),
                                 .window = frame->window(),
                                 .bits_stored = bits_stored,
                                 .font = font,
                                 .reference_lines = extras.reference_lines});
  if (!rendered) return false;
  // Holds a reference to the rendered picture. The texts are burnt into that picture, so both
  // calls must come before Paste takes it onto the page.
  const PageCell cell{shown, *rendered, TakeInfoFontHeight(setting)};
  if (!TgbCopyDicomInfo::Copy(cell) || !DrawPrintInfoTexts(cell, font, extras.letters)) return false;
  page.Paste(shown.cell.GetRect(), rendered->picture, rendered->visible);
  return true;
}

}  // namespace

std::optional<PrintRecord> ComposeScreenPage(const OperationSetting& setting, bool two_frames) {
  const FrameLayout layout = PageLayout(setting);
  if (layout.size.IsEmpty()) return std::nullopt;
  PrintRecord record{*setting.images().GetImageSet(), 0,
                     PrintDepth::FitBitsStored(setting.module(), setting.module().GetValueRange())};
  const std::vector<Extras> frames =
      two_frames ? std::vector<Extras>{{false, false}, {true, false}} : std::vector<Extras>{{true, true}};
  for (const Extras extras : frames) {
    Page page(setting.matrix().GetRect(), layout);
    for (const ShownImage& shown : setting.Shown()) {
      if (!ComposeScreenCell(setting, shown, record.depth.bits_stored, extras, page)) return std::nullopt;
    }
    // The mapping has to be read before the next line gives the page away.
    record.texts.SetLastSetText(TgbMatrixMeasurementsSerializer(page.mapping(), setting).Serialize());
    std::move(page).MoveInto(record);
  }
  return record;
}

}  // namespace NUV_image
