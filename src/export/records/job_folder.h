// A long job tells the host nothing but files: numbered records in a folder, and last one status file.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/bytes.h"
#include "platform/system/swallowed.h"

namespace NUV_image {

// Behind the name of a file that is still being written.
inline constexpr char kUnfinishedSuffix[] = ".nuvsave";

// Runs of borrowed bytes that belong one behind the other.
using ByteRuns = std::vector<platform::Bytes>;

// The file appears under its name only when it is whole, and replaces what had that name. A failure leaves
// nothing behind.
bool StoreFile(const std::string& path, const ByteRuns& content);

// What the status files of one kind of job say.
struct JobTexts {
  const char* cancelled;
  const char* succeeded;
  const char* failed;
};

class JobFolder {
 public:
  // The folder is the host's to make. `cancelled` is the engine's flag.
  JobFolder(std::string path, std::atomic<bool>& cancelled) : path_(std::move(path)), cancelled_(cancelled) {}

  // To be asked before each record.
  bool IsCancelled() const { return cancelled_; }
  std::string RecordPath(std::uint32_t number) const;

  // Runs `work`, which answers whether it has succeeded, or throws. Then it writes the status, in which a
  // cancellation counts first, and lowers the flag for the next job. False when that can't be written.
  template <typename Work>
  bool Run(const JobTexts& texts, Work work) const {
    bool succeeded = false;
    try {
      succeeded = !IsCancelled() && work();
    } catch (const std::exception&) {
      // The host waits for a status, whatever has happened.
      platform::ReportSwallowed();
    }
    return Finish(texts, succeeded);
  }

 private:
  bool Finish(const JobTexts& texts, bool succeeded) const;
  bool WriteStatusFile(const char* name, const char* text) const;

  const std::string path_;
  std::atomic<bool>& cancelled_;
};

}  // namespace NUV_image
