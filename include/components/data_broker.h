#pragma once

#include <cstdint>

#include "include/components/identifiers.h"

namespace NUV_dicom_com {

// Hands the engine DICOM objects that aren't local files. Any thread may call.
//
// The engine asks the broker only for names without a dot behind their last separator. A name with one is a
// local file, so a UID never gets here: give objects other names.
//
// `first` and `second` are the two values that the host gave when it set the broker. A negative result is a
// failure, and its low 16 bits become the result of the engine's read.
class IDataBroker : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = components::IID_IDataBroker;
  using Result = platform::Result;

  // The reserved methods keep the others in their places, and fail.
  virtual Result Reserved3() { return platform::E_NOTIMPL; }
  virtual Result Reserved4() { return platform::E_NOTIMPL; }
  virtual Result Reserved5() { return platform::E_NOTIMPL; }

  virtual Result GetSize(std::uint32_t first, std::uint32_t second, const char* name,
                         std::uint64_t* size) = 0;
  // A range that reaches past the end gives what exists, and S_FALSE.
  virtual Result Read(std::uint32_t first, std::uint32_t second, const char* name, std::uint32_t offset_low,
                      std::uint32_t offset_high, std::uint32_t length_low, std::uint32_t length_high,
                      void* buffer) = 0;

 protected:
  ~IDataBroker() = default;
};

}  // namespace NUV_dicom_com
