/*
 * Keeps what reaches a window, so that it can be asked for or saved later. Receive files each
 * message before it hands it to the owner's procedure: the bytes of a data message by their kind,
 * the two parameters of other messages by number. LastNotice, LastRecord and SaveRecord read from
 * there, while SavePicture reads the window's pixels. Both savers go through SaveWhole, which
 * leaves an older file alone until the new one is complete.
 */
#include "host/host_window.h"

#include <png.h>

#include <filesystem>
#include <fstream>

#include "host/failure.h"

namespace host {
namespace {

using namespace platform;

Window OpenWindow(const WindowStyle& style, const std::string& title, const Window::Procedure& procedure) {
  if (style.on_screen) return Window(TopLevel{style.size, title}, procedure);
  return Window(OffScreen{style.size}, procedure);
}

// `write` gets a name to write to. Only a whole file takes its own.
bool SaveWhole(const std::string& path, const std::function<bool(const std::string&)>& write) {
  // "a.png" is first written as "a.png.part" in the same folder, so that the rename needs no
  // copying between disks.
  const std::string unfinished = path + ".part";
  std::error_code error;
  if (write(unfinished)) {
    std::filesystem::rename(unfinished, path, error);
    if (!error) return true;
  }
  // Reached when either the writing or the rename has failed; `path` itself is untouched in both
  // cases.
  std::filesystem::remove(unfinished, error);
  return false;
}

}  // namespace

// `window_` is declared last and so is built last: messages that come while it opens find the maps
// and the counter ready. The lambda keeps `this`, so the object has to stay where it was built.
HostWindow::HostWindow(const WindowStyle& style, const std::string& title, Window::Procedure procedure)
    : trace_(style.trace),
      procedure_(std::move(procedure)),
      window_(OpenWindow(style, title, [this](const Message& message) { return Receive(message); })) {
  if (!handle()) throw Failure(window_.error_text());
}

LParam HostWindow::Receive(const Message& message) {
  ++message_count_;
  if (message.Is(WM_COPYDATA)) {
    // The bytes are the sender's again when this returns.
    const CopyData& data = CopyData::Of(message);
    // Only the low word is the key: kind 0x00020005 is filed under 5 and replaces what came before
    // as 5.
    records_[LowWord(data.kind)].assign(data.bytes.begin(), data.bytes.end());
    arrivals_.insert(LowWord(data.kind));
    if (trace_) std::cout << "data " << data.kind << ' ' << data.bytes.size() << std::endl;
  } else {
    const Parameters& last = notices_[message.number] = {static_cast<std::int32_t>(message.wparam),
                                                         static_cast<std::int32_t>(message.lparam)};
    if (trace_) std::cout << message.number << ' ' << last.wparam << ' ' << last.lparam << std::endl;
  }
  // A record thus arrives twice, under its kind and under WM_COPYDATA.
  arrivals_.insert(message.number);
  return procedure_ ? procedure_(message) : 0;
}

HostWindow::Parameters HostWindow::LastNotice(MessageNumber number) const {
  const auto found = notices_.find(number.value);
  return found == notices_.end() ? Parameters() : found->second;
}

// The pointer goes into the map: the next record of that kind changes the bytes behind it.
const std::vector<std::uint8_t>* HostWindow::LastRecord(MessageNumber kind) const {
  const auto found = records_.find(kind.value);
  return found == records_.end() ? nullptr : &found->second;
}

void HostWindow::SavePicture(const std::string& path) const {
  const Bitmap pixels = ReadWindow(handle()).value();
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = pixels.size().width;
  image.height = pixels.size().height;
  image.format = PNG_FORMAT_BGR;
  image.flags = PNG_IMAGE_FLAG_FAST;
  // A negative stride tells libpng that the bottom row comes first in memory.
  const auto bottom_up = -static_cast<png_int_32>(Canvas::Stride(image.width));
  const auto write = [&](const std::string& unfinished) {
    return png_image_write_to_file(&image, unfinished.c_str(), false, pixels.bytes().data(), bottom_up,
                                   nullptr) != 0;
  };
  if (!SaveWhole(path, write)) throw Failure(path + " can't be written: " + image.message);
}

void HostWindow::SaveRecord(MessageNumber kind, const std::string& path) const {
  const std::vector<std::uint8_t>* record = LastRecord(kind);
  if (!record) throw Failure("no such record has come");
  const auto write = [&](const std::string& unfinished) {
    // Without the flush, bytes could still wait in the stream's buffer when its state is tested,
    // and a full disk would go unnoticed.
    return !!(std::ofstream(unfinished, std::ios::binary) << AsChars(*record) << std::flush);
  };
  if (!SaveWhole(path, write)) throw Failure(path + " can't be written");
}

bool PumpUntil(const std::function<bool()>& is_done, std::chrono::milliseconds limit) {
  const auto now = std::chrono::steady_clock::now;
  for (const auto end = now() + limit; !is_done();) {
    if (now() >= end) return false;
    // Rounded up, since 0.4 ms left would otherwise become 0.
    PumpMessages(std::chrono::ceil<std::chrono::milliseconds>(end - now()));
  }
  return true;
}

}  // namespace host
