/*
 * Draws the images in order into one reused bitmap, appends each to a video, and gives the video
 * its name only after the last frame. Recording::Run decides the outcome and reports it once,
 * while WriteFrames reports the progress and watches for cancellation between frames. The host can
 * rely on a final report whether the job succeeds, fails or is cancelled.
 */
#include "export/video/video_export.h"

#include "export/temporary_vois.h"
#include "export/video/avi_writer.h"
#include "export/video/frame_cell.h"
#include "operation/layout.h"
#include "platform/system/swallowed.h"

namespace NUV_image {
namespace {

using platform::Size;
using VideoExport = IMAGE_ENGINE_OPERATION<EngineMessage::kVideo>;

constexpr std::int32_t kBlockSize = 8;

// Each side is decided alone. On a screen of 1920 by 1080, asking for 640 by 0 gives a width of
// 640 and the height of the view; asking for a width of 1920 gives the view's.
Size CellSize(const OperationSetting& setting, Size asked) {
  const Size view = setting.matrix().GetRect().Inflated(-setting.matrix().GetGap()).size();
  const Size screen = platform::ScreenSize(setting.window);
  const auto side = [&](std::int32_t Size::*of) {
    return asked.*of > 0 && asked.*of < screen.*of ? asked.*of : view.*of;
  };
  return {side(&Size::width), side(&Size::height)};
}

// Rounds up: 101 becomes 108, and 96 stays 96.
std::int32_t WholeBlocks(std::int32_t length) { return (length + kBlockSize - 1) / kBlockSize * kBlockSize; }

class Recording {
 public:
  Recording(const OperationSetting& setting, const VideoExport& request)
      : setting_(setting), request_(request), last_(setting.images().GetCount() - 1) {}

  bool Run(TgbImageInstance& leading) {
    const Size cell = CellSize(setting_, request_.size);
    const Size frame{WholeBlocks(cell.width), WholeBlocks(cell.height)};
    const bool opened = writer_.Open({frame, request_.rate, request_.quality});
    const bool written = opened && WriteFrames(leading, cell, frame);
    const bool delivered = written && !setting_.job_cancelled && writer_.CloseAs(request_.destination);
    // The exchange stands first so that it runs even when nothing was delivered: it catches a
    // cancellation that came during the delivery, and clears the flag for the next job.
    const bool succeeded = !setting_.job_cancelled.exchange(false) && delivered;
    if (!succeeded) writer_.Discard();
    Report(succeeded ? last_ : opened ? kVideoFailed : kVideoNotBegun);
    return succeeded;
  }

 private:
  // The handler belongs to the whole function, so the cell and the VOI items are already cleaned
  // up when it runs.
  bool WriteFrames(TgbImageInstance& leading, Size cell_size, Size frame_size) try {
    std::optional<TemporaryVois> vois;
    if (request_.mpr_mode) vois.emplace(setting_.module(), Vois::kRestored);
    FrameCell cell(setting_, leading, cell_size, request_.mpr_mode);
    platform::Bitmap frame(frame_size);
    for (std::int32_t index = 0; index <= last_; ++index) {
      if (setting_.job_cancelled) return false;
      if (!cell.Draw(index, frame.canvas()) || !writer_.WriteFrame(frame.canvas())) return false;
      // The last index means success to the host, so only Run reports it, after the delivery.
      if (index < last_) Report(index);
      KeepWindowsCurrent();
    }
    return true;
  } catch (const std::exception&) {
    platform::ReportSwallowed();
    return false;  // the host waits for the outcome, whatever has happened
  }

  void KeepWindowsCurrent() const {
    // The loop keeps this thread busy, so a waiting repaint is taken out and carried out here,
    // between two frames.
    if (platform::TakeMessage(EngineMessage::kRepaint))
      IMAGE_ENGINE_OPERATION<EngineMessage::kRepaint>{}.Execute(setting_);
  }

  void Report(std::int32_t state) const {
    platform::PostToWindow(request_.report_window, Notice::kVideoProgress, last_, state);
  }

  const OperationSetting& setting_;
  const VideoExport& request_;
  const std::int32_t last_;
  TgbAviFileWriter writer_;
};

}  // namespace

bool VideoExport::Execute(const OperationSetting& setting) {
  return report_window && Recording(setting, *this).Run(setting.images().GetLeading());
}

}  // namespace NUV_image
