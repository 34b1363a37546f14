/*
 * Declares a proxy that overrides how objects are fetched: names that IsLocal accepts are read as
 * files, others through a broker object that is created with the proxy. When that creation fails,
 * local names still work and the others give kProxyNoBroker.
 */
#pragma once

#include "file/file_proxy.h"
#include "include/components/data_broker.h"
#include "platform/com/com_client.h"

namespace NUV_dicom {

// The proxy that fetches objects through the data broker, and no more of them than it must.
class BrokerProxy final : public iDICOM_FILE_OBJECT_PROXY {
 public:
  BrokerProxy(std::uint32_t first, std::uint32_t second,
              std::string_view library = components::kDataBrokerLibrary);

  bool IsConnected() const override { return broker_.IsCreated(); }

 private:
  bool IsLocal(std::string_view name) const override;
  ProxyResult FetchWhole(const std::string& name, TanDicomFileObject& file) override;
  ProxyResult FetchUpToPixelData(const std::string& name, TanDicomFileObject& file) override;
  ProxyResult FetchRange(const std::string& name, std::uint64_t offset,
                         platform::MutableBytes buffer) override;

  platform::Result AskForBytes(const std::string& name, std::uint64_t offset, platform::MutableBytes buffer);
  // Fetches all bytes in either case; `whole` only decides whether the parse goes on into the
  // pixel data.
  ProxyResult ParseWholeObject(const std::string& name, TanDicomFileObject& file, bool whole);

  const nuv_com::com_client<NUV_dicom_com::IDataBroker> broker_;
  // Both numbers go unchanged into each request to the broker.
  const std::uint32_t first_;
  const std::uint32_t second_;
};

}  // namespace NUV_dicom
