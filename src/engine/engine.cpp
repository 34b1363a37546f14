/*
 * Runs posted operations one after another on the engine thread, and starts and stops that thread
 * together with the worker pool. Requests are packed with a setting and queued; `Run` takes them
 * out, executes them and counts off finished jobs. A stop makes `Run` drop what is queued, except
 * for jobs, which still run in order to report that they were cancelled. The link holds what the
 * clients share: window, font, size mode and the state of the jobs.
 */
#include "engine/engine.h"

#include <stdexcept>

#include "export/capture.h"
#include "export/reslice/stack_creation.h"
#include "export/snapshot/snapshot.h"
#include "export/video/video_export.h"
#include "export/view_export.h"
#include "operation/cells/painter.h"
#include "operation/coupling/planes.h"
#include "operation/coupling/senders.h"
#include "platform/system/swallowed.h"
#include "platform/system/thread_name.h"

namespace NUV_image {
namespace {

// The host waits for the outcome of these.
bool IsJob(const platform::Message& message) {
  using enum EngineMessage;
  return message.Is(kPrintJob) || message.Is(kStackCreation) || message.Is(kVideo);
}

}  // namespace

// The base is built before `link_`, so its constructor may do no more with it than bind the
// reference.
TgbImageEngine::TgbImageEngine(TgbImageInstanceStack& images, platform::WindowHandle window,
                               const platform::Rect& rect, platform::FontHandle cell_font)
    : TgbEngineObjectBasis(link_), pool_(images, matrix_) {
  matrix_.SetFillColor(platform::kWhite);
  if (!Start(window, rect, cell_font)) throw std::runtime_error("Unable to create image engine");
}

TgbImageEngine::~TgbImageEngine() { Stop(); }

bool TgbImageEngine::Start(platform::WindowHandle window, const platform::Rect& rect,
                           platform::FontHandle cell_font) {
  // Until `thread_.Start` below no engine thread runs, so the link, the matrix and the rectangle
  // can be set without a lock.
  if (!Stop()) return false;
  link_.job_cancelled = false;
  link_.jobs = link_.cancelled_jobs = 0;
  SetWindow(window);
  link_.cell_font = cell_font;
  // After `SetWindow`, which has put the window's client area here; the caller's rectangle wins.
  rect_ = rect;
  if (matrix_.SetLayout(1, 1, rect)) matrix_.SetActiveCell(0, 0)->SetImageIndex(0);

  const bool runs = thread_.Start([this](const platform::MessageThread::Ready& ready) {
    platform::NameThread("dicom-engine");
    ready();
    Run();
    // On the engine thread, while `Stop` still waits for it and hasn't yet forgotten the window.
    TakeLeave();
  });
  if (!runs) return Fail(thread_.error_text());
  // The pool needs the id of the running thread and so starts second. If it fails, the thread is
  // stopped again.
  if (pool_.Start(thread_.id())) return true;
  thread_.Stop();
  return Fail(pool_.error_text());
}

bool TgbImageEngine::Stop() {
  error_text_.clear();
  CancelAll();
  // A failure returns early and leaves window, font and rectangle as they are, for threads that
  // may still use them.
  if (!thread_.Stop()) return Fail(thread_.error_text());
  if (!pool_.Stop()) return Fail(pool_.error_text());
  SetWindow(0);
  link_.cell_font = 0;
  rect_ = {};
  return true;
}

void TgbImageEngine::CancelAll() {
  thread_.Hurry();
  // This stop only makes `Run` drop its queue. `Run` returns at the one that `thread_.Stop`
  // brings.
  platform::PostToThread(thread_.id(), EngineMessage::kStop);
  link_.job_cancelled = true;
  mpr_navigation_.RequestStop();
}

void TgbImageEngine::Run() {
  bool stops = false;
  while (const auto message = platform::NextMessage()) {
    if (message->Is(EngineMessage::kStop)) {
      stops = true;
      // The last one is the thread's own. Until then the listener may hand on jobs that have waited there.
      if (thread_.IsStopping() && !IsQueued(EngineMessage::kStop)) return;
    }
    auto* operation = message->ObjectAs<iIMAGE_ENGINE_OPERATION>();
    if (!operation) continue;
    // Looking ahead lets a stop overtake what was queued before it. With a `kShowImage`, a
    // `kVideo` and a `kStop` waiting, the first is skipped, the second runs as cancelled, and then
    // the stop is read.
    if (stops || IsQueued(EngineMessage::kStop)) {
      if (!IsJob(*message)) continue;
      link_.job_cancelled = true;  // it does no more than say so
    }
    try {
      operation->Execute();
    } catch (const std::exception&) {
      // The window keeps its picture, and the next operation has its own chance.
      platform::ReportSwallowed();
    }
    // Outside the `try`, so that a job that threw is counted off too. `kPrintMatrix` is counted
    // but isn't in `IsJob`, so a stop drops it; `Start` sets the counts back to 0.
    if (IsJob(*message) || message->Is(EngineMessage::kPrintMatrix)) link_.EndJob();
  }
}

void TgbImageEngine::TakeLeave() {
  const TgbImageInstanceModule& module = images().GetModule();
  for (const platform::WindowHandle window :
       {GetWindow(), module.GetCellRecordsOn(), module.GetFusionWindow(), mpr_navigation_.window()})
    platform::BlankWindow(window);
  TgbTandemDataSender::TakeLeave(module.GetCellRecordsWindow());
  // The empty record replaces the planes that this partner was last sent.
  platform::SendCopyData(reference_lines_.shown_in(), Record::kPlanes, {});
}

void TgbImageEngine::SetWindow(platform::WindowHandle window) {
  // Two places hold the window: the link's is for the clients and is 0 while they are detached,
  // the module's stays. Setting both attaches the clients again.
  link_.window = window;
  images().GetModule().SetOwnWindow(window);
  // Without a client area the last rectangle stays.
  SetRect(platform::ClientRect(window).value_or(rect_));
}

bool TgbImageEngine::SetRect(const platform::Rect& rect) {
  if (!CanBePainted(rect)) return false;
  rect_ = rect;
  return true;
}

bool TgbImageEngine::SetPresentationSizeMode(SizeMode mode, bool draw) {
  error_text_.clear();
  // The check relies on `kFit` being the first and `kFree` the last of the modes.
  if (mode < SizeMode::kFit || mode > SizeMode::kFree) return Fail("Unknown presentation size mode");
  // The message carries no mode, so the link must have it before the posting. It keeps the new
  // mode even if the posting fails.
  link_.size_mode = mode;
  return PostWith<EngineMessage::kSetSizeMode>(OwnSetting(draw), {}) ||
         Fail("Presentation size mode exchange error");
}

void TgbImageEngine::SetCellRecordTarget(platform::WindowHandle secondary_window,
                                         platform::WindowHandle receiver) {
  TgbImageInstanceModule& module = pool_.images().GetModule();
  module.SetCellRecordsOn(secondary_window);
  module.SetCellRecordsWindow(receiver);
}

bool TgbImageEngine::PostPalette(const PaletteRecord& palette) {
  return PostWith<EngineMessage::kPalette>(OwnSetting(), {palette});
}

bool TgbImageEngine::PostTandemRecord(const TandemRecord& partner) {
  return PostWith<EngineMessage::kTandem>(OwnSetting(), {partner});
}

bool TgbImageEngine::PostSecondaryCapture(platform::WindowHandle target, platform::Size size) {
  return PostWith<EngineMessage::kCapture>(OwnSetting(), {target, size});
}

bool TgbImageEngine::PostSecondaryCaptureStore(platform::WindowHandle target, platform::Size size) {
  // The pointer is taken now but used later on the engine thread, so the control must live until
  // then. If it is null, the operation returns false.
  return PostWith<EngineMessage::kCaptureMpr>(OwnSetting(), {target, size, mpr_.control()});
}

bool TgbImageEngine::StartAviExport(const VideoRequest& request, platform::WindowHandle report_window,
                                    bool mpr_mode) {
  const platform::Size size{request.width, request.height};
  return PostJob<EngineMessage::kVideo>(
      OwnSetting(), {request.destination, request.quality, request.rate, size, report_window, mpr_mode});
}

bool TgbImageEngine::PostExportView(platform::WindowHandle target) {
  return PostWith<EngineMessage::kExportView>(OwnSetting(), {target});
}

bool TgbImageEngine::StartDicomPrint(std::string folder, PrintMode mode, const DicomPrintRequest& range) {
  return PostJob<EngineMessage::kPrintJob>(OwnSetting(), {std::move(folder), mode, range, mpr_.control()});
}

bool TgbImageEngine::StartStackCreation(std::string folder, const StackCreationRequest& request) {
  return PostJob<EngineMessage::kStackCreation>(OwnSetting(), {std::move(folder), request, mpr_.control()});
}

bool TgbImageEngine::PostMPRSnapshot(platform::Size size) {
  return PostWith<EngineMessage::kMprSnapshot>(OwnSetting(), {size, mpr_.control()});
}

OperationSetting TgbImageEngine::OwnSetting(bool draw) const {
  OperationSetting setting = Setting(draw);
  setting.window = GetWindow();
  return setting;
}

bool TgbImageEngine::Fail(std::string text) {
  error_text_ = std::move(text);
  return false;
}

}  // namespace NUV_image
