#include "export/print/print_job.h"

#include "export/print/mpr_page.h"
#include "export/print/print_cell.h"
#include "export/print/screen_page.h"
#include "export/print/single_image.h"
#include "export/records/job_folder.h"
#include "export/restored_vois.h"
#include "operation/refresh.h"

namespace NUV_image {
namespace {

constexpr JobTexts kStatusTexts{.cancelled = "Cancel the dicom print process",
                                .succeeded = "Dicom print process was successfully completed",
                                .failed = "Dicom print process error"};

class PrintJob : private TgbImageEngineRefreshOperation {
 public:
  PrintJob(const OperationSetting& setting, const JobFolder& folder)
      : TgbImageEngineRefreshOperation(setting), folder_(folder), shown_(setting.Shown()) {
    const auto follower = std::ranges::find(shown_, false, &ShownImage::KeepsOwnView);
    if (follower != shown_.end()) reference_ = &follower->image;
  }

  bool Print(const IMAGE_ENGINE_OPERATION<EngineMessage::kPrintJob>& order) {
    using enum PrintMode;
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
        return order.mpr_control && WritePrintRecord(ComposeMPRPage(*order.mpr_control, setting_.matrix()));
    }
    return true;
  }

 private:
  // The cells only name images, which have never followed the reference.
  void UseWholeView() {
    shown_.clear();
    vois_.emplace(setting_.module());
    const platform::Size view = setting_.matrix().GetRect().size();
    cell_ = {view.width - setting_.matrix().GetGap(), view.height - setting_.matrix().GetGap()};
    scale_ = 1;
  }

  bool PrintRange(const DicomPrintRequest& range) {
    std::vector<TgbImageInstance*> images = setting_.AllImages();
    std::ranges::sort(images, {}, &TgbImageInstance::GetImageIndex);
    const std::int64_t first = std::max(+range.first, 0), step = std::max(+range.step, 0);
    const std::int64_t last = std::min(std::max<std::int64_t>(range.last, first), std::ssize(images) - 1);
    for (std::int64_t index = first; index <= last && !folder_.IsCancelled(); index += step + 1) {
      if (!PrintOne(*images[index])) return false;
    }
    return true;
  }

  bool PrintMarked() {
    bool all_printed = true;
    for (TgbImageInstance* image : setting_.AllImages()) {
      if (image->GetViewOption29() && !folder_.IsCancelled()) all_printed &= PrintOne(*image);
    }
    return all_printed;
  }

  bool PrintScreen(bool two_frames) {
    if (!setting_.ShowsSingleCell()) return WritePrintRecord(ComposeScreenPage(setting_, two_frames));
    return !shown_.empty() && PrintOne(shown_.front().image);
  }

  bool PrintOne(TgbImageInstance& image) {
    return WritePrintRecord(PrintImage(setting_, {image, ViewSourceOf(image), cell_, scale_, CellOf(image)}));
  }

  const TgbImageMatrixCell* CellOf(const TgbImageInstance& image) const {
    const auto found =
        std::ranges::find(shown_, &image, [](const ShownImage& shown) { return &shown.image; });
    return found != shown_.end() ? &found->cell : nullptr;
  }

  // An image that isn't on show is printed as it would look there.
  const TgbImageInstance& ViewSourceOf(TgbImageInstance& image) {
    if (image.GetViewOption28()) return image;
    if (!reference_) reference_ = &image;
    return &image == reference_ || CellOf(image) || AdoptReferencePresentation(image) ? image : *reference_;
  }

  // True when a presentation state has given the image a view of its own.
  bool AdoptReferencePresentation(TgbImageInstance& image) const {
    // Its states come with its frame.
    if (!image.GetStackImage() || !CarryPresentationState(*reference_, image)) return false;
    if (setting_.module().GetPresentationStateIndex(image.GetImageIndex()) <= 0) return false;
    PrintCell cell(platform::Rect::At({}, cell_), scale_);
    ResetCell({cell, image});
    return true;
  }

  // A record that fails leaves its number free.
  bool WritePrintRecord(const std::optional<PrintRecord>& record) {
    const std::string path = folder_.RecordPath(record_count_++);
    return record && record->Write(path);
  }

  const JobFolder& folder_;
  std::vector<ShownImage> shown_;
  std::optional<RestoredVois> vois_;
  const TgbImageInstance* reference_ = nullptr;
  platform::Size cell_ = setting_.matrix().GetActiveCell()
                             ? setting_.matrix().GetActiveCell()->GetRect().size()
                             : platform::Size{};
  double scale_ = setting_.matrix().GetDisplayScale();
  std::uint32_t record_count_ = 0;
};

}  // namespace

bool IMAGE_ENGINE_OPERATION<EngineMessage::kPrintJob>::Execute(const OperationSetting& setting) {
  const JobFolder job_folder(folder, setting.job_cancelled);
  return job_folder.Run(kStatusTexts, [&] { return PrintJob(setting, job_folder).Print(*this); });
}

}  // namespace NUV_image
