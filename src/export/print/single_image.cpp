/*
 * Makes a print record of one image, shown or not. The image is rendered whole in the record's own
 * pixels, while the cell's view is described by areas in the same coordinates. PrintImage first
 * works out where the image lies in the cell, then renders it, and then fills in spacing, areas,
 * orientation, texts and measurements. The areas are scaled by the size of the stored frame, so
 * the frame has to be in the record before them. Measurements come last, because they extend the
 * visible area.
 */
#include "export/print/single_image.h"

#include "display/instance/placement.h"
#include "export/measurement_xml.h"
#include "export/print/print_cell.h"
#include "export/print/print_frame.h"
#include "export/print/texts.h"
#include "mpr/view_orientation.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using platform::RealRect;
using platform::Size;

// What the rows and the columns of an image can be counted with.
constexpr std::int32_t kLongestSide = 65'535;

// With square pixels, which are as large as a row is high.
TgbRealValuePoint OwnExtent(Size image, const ViewSettings& view) {
  // With an aspect of 2, 512 x 512 becomes 256 x 512, and 512 x 256 once the view is turned
  // sideways.
  const TgbRealValuePoint extent{image.width / view.aspect, 1.0 * image.height};
  return view.orientation.IsSideways() ? TgbRealValuePoint{extent.y, extent.x} : extent;
}

TgbRealValuePoint GetPrintPixelSpacing(const TgbImageInstance& image, const ViewSettings& view) {
  const ndl::TanDICOMInstanceStackImage& record = image.GetImageStack().GetImage(image.GetImageIndex());
  // The record gives the distance between rows first, whereas a point has x, the distance between
  // columns, first.
  const auto [between_rows, between_columns] = record.imagePlane().pixelSpacing;
  TgbRealValuePoint spacing{between_columns, between_rows};
  const auto& regions = record.measurementRegions();
  // A measurement region replaces a missing spacing if it is the sole one and counts in mm both
  // ways. Otherwise the zero stays.
  if ((spacing.x == 0 || spacing.y == 0) && regions.size() == 1 && regions[0].unitX.ends_with(u"mm") &&
      regions[0].unitY.ends_with(u"mm")) {
    spacing = {regions[0].deltaX, regions[0].deltaY};
  }
  // OwnExtent divides the width by the same aspect, so the width in mm is kept: 512 columns of 0.5
  // mm become 256 of 1 mm.
  spacing.x *= view.aspect;
  if (view.orientation.IsSideways()) std::swap(spacing.x, spacing.y);
  return spacing;
}

void AddOrientation(const TgbImageInstance& image, const ViewSettings& view, PrintRecord& record) {
  const TgbViewImageOrientation orientation(image.GetImageStack(), image.GetImageIndex());
  if (!orientation.IsValid()) return;
  const auto [left, top, right, bottom] = orientation.GetLetters().Turned(view.orientation);
  record.patient_orientation = orientation.GetPatientOrientationText(view.orientation);
  // The texts go top, left, right, bottom, unlike the letters, which come left, top, right,
  // bottom.
  record.texts.SetTexts({top, left, right, bottom});
}

// `place` is that of the image in the cell.
void AddAreas(const RealRect& place, Size cell, PrintRecord& record) {
  const Size size = record.frames.front().size();
  // Record pixels for each pixel of the cell. If an image 256 wide stands at left 100, top 0 in a
  // cell of 456 x 256 and its record is 512 wide, the scale is 2. The cell then starts at -200 and
  // is 912 x 512, and what both share is the whole record.
  const double scale = size.width / place.width();
  const PrintArea& area =
      record.info.cell = {-place.top * scale, -place.left * scale, cell.width * scale, cell.height * scale};
  const RealRect common{std::max(area.left, 0.0), std::max(area.top, 0.0),
                        std::min<double>(area.left + area.width, size.width),
                        std::min<double>(area.top + area.height, size.height)};
  if (common.width() > 0 && common.height() > 0)
    record.info.visible = {common.top, common.left, common.width(), common.height()};
}

// The cell in whose coordinates the image's measurements are. Those of an image that isn't on show go to
// where they would be in the active cell.
platform::Rect PlaceMeasurements(const OperationSetting& setting, const ImageToPrint& job) {
  if (job.shown_in) return job.shown_in->GetRect();
  // A temporary cell at the origin, with the size and scale of the job's cell. FollowPicture works
  // on the job's own image, which therefore isn't left untouched.
  PrintCell cell(platform::Rect::At({}, job.cell), job.scale);
  job.image.FollowPicture(cell, Placement(setting.module(), job.image.view(), cell).map(),
                          InformationFont(job.image, setting.cell_font));
  return cell.GetRect();
}

// From the window to the record, in which the image has that extent.
ExportMapping MappingOf(const TgbImageInstance& image, TgbRealValuePoint extent) {
  const std::optional<PictureMap>& map = image.picture_map();
  if (!map) return {};
  const auto [columns, rows] = image.GetModule().layout().size;
  const TgbRealValuePoint middle = map->ToWindow({columns / 2.0, rows / 2.0}) + TgbRealValuePoint{0.5, 0.5};
  // One row of the image becomes one pixel of the record, so the scale undoes the length of a step
  // down: a step of 2 gives 0.5.
  const double scale = 1 / map->steps.down.Length();
  // The offset brings the image's middle to the middle of the extent. With a scale of 0.5, a
  // middle at x 300.5 and an extent of 512, it is 256 - 150.25 = 105.75.
  return {{scale, scale}, extent * 0.5 - middle * scale};
}

void AddMeasurements(const OperationSetting& setting, const ImageToPrint& job, PrintRecord& record) {
  // Comes before the serializer is made, because it may move the measurements that the serializer
  // reads.
  const auto [left, top, right, bottom] = PlaceMeasurements(setting, job);
  const TgbImageMeasurementsSerializer serializer(
      MappingOf(job.image, OwnExtent(setting.module().layout().size, job.image.view())), job.image);
  record.texts.SetLastSetText(serializer.Serialize());

  const auto box = serializer.GetMeasurementBounds({1.0 * left, 1.0 * top, 1.0 * right, 1.0 * bottom});
  if (!box) return;
  PrintArea& visible = record.info.visible;
  // The unary plus passes a plain value, so that std::min needn't bind a reference to the field
  // itself.
  visible.left = std::min(+visible.left, box->left);
  visible.top = std::min(+visible.top, box->top);
  visible.width = std::max(+visible.width, box->right - visible.left);
  visible.height = std::max(+visible.height, box->bottom - visible.top);
}

}  // namespace

std::optional<PrintRecord> PrintImage(const OperationSetting& setting, const ImageToPrint& job) {
  const TgbImageInstanceModule& module = setting.module();
  const ViewSettings& view = job.image.view();
  const auto place =
      TgbImageOnScreen{module.layout(), {}, job.cell, module.GetLayersFollowImage()}.ComputeImageOrigin(
          TgbImageOnScreen::View::Of(view, job.scale));
  const auto frame = PrintFrame::CopyFramePixels(job.image);
  if (!place || !frame) return std::nullopt;

  const std::int32_t index = job.image.GetImageIndex();
  // The depth follows the values of this one image, while a screen page takes those of the whole
  // module.
  PrintRecord record{job.image.GetImageStack(), index,
                     PrintDepth::FitBitsStored(module, module.GetValueRangeOf(index))};
  // A copy, so the image on the screen keeps its zoom and pan. Aspect and orientation stay, and
  // OwnExtent has allowed for both, so the cell below fits the whole image.
  ViewSettings whole = view;
  whole.zoom = 1;
  whole.pan = whole.shift = {};
  const auto [width, height] = OwnExtent(module.layout().size, view).Rounded();
  if (std::max(width, height) > kLongestSide) return std::nullopt;
  const auto rendered = frame->Render({.view = whole,
                                       .cell = {width, height},
                                       .window = frame->range(),
                                       .bits_stored = record.depth.bits_stored,
                                       .font = InformationFont(job.image, setting.cell_font)});
  if (!rendered || rendered->visible.IsEmpty()) return std::nullopt;
  // Cut to the part that the image fills, so the record's size is that of the image and AddAreas
  // can scale by it.
  record.frames.push_back(rendered->picture.Part(rendered->visible));

  record.spacing = GetPrintPixelSpacing(job.image, view);
  record.info.lossy = record.image_set.GetImage(record.image).view().IsLossy();
  record.info.sharpened = module.GetSharpening() != 0;
  record.info.window_centre = rendered->picture.window().centre;
  record.info.window_width = rendered->picture.window().width;
  AddAreas(*place, job.cell, record);
  AddOrientation(job.image, view, record);
  AddInformationTexts(job.image, record.texts);
  AddMeasurements(setting, job, record);
  return record;
}

}  // namespace NUV_image
