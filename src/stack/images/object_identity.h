#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <tuple>

#include "file/dicom_file.h"
#include "platform/system/file_properties.h"

namespace ndl {

// Which object a name stood for when its description was read. Frames are read later and by that name: from a
// file that was replaced meanwhile they would be another image's, or begin in the wrong place.
// Any thread may call.
class ObjectIdentity {
 public:
  // `version` is from before `description` was read. An object of the data broker has none, and is trusted.
  ObjectIdentity(std::string name, std::optional<platform::FileVersion> version,
                 const NUV_dicom::TanDicomFileObject& description);

  const std::string& sopClassUID() const { return std::get<0>(marks_); }
  const std::string& sopInstanceUID() const { return std::get<1>(marks_); }
  // Whether the name still stands for the same instance, with its pixel data in the same place.
  bool Holds();

 private:
  using Marks =
      std::tuple<std::string, std::string, NUV_dicom::TransferSyntaxKind, std::uint64_t, std::uint32_t>;
  static Marks MarksOf(const NUV_dicom::TanDicomFileObject& description);

  const std::string name_;
  const Marks marks_;
  std::mutex mutex_;                              // guards the version
  std::optional<platform::FileVersion> version_;  // the last that had those marks
};

}  // namespace ndl
