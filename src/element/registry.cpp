/*
 * Starts one dictionary component for the process and answers questions about tags from it.
 * Starting happens under a mutex, and `running` is set as the last step, so a non-null pointer
 * means that the dictionary has loaded. `TanDDERegistry` copies that pointer without locking and
 * puts its lookups through `Ask`, which answers for private tags without the component.
 */
#include "element/registry.h"

#include <atomic>
#include <mutex>
#include <optional>
#include <stdexcept>

#include "include/components/element_registry.h"
#include "platform/com/com_client.h"
#include "platform/system/process_wide.h"
#include "platform/system/program.h"

namespace nuv_dicom_impl {
namespace {

using namespace NUV_dicom;
using nuv_com_wrapper::IDicomDataElementRegistry;
using platform::S_OK;

// Marks a missing number, so that 0 stays available as an answer.
constexpr std::uint16_t kNoAttribute = 0xFFFF;

struct Startup {
  std::mutex mutex;  // guards both
  std::optional<nuv_com::com_client<IDicomDataElementRegistry>> client;
  std::string error_text;
};

// Doesn't own the component: `Startup::client` does. Written under the mutex, read without it.
std::atomic<IDicomDataElementRegistry*> running = nullptr;

// The error text, empty on success.
std::string Start(std::string_view library, const std::u16string& standard_file) {
  auto& client = platform::ProcessWide<Startup>().client;
  // Drops the client that a failed earlier try left behind.
  client.emplace(library, components::CLSID_DicomDataElementRegistry);
  if (!client->IsCreated()) return client->error_text();
  const platform::Result result = (*client)->LoadFile(standard_file.c_str());
  if (result != S_OK) return platform::ResultText(result) + " (" + platform::Narrow(standard_file) + ").";
  running = client->get();
  return "";
}

// 0009,0010 to 0009,00FF reserve blocks of private elements; 0009,1001 is an element in such a
// block, and no creator.
bool IsPrivateCreator(TanTag tag) {
  return IsPrivate(tag) && ElementOf(tag) >= 0x10 && ElementOf(tag) <= 0xFF;
}

// One property of a standard element; `none` for any other.
template <typename T>
T Ask(IDicomDataElementRegistry& component, TanTag tag,
      platform::Result (IDicomDataElementRegistry::*property)(std::uint16_t, std::uint16_t, T*),
      T none = {}) {
  std::uint16_t group = 0;
  std::uint16_t element = 0;
  T answer = none;
  // The order matters: `FindGroup` fills in the number that `FindElement` needs, and both numbers
  // go to the property call.
  const bool answered = !IsPrivate(tag) && component.FindGroup(GroupOf(tag), &group) == S_OK &&
                        component.FindElement(group, ElementOf(tag), &element) == S_OK &&
                        (component.*property)(group, element, &answer) == S_OK;
  // A failed call may have written to `answer`, so it isn't used then.
  return answered ? answer : none;
}

}  // namespace

std::u16string StandardDDEFilePath() { return platform::Widen(platform::ShippedFile("DICOM_STANDARD_DDE")); }

bool InitializeDDERegistry(std::string_view library, const std::u16string& standard_file) {
  Startup& startup = platform::ProcessWide<Startup>();
  const std::lock_guard lock(startup.mutex);
  // Threads that waited for the lock leave here once one has succeeded. Starting again would
  // replace the client and leave `running` and the registries made from it dangling.
  if (running) return true;
  try {
    startup.error_text = Start(library, standard_file);
  } catch (const std::exception& exception) {
    startup.error_text = exception.what();
  } catch (...) {
    startup.error_text = "Unexpected exception.";
  }
  return running != nullptr;
}

bool IsDDERegistryInitialized() { return running != nullptr; }

std::string DDERegistryErrorText() {
  Startup& startup = platform::ProcessWide<Startup>();
  // Locked because another thread's try may be replacing the text.
  const std::lock_guard lock(startup.mutex);
  return startup.error_text;
}

void RequireDDERegistry() {
  if (!running && !InitializeDDERegistry(components::kElementRegistryLibrary, StandardDDEFilePath())) {
    throw std::runtime_error(DDERegistryErrorText());
  }
}

TanDDERegistry::TanDDERegistry() : component_(running) {
  if (!component_) throw std::runtime_error("DICOM Data Element Registry is uninitialized.");
}

TanVR TanDDERegistry::VR(TanTag tag) const {
  if (IsPrivateCreator(tag)) return "LO";
  const char* letters = Ask(*component_, tag, &IDicomDataElementRegistry::VR);
  // "UN" covers both a tag that wasn't found and an entry with an empty VR. Testing `letters[0]`
  // first keeps `letters[1]` inside the string.
  return letters && letters[0] ? TanVR(letters[0], letters[1]) : TanVR("UN");
}

std::string_view TanDDERegistry::Name(TanTag tag) const {
  if (IsPrivate(tag)) return IsPrivateCreator(tag) ? "Private Creator Data Element" : "Private Data Element";
  const char* name = Ask(*component_, tag, &IDicomDataElementRegistry::Name);
  return name ? name : "Unknown Data Element";
}

bool TanDDERegistry::IsStandard(TanTag tag) const {
  // Private tags are never standard, since `Ask` gives null for them.
  return Ask(*component_, tag, &IDicomDataElementRegistry::Name) != nullptr;
}

bool TanDDERegistry::IsRetired(TanTag tag) const {
  return Ask(*component_, tag, &IDicomDataElementRegistry::IsRetired) != 0;
}

std::uint16_t TanDDERegistry::AttributeA(TanTag tag) const {
  return Ask(*component_, tag, &IDicomDataElementRegistry::AttributeA, kNoAttribute);
}

std::uint16_t TanDDERegistry::AttributeB(TanTag tag) const {
  return Ask(*component_, tag, &IDicomDataElementRegistry::AttributeB, kNoAttribute);
}

}  // namespace nuv_dicom_impl
