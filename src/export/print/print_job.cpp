/*
 * Runs a print order and writes each result as a numbered record in the job's folder. The mode
 * decides which images are printed, or whether a screen or MPR page is composed instead. An image
 * that is in a cell prints as it stands there; any other first borrows the look of the leading
 * image and gets its own view back afterwards. The whole-view modes forget the cells, so every
 * image takes that second path.
 */
#include "export/print/print_job.h"

#include "export/print/mpr_page.h"
#include "export/print/print_cell.h"
#include "export/print/screen_page.h"
#include "export/print/single_image.h"
#include "export/records/job_folder.h"
#include "export/temporary_vois.h"
#include "operation/refresh.h"

namespace NUV_image {
namespace {

constexpr JobTexts kStatusTexts{.cancelled = "Cancel the dicom print process",
                                .succeeded = "Dicom print process was successfully completed",
                                .failed = "Dicom print process error"};

class PrintJob : private TgbImageEngineRefreshOperation {
 public:
  PrintJob(const OperationSetting& setting, const JobFolder& folder)
      : TgbImageEngineRefreshOperation(setting),
        folder_(folder),
        shown_(setting.Shown()),
        leading_(setting.images().GetLeading()) {}

  bool Print(const IMAGE_ENGINE_OPERATION<EngineMessage::kPrintJob>& order) {
    using enum PrintMode;
    // Has to come before the printing, which reads the cells, size and scale that this replaces.
    if (order.mode == kRangeInWholeView || order.mode == kMarkedInWholeView) UseWholeView();
    switch (order.mode) {
      case kRange:
      case kRangeInWholeView:
        return PrintRange(order.range);
      case kMarked:
      case kMarkedInWholeView:
        return PrintMarked();
      case kScreen:
      case kScreenInTwoFrames:
        return PrintScreen(order.mode == kScreenInTwoFrames);
      case kMprViews:
        // An order without a control fails here, before anything is composed.
        return order.mpr_control && WritePrintRecord(ComposeMPRPage(*order.mpr_control, setting_.matrix()));
    }
    return true;
  }

 private:
  // The cells only name images, which have never followed the leading one.
  void UseWholeView() {
    // With no shown images left, CellOf finds nothing and PrintOne treats each image as one
    // outside the matrix.
    shown_.clear();
    vois_.emplace(setting_.module(), Vois::kRestored);
    const platform::Size view = setting_.matrix().GetRect().size();
    cell_ = {view.width - setting_.matrix().GetGap(), view.height - setting_.matrix().GetGap()};
    scale_ = 1;
  }

  bool PrintRange(const DicomPrintRequest& range) {
    std::vector<TgbImageInstance*> images = setting_.AllImages();
    std::ranges::sort(images, {}, &TgbImageInstance::GetImageIndex);
    // `step` is the number of images left out between two: first 2, step 1 and last 7 print 2, 4
    // and 6. The sums are 64 bits wide, so a huge step can't overflow.
    const std::int64_t first = std::max(+range.first, 0), step = std::max(+range.step, 0);
    // A `last` before `first` still prints one image. With no images at all it becomes -1, and the
    // loop doesn't run.
    const std::int64_t last = std::min(std::max<std::int64_t>(range.last, first), std::ssize(images) - 1);
    for (std::int64_t index = first; index <= last && !folder_.IsCancelled(); index += step + 1) {
      if (!PrintOne(*images[index])) return false;
    }
    return true;
  }

  bool PrintMarked() {
    bool all_printed = true;
    for (TgbImageInstance* image : setting_.AllImages()) {
      // Unlike a range, this goes on after a failure: PrintOne runs whatever `all_printed` holds.
      if (image->IsMarked() && !folder_.IsCancelled()) all_printed &= PrintOne(*image);
    }
    return all_printed;
  }

  bool PrintScreen(bool two_frames) {
    if (!setting_.ShowsSingleCell()) return WritePrintRecord(ComposeScreenPage(setting_, two_frames));
    return !shown_.empty() && PrintOne(shown_.front().image);
  }

  bool PrintOne(TgbImageInstance& image) {
    const TgbImageMatrixCell* cell = CellOf(image);
    // Taken before ShowLikeLeading changes the view, and put back whether or not the record could
    // be written.
    const ViewSettings view = image.view();
    if (!cell) ShowLikeLeading(image);
    const bool written = WritePrintRecord(PrintImage(setting_, {image, cell_, scale_, cell}));
    image.view() = view;
    return written;
  }

  const TgbImageMatrixCell* CellOf(const TgbImageInstance& image) const {
    // Compares addresses, so it finds this very instance. The pointer it returns is into `shown_`
    // and lasts until that list changes.
    const auto found =
        std::ranges::find(shown_, &image, [](const ShownImage& shown) { return &shown.image; });
    return found != shown_.end() ? &found->cell : nullptr;
  }

  // As if the user had paged to it.
  void ShowLikeLeading(TgbImageInstance& image) const {
    PrintCell cell(platform::Rect::At({}, cell_), scale_);
    const ShownImage shown{cell, image};
    ShowImageInCell(leading_, shown);
    // An image that keeps its own view takes neither the palette setting nor the leading window.
    if (shown.KeepsOwnView()) return;
    image.SetColoured(setting_.module().ShowsPalette());
    // Only the whole-view modes set `vois_`; in the others the window stays as ShowImageInCell
    // left it.
    if (!vois_) return;
    // MPR mode gives each image its own window.
    image.view().window = leading_.view().window;
    image.view().auto_window = leading_.view().auto_window;
  }

  // A record that fails leaves its number free.
  bool WritePrintRecord(const std::optional<PrintRecord>& record) {
    // Counts up before the record is looked at. If the second of three marked images fails, the
    // numbers in use are 0 and 2.
    const std::string path = folder_.RecordPath(record_count_++);
    return record && record->Write(path);
  }

  const JobFolder& folder_;
  std::vector<ShownImage> shown_;
  std::optional<TemporaryVois> vois_;
  TgbImageInstance& leading_;  // the others follow it
  // Empty without an active cell, unless UseWholeView sets it.
  platform::Size cell_ = setting_.matrix().GetActiveCell()
                             ? setting_.matrix().GetActiveCell()->GetRect().size()
                             : platform::Size{};
  double scale_ = setting_.matrix().GetDisplayScale();
  std::uint32_t record_count_ = 0;
};

}  // namespace

bool IMAGE_ENGINE_OPERATION<EngineMessage::kPrintJob>::Execute(const OperationSetting& setting) {
  const JobFolder job_folder(folder, setting.job_cancelled);
  // The PrintJob lives only for this expression, so its temporary VOIs are gone before Run gets
  // the answer.
  return job_folder.Run(kStatusTexts, [&] { return PrintJob(setting, job_folder).Print(*this); });
}

}  // namespace NUV_image
