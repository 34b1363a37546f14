#include "host/steps/job.h"

#include <filesystem>
#include <fstream>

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
  if (!std::ofstream(folder + "/error")) throw Failure(folder + " can't be written");
  for (const char* name : kStatusNames) platform::DeleteFile(folder + name);

  // The engine takes a record at once, ahead of the commands that the listener still has.
  viewer.Flush();
  const std::string record = std::string(platform::AsChars(request)) + folder + '\0';
  if (!viewer.Hand(kind, platform::AsBytes(record))) throw Failure("the engine refuses the job");

  std::optional<std::string> status;
  for (std::size_t told = 0; !status && viewer.engine().IsOpen();) {
    platform::PumpMessages(kProgressInterval);
    status = ReadStatus(folder);
    const std::size_t count = platform::SearchFolder(folder, "????????").files.size();
    if (std::exchange(told, count) != count) std::cout << "records " << count << std::endl;
  }
  if (platform::FileSize(folder + "/error") >= 0) throw Failure(status.value_or(""));
  if (status) std::cout << *status << std::endl;
}

}  // namespace host
