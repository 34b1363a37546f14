/*
 * Reads local names as files and asks a data broker for the bytes of other names. To get a
 * description without its pixel data it tries ever larger requests: a probe of fixed size, then
 * the bytes before the first frame, then the whole object. Bytes from the broker are parsed from
 * memory, which leaves the object nameless, so the name is set afterwards.
 */
#include "file/broker_proxy.h"

#include "file/frame_index.h"

namespace NUV_dicom {
namespace {

// Nearly every image's description fits into so many bytes.
constexpr std::uint64_t kProbeSize = 102'400;

// Less than was asked for is a failure too.
ProxyResult FromBroker(platform::Result result) {
  // The low 16 bits carry the code: 0x80070002 gives 2. A positive result, such as that of a short
  // read, becomes kProxyCannotRead, and so does a failure whose low bits would look like success.
  if (result == platform::S_OK) return kProxyOk;
  const auto code = static_cast<ProxyResult>(result & 0xFFFF);
  return result < 0 && code != kProxyOk ? code : kProxyCannotRead;
}

// A beginning that happens to end between two elements parses well too; only the pixel data's header shows
// that the description is whole.
bool ParseBeginning(const std::string& name, platform::Bytes beginning, TanDicomFileObject& file) {
  // Parsing without an error empties the name even if no pixel data was found, so the former one
  // is kept for that case.
  const std::string former_name = file.GetFileName();
  const bool whole = file.ReadFromMemoryUpToPixelData(beginning).empty() && file.GetPixelDataLocation();
  file.SetFileName(whole ? name : former_name);
  return whole;
}

}  // namespace

BrokerProxy::BrokerProxy(std::uint32_t first, std::uint32_t second, std::string_view library)
    : broker_(library, components::CLSID_DataBroker), first_(first), second_(second) {}

bool BrokerProxy::IsLocal(std::string_view name) const {
  // The last separator decides: "images/a.dcm" is local, "a.b/c" and a name without a dot are not.
  const std::size_t last = name.find_last_of("./\\:");
  return last != name.npos && name[last] == '.';
}

ProxyResult BrokerProxy::FetchWhole(const std::string& name, TanDicomFileObject& file) {
  if (IsLocal(name)) return ResultOf(file.ReadWholeFile(name));
  return IsConnected() ? ParseWholeObject(name, file, /*whole=*/true) : kProxyNoBroker;
}

ProxyResult BrokerProxy::FetchUpToPixelData(const std::string& name, TanDicomFileObject& file) {
  if (IsLocal(name)) return iDICOM_FILE_OBJECT_PROXY::FetchUpToPixelData(name, file);
  if (!IsConnected()) return kProxyNoBroker;

  const VirtualBlock probe(kProbeSize);
  // Only a negative result ends here. An object smaller than the probe gives a short read, and the
  // parse then shows whether that was enough.
  if (const platform::Result result = AskForBytes(name, 0, probe.bytes()); result < 0)
    return FromBroker(result);
  if (ParseBeginning(name, probe.bytes(), file)) return kProxyOk;

  // Looks at the elements that the failed probe left in `file`, so it must come before the next
  // parse, which clears them.
  if (const TanPrivatePixelDataInfo index(file); !index.IsEmpty()) {
    const VirtualBlock before_frames(index.Front().FirstOffset());
    const platform::Result result = AskForBytes(name, 0, before_frames.bytes());
    if (result < 0) return FromBroker(result);
    if (result == platform::S_OK && ParseBeginning(name, before_frames.bytes(), file)) return kProxyOk;
  }
  return ParseWholeObject(name, file, /*whole=*/false);
}

ProxyResult BrokerProxy::FetchRange(const std::string& name, std::uint64_t offset,
                                    platform::MutableBytes buffer) {
  if (IsLocal(name)) return iDICOM_FILE_OBJECT_PROXY::FetchRange(name, offset, buffer);
  return IsConnected() ? FromBroker(AskForBytes(name, offset, buffer)) : kProxyNoBroker;
}

platform::Result BrokerProxy::AskForBytes(const std::string& name, std::uint64_t offset,
                                          platform::MutableBytes buffer) {
  const std::uint64_t length = buffer.size();
  // The broker takes 64-bit numbers as low and high halves: 0x100000005 goes as 5 and 1.
  return broker_->Read(first_, second_, name.c_str(), offset & 0xFFFFFFFF, offset >> 32, length & 0xFFFFFFFF,
                       length >> 32, buffer.data());
}

ProxyResult BrokerProxy::ParseWholeObject(const std::string& name, TanDicomFileObject& file, bool whole) {
  std::uint64_t size = 0;
  if (const platform::Result result = broker_->GetSize(first_, second_, name.c_str(), &size); result < 0) {
    return FromBroker(result);
  }
  // Refuses the size before memory is taken for it.
  if (size > kMaxObjectSize) return kProxyCannotRead;
  const VirtualBlock object(size);
  if (const ProxyResult result = FetchRange(name, 0, object.bytes()); result != kProxyOk) return result;
  const ProxyResult result = ResultOf(whole ? file.ReadFromMemory(object.bytes())
                                            : file.ReadFromMemoryUpToPixelData(object.bytes()));
  if (result == kProxyOk) file.SetFileName(name);
  return result;
}

}  // namespace NUV_dicom
