/*
 * Has the engine run a job that writes records into a folder, and follows it by looking into that
 * folder. The outcome is read from status files there, so those of an earlier job have to go
 * before the request is handed over.
 */
#include "host/steps/job.h"

#include <filesystem>

#include "host/failure.h"
#include "platform/system/file_system.h"

namespace host {
namespace {

constexpr const char* kStatusNames[] = {"/success", "/cancel", "/error"};
constexpr std::chrono::milliseconds kProgressInterval{20};

std::optional<std::string> ReadStatus(const std::string& folder) {
  for (const char* name : kStatusNames) {
    if (auto text = platform::ReadWholeFile(folder + name)) return text;
  }
  return std::nullopt;
}

}  // namespace

void RunJob(Viewer& viewer, Record kind, platform::Bytes request, const std::string& folder) {
  std::error_code ignored;
  std::filesystem::create_directories(folder, ignored);
  // Opening a file shows whether the folder can be written, whatever create_directories() met. The
  // loop below must come after it, since an "error" file left by this test would make the job look
  // failed.
  if (!platform::ReplaceFile(folder + "/error").IsOpen()) throw Failure(folder + " can't be written");
  for (const char* name : kStatusNames) platform::DeleteFile(folder + name);

  const std::string record = std::string(platform::AsChars(request)) + folder + '\0';
  if (!viewer.Hand(kind, platform::AsBytes(record))) throw Failure("the engine refuses the job");

  // The engine answers when the job has ended. A folder that is gone by then has no status.
  bool idle = false;
  const platform::Window receiver(platform::OffScreen{}, [&](const auto&) { return idle = true; });
  viewer.Tell(Command::kExportView, 0, receiver.handle());
  // Also ends when the engine is closed, and then a missing status is no failure. A count is
  // printed only when it has changed.
  for (std::size_t told = 0; !idle && viewer.engine().IsOpen();) {
    platform::PumpMessages(kProgressInterval);
    const std::size_t count = platform::SearchFolder(folder, "????????").files.size();
    if (std::exchange(told, count) != count) std::cout << "records " << count << std::endl;
  }
  const std::optional<std::string> status = ReadStatus(folder);
  if (!status && idle) throw Failure(folder + " can't be written any more");
  if (platform::FileSize(folder + "/error") >= 0) throw Failure(status.value_or(""));
  if (status) std::cout << *status << std::endl;
}

}  // namespace host
