// Every object that the engine reads by name goes through the one file proxy of the process.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "file/dicom_file.h"

namespace NUV_dicom {

// One of these, or the low 16 bits of the result with which the data broker failed.
enum ProxyResult : std::int32_t {
  kProxyOk = 0,
  kProxyEmptyName = 1,
  kProxyCannotRead = 5,  // if a file object was being read, its message tells more
  kProxyException = 6,
  kProxyNoBroker = 7,
};

// Any thread may call, each with a file object or a buffer of its own. Nothing is thrown.
class iDICOM_FILE_OBJECT_PROXY {
 public:
  virtual ~iDICOM_FILE_OBJECT_PROXY() = default;

  ProxyResult Read(std::string_view name, TanDicomFileObject& file, bool whole);
  ProxyResult ReadWhole(std::string_view name, TanDicomFileObject& file) { return Read(name, file, true); }
  ProxyResult ReadUpToPixelData(std::string_view name, TanDicomFileObject& file) {
    return Read(name, file, false);
  }
  // Fills all of `buffer` or fails.
  ProxyResult ReadRange(std::string_view name, std::uint64_t offset, platform::MutableBytes buffer);

  // The name by which the object is found even when the process has changed its folder.
  std::string LastingName(const std::string& name) const;

  virtual bool IsConnected() const = 0;

 protected:
  // Whether the name is the path of a file.
  virtual bool IsLocal(std::string_view) const { return true; }

  // `name` isn't empty, and they may throw. As they are here, they read local files.
  virtual ProxyResult FetchWhole(const std::string& name, TanDicomFileObject& file);
  virtual ProxyResult FetchUpToPixelData(const std::string& name, TanDicomFileObject& file);
  virtual ProxyResult FetchRange(const std::string& name, std::uint64_t offset,
                                 platform::MutableBytes buffer);

  static ProxyResult ResultOf(const std::string& message) {
    return message.empty() ? kProxyOk : kProxyCannotRead;
  }
};

// A proxy that is replaced lives on for as long as somebody holds it.
using ProxyPointer = std::shared_ptr<iDICOM_FILE_OBJECT_PROXY>;

// The current proxy: the one for local files until a broker is set.
ProxyPointer GetDICOMFileObjectProxy();
// The same, but null for as long as none has been made.
ProxyPointer GetCurrentDICOMFileObjectProxy();

// Makes a proxy for local files the current one, and answers it. Null when memory is short.
ProxyPointer CreateLocalDICOMFileObjectProxy();

// From now on a name without a dot behind its last separator goes to the data broker, together with the two
// values. A name with one, a UID too, is still a local file. Answers as the one above.
ProxyPointer SetDataBrokerProxy(std::uint32_t first, std::uint32_t second);

}  // namespace NUV_dicom
