/*
 * Keeps the one current proxy of the process and does the work that all proxies share. Public
 * reads pass through a guard that turns an empty name or an exception into a result, and then
 * reach the virtual fetch functions, which read local files unless a proxy overrides them. The
 * current proxy is swapped and handed out under a mutex, but reading goes on outside it, on the
 * caller's own shared pointer.
 */
#include "file/file_proxy.h"

#include <filesystem>
#include <mutex>

#include "file/broker_proxy.h"
#include "platform/system/file.h"
#include "platform/system/process_wide.h"
#include "platform/system/swallowed.h"

namespace NUV_dicom {
namespace {

class LocalProxy final : public iDICOM_FILE_OBJECT_PROXY {
 public:
  bool IsConnected() const override { return true; }
};

struct Current {
  std::mutex mutex;
  ProxyPointer proxy;
};

// Null, with the current proxy left in place, when memory is short.
template <typename Proxy>
ProxyPointer Install(auto... arguments) try {
  // Made before the lock is taken, so a slow constructor holds up nobody, and one that throws
  // leaves the current proxy alone.
  const ProxyPointer proxy = std::make_shared<Proxy>(arguments...);
  Current& current = platform::ProcessWide<Current>();
  const std::lock_guard lock(current.mutex);
  return current.proxy = proxy;
} catch (const std::bad_alloc&) {
  return nullptr;
}

template <typename Fetch>
ProxyResult Guarded(std::string_view name, Fetch fetch) noexcept {
  try {
    // The name is copied inside the try, so running out of memory here becomes a result as well.
    return name.empty() ? kProxyEmptyName : fetch(std::string(name));
  } catch (...) {
    platform::ReportSwallowed();
    return kProxyException;
  }
}

}  // namespace

// An empty name is answered before the lambda runs, so `file` then keeps what it had.
ProxyResult iDICOM_FILE_OBJECT_PROXY::Read(std::string_view name, TanDicomFileObject& file, bool whole) {
  return Guarded(name, [&](const std::string& text) {
    file.Clear();  // or a failure that never reaches a reader would leave another object's data in it
    return whole ? FetchWhole(text, file) : FetchUpToPixelData(text, file);
  });
}

ProxyResult iDICOM_FILE_OBJECT_PROXY::ReadRange(std::string_view name, std::uint64_t offset,
                                                platform::MutableBytes buffer) {
  return Guarded(name, [&](const std::string& text) {
    // Refused here, so that no FetchRange ever gets a length beyond 32 bits.
    return buffer.size() > kMaxObjectSize ? kProxyCannotRead : FetchRange(text, offset, buffer);
  });
}

std::string iDICOM_FILE_OBJECT_PROXY::LastingName(const std::string& name) const {
  std::error_code error;
  const std::filesystem::path path = std::filesystem::absolute(platform::NativePath(name), error);
  // A broker's name isn't a path and stays as it is. A local `a.dcm` becomes `/data/a.dcm` when
  // the process is in `/data`.
  return error || !IsLocal(name) ? name : path.native();
}

ProxyResult iDICOM_FILE_OBJECT_PROXY::FetchWhole(const std::string& name, TanDicomFileObject& file) {
  return ResultOf(file.ReadFromFile(name));
}

ProxyResult iDICOM_FILE_OBJECT_PROXY::FetchUpToPixelData(const std::string& name, TanDicomFileObject& file) {
  return ResultOf(file.ReadFromFileUpToPixelData(name));
}

ProxyResult iDICOM_FILE_OBJECT_PROXY::FetchRange(const std::string& name, std::uint64_t offset,
                                                 platform::MutableBytes buffer) {
  const platform::File file = platform::File::Open(name);
  // A range that runs past the end of the file gives a short count, which is a failure.
  return file.IsOpen() && file.ReadAt(offset, buffer) == std::ssize(buffer) ? kProxyOk : kProxyCannotRead;
}

ProxyPointer GetCurrentDICOMFileObjectProxy() {
  Current& current = platform::ProcessWide<Current>();
  const std::lock_guard lock(current.mutex);
  return current.proxy;
}

ProxyPointer GetDICOMFileObjectProxy() {
  Current& current = platform::ProcessWide<Current>();
  const std::lock_guard lock(current.mutex);
  // Checked and made under the same lock, so threads that come first together get the same proxy.
  if (!current.proxy) current.proxy = std::make_shared<LocalProxy>();
  return current.proxy;
}

ProxyPointer CreateLocalDICOMFileObjectProxy() { return Install<LocalProxy>(); }

ProxyPointer SetDataBrokerProxy(std::uint32_t first, std::uint32_t second) {
  return Install<BrokerProxy>(first, second);
}

}  // namespace NUV_dicom
