// The client of the data-element registry, the component that knows each tag's VR and name.
#pragma once

#include <string>
#include <string_view>

#include "element/tag.h"
#include "element/vr.h"

namespace nuv_com_wrapper {
class IDicomDataElementRegistry;
}

namespace nuv_dicom_impl {

// "DICOM_STANDARD_DDE" beside the host program, or else beside the engine's libraries.
std::u16string StandardDDEFilePath();

// Starts the registry, once for the process, from any thread. After a failure `DDERegistryErrorText` tells
// why, and the next call tries again.
bool InitializeDDERegistry(std::string_view library, const std::u16string& standard_file);
bool IsDDERegistryInitialized();
std::string DDERegistryErrorText();

// Starts it from the usual library and file unless it runs. Throws `std::runtime_error` with the error text.
void RequireDDERegistry();

// Asks the running registry; any thread may. Every tag gets an answer: "UN" for what nobody knows.
class TanDDERegistry {
 public:
  // Throws `std::runtime_error` when the registry isn't running.
  TanDDERegistry();

  NUV_dicom::TanVR VR(NUV_dicom::TanTag tag) const;
  std::string_view Name(NUV_dicom::TanTag tag) const;
  bool IsStandard(NUV_dicom::TanTag tag) const;  // the dictionary has it
  bool IsRetired(NUV_dicom::TanTag tag) const;
  // Two more numbers that a dictionary may have for a standard element; 0xFFFF for none.
  std::uint16_t AttributeA(NUV_dicom::TanTag tag) const;
  std::uint16_t AttributeB(NUV_dicom::TanTag tag) const;

 private:
  nuv_com_wrapper::IDicomDataElementRegistry* component_;
};

}  // namespace nuv_dicom_impl
