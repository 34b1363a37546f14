// What leaves the engine as the screen shows it.
#include "host/steps/table.h"
#include "include/engine/export_records.h"

namespace host {
namespace {

using namespace NUV_image;

// Limits the wait for each notice of progress, not for the whole video.
constexpr std::chrono::minutes kLongestFrame{1};

void Capture(Session& session, Arguments& words) {
  Viewer& viewer = session.viewer();
  const platform::Size size = words.Size();
  // Drops an arrival left from an earlier capture, which the check after Flush() would otherwise
  // take for the answer to this one.
  viewer.window().TakeArrival(Record::kCapture);
  viewer.Post(Command::kCapture, platform::PackWords(size.width, size.height), viewer.window().handle());
  viewer.Flush();
  if (!viewer.window().TakeArrival(Record::kCapture)) throw Failure("the engine refuses that size");
  viewer.window().SaveRecord(Record::kCapture, words.Rest());
}

VideoRequest ReadVideoRequest(Arguments& words) {
  VideoRequest request;
  const std::string path = words.Word();
  // At least one byte must stay free for the terminator. copy() writes none, so the byte behind
  // the path has to be zero already.
  if (path.size() >= sizeof request.destination) throw Failure("the path is too long");
  path.copy(request.destination, path.size());
  // The numbers go by position, and one that is absent leaves its field as the record was made, so
  // a height can't be given without a width.
  if (!words.IsEmpty()) request.width = words.Integer();
  if (!words.IsEmpty()) request.height = words.Integer();
  if (!words.IsEmpty()) request.rate = words.Integer();
  if (!words.IsEmpty()) request.quality = words.Integer();
  return request;
}

void RecordVideo(Session& session, Arguments& words) {
  Viewer& viewer = session.viewer();
  HostWindow& window = viewer.window();
  const auto has_news = [&] { return window.TakeArrival(Notice::kVideoProgress); };
  // Forgets a notice of an earlier video, so that the loop starts with news of this one.
  has_news();
  if (!viewer.Hand(Record::kVideo, platform::BytesOf(ReadVideoRequest(words)), window.handle()))
    throw Failure("the engine refuses it");
  while (PumpUntil(has_news, kLongestFrame)) {
    // Both count from 0: with ten images `last` is 9, and a `written` of 0 prints "frame 1 of 10".
    // A negative `written` reports failure.
    const auto [last, written] = window.LastNotice(Notice::kVideoProgress);
    if (written < 0) throw Failure("the video can't be written");
    std::cout << "frame " << written + 1 << " of " << last + 1 << std::endl;
    if (written == last) return;
  }
  throw Failure("the engine doesn't answer");
}

void PrintOnPaper(Session& session, Arguments& words) {
  PaperRequest request;
  if (!words.IsEmpty()) request.copies = words.Integer();
  // The string serves as a byte buffer: the request, then the printer's name, then a zero. Without
  // a printer the zero follows the request directly.
  std::string record(platform::AsChars(platform::BytesOf(request)));
  if (!words.IsEmpty()) record += words.Rest();
  session.viewer().Hand(Record::kPrintPaper, platform::AsBytes(record + '\0'));
}

}  // namespace

Steps ExportSteps() {
  return {
      {"capture", "WIDTH HEIGHT FILE", "saves the view as the record of a secondary capture", Capture},
      {"video", "FILE.avi [WIDTH HEIGHT [RATE [QUALITY]]]", "one frame for each image", RecordVideo},
      {"paper", "[COPIES [PRINTER]]", "prints the view", PrintOnPaper},
  };
}

}  // namespace host
