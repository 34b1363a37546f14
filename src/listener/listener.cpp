#include "listener/listener.h"

#include <algorithm>

#include "listener/stack_axes.h"
#include "operation/coupling/senders.h"
#include "platform/system/swallowed.h"
#include "platform/system/thread_name.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

// Of these only the newest counts. Every notch of the wheel does: the engine draws a burst of them once.
constexpr platform::MessageNumber kCoalesced[] = {Command::kPrintMatrix, Command::kRepaint,
                                                  Command::kResize,      Command::kShowImage,
                                                  Command::kMprSnapshot, Command::kImageTried};
// These build on what all before them have made of the view: an export shows it to others, a window counts in
// the steps of the image, a partner's zoom comes after our own or is answered with it, and a reset takes back
// also the zoom that a new layout gives.
constexpr platform::MessageNumber kBuildOnView[] = {
    Command::kPrintMatrix, Command::kExportView, Command::kCapture,     Command::kMprSnapshot,
    Command::kHostRequest, Command::kWindow,     Command::kPartnerZoom, Command::kReset};

bool IsOneOf(std::span<const platform::MessageNumber> numbers, const Input& input) {
  return std::ranges::count(numbers, input.number, &platform::MessageNumber::value);
}

}  // namespace

TgbNUVImageThreadListener::TgbNUVImageThreadListener(TgbImageInstanceStack& images, TgbImageEngine& engine)
    : images_(images),
      engine_(engine),
      image_view_(engine, images.GetModule()),
      window_commands_(engine, images.GetModule(), image_view_, modes_),
      tools_(engine) {
  Restart();
}

bool TgbNUVImageThreadListener::Restart() {
  return thread_.Start([this](const platform::MessageThread::Ready& ready) {
    platform::NameThread("dicom-listener");
    images_.GetImageSet()->SetListener(platform::CurrentThreadId());
    ready();
    Run();
  });
}

void TgbNUVImageThreadListener::Run() {
  while (const auto message = platform::NextMessage()) {
    const Input input(message->number, message->wparam, message->lparam, message->object.get());
    if (IsOvertaken(input)) continue;
    Take(input);
  }
}

void TgbNUVImageThreadListener::Take(const Input& input) try {
  if (IsOneOf(kBuildOnView, input)) TakeFittingZoom();
  modes_.Select(input);
  if (tools_.Handle(input)) return;
  Handle(input);
  tools_.AfterView(input);
} catch (const std::exception&) {
  // That command is lost; the viewer isn't.
  platform::ReportSwallowed();
}

void TgbNUVImageThreadListener::TakeFittingZoom() {
  if (!IsMPRMode()) return;
  engine_.draw().QueryView();  // waits until the engine has told it
  while (const auto zoom = platform::TakeMessage(Command::kFittingZoom))
    Take({zoom->number, zoom->wparam, zoom->lparam});
}

bool TgbNUVImageThreadListener::IsOvertaken(const Input& input) const {
  // Somebody waits behind a barrier, or for the end of a job, also when the viewer closes.
  if (thread_.IsStopping())
    return input.command() != Command::kBarrier && input.command() != Command::kHostRequest;
  return IsOneOf(kCoalesced, input) && platform::PeekMessage(input.number, kBuildOnView);
}

void TgbNUVImageThreadListener::Handle(const Input& input) {
  switch (input.command()) {
    case Command::kHoldLoading:
    case Command::kResumeLoading:
      return images_.GetImageSet()->SetLoaderPaused(input.command() == Command::kHoldLoading);
    case Command::kPauseNotices:
      return engine_.DetachClients();
    case Command::kResumeNotices:
      return engine_.AttachClients();
    case Command::kHostRequest:
      if (const auto* request = dynamic_cast<const HostRequest*>(input.object)) request->run();
      return;
    case Command::kCancelJob:
    case Command::kCancelStackCreation:
      return engine_.CancelJob();
    case Command::kSetPartner:
      if (const auto former = images_.GetModule().GetCellRecordsWindow();
          former && former != input.first_window())
        TgbTandemDataSender::TakeLeave(former);
      engine_.SetCellRecordTarget(input.window(), input.first_window());
      if (!input.first_window()) modes_.ForgetPartner();
      TellVolumeAxes(input.first_window(), images_);
      TgbTandemDataSender(images_).Send(input.first_window());
      return;
    case Command::kLinkedImageSet:
      if (const auto* set = dynamic_cast<const TgbLinkedImageSet*>(input.object))
        images_.GetModule().GetLinkedImageSet()->AssignFrom(*set);
      return modes_.Dispatch(input);
    case Command::kFollowPartner:
      if (input.object) return modes_.Dispatch(input);
      image_view_.ForgetPartner();
      if (input.on()) modes_.ForgetPartner();
      return;
    case Command::kViewTaken:
      return image_view_.mouse().Reload();
    case Command::kResize:
      if (engine_.SetRect(input.rect())) modes_.Dispatch(input);
      return;
    case Command::kSetFusionWindow:
    case Command::kMprFusionWindow:
      images_.GetModule().SetFusionWindow(input.window());
      [[fallthrough]];  // the blend is painted together with the view
    case Command::kRepaint:
      engine_.cells().PostRefresh(true);
      return;
    case Command::kPrintMatrix:
      engine_.cells().PostPrintMatrix();
      return;
    case Command::kExportView:
      engine_.PostExportView(input.window());
      return;
    case Command::kMprSnapshot:
      if (IsMPRMode()) engine_.PostMPRSnapshot(input.size());
      return;
    default:
      if (!window_commands_.Handle(input)) modes_.Dispatch(input);
  }
}

}  // namespace NUV_image
