#pragma once

#include <cstdint>

#include "include/components/identifiers.h"

namespace nuv_com_wrapper {

// The dictionary of standard data elements. Once `LoadFile` has succeeded any thread may ask, and the texts
// that it hands out live as long as the object. Exactly S_OK is success.
class IDicomDataElementRegistry : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = components::IID_IDicomDataElementRegistry;
  using Result = platform::Result;

  // The reserved methods keep the others in their places, and fail.
  virtual Result Reserved3() { return platform::E_NOTIMPL; }
  virtual Result Reserved4() { return platform::E_NOTIMPL; }
  virtual Result Reserved5() { return platform::E_NOTIMPL; }
  virtual Result Reserved6() { return platform::E_NOTIMPL; }
  virtual Result LoadFile(const char16_t* path) = 0;
  virtual Result Reserved8() { return platform::E_NOTIMPL; }
  virtual Result FindGroup(std::uint16_t number, std::uint16_t* group) = 0;
  virtual Result FindElement(std::uint16_t group, std::uint16_t number, std::uint16_t* element) = 0;
  virtual Result Reserved11() { return platform::E_NOTIMPL; }
  virtual Result Reserved12() { return platform::E_NOTIMPL; }

  // `group` and `element` are the handles that were found. The two attributes are 0xFFFF, "none".
  virtual Result AttributeA(std::uint16_t group, std::uint16_t element, std::uint16_t* attribute) = 0;
  virtual Result AttributeB(std::uint16_t group, std::uint16_t element, std::uint16_t* attribute) = 0;
  virtual Result IsRetired(std::uint16_t group, std::uint16_t element, std::uint16_t* retired) = 0;
  virtual Result VR(std::uint16_t group, std::uint16_t element, const char** letters) = 0;
  virtual Result Name(std::uint16_t group, std::uint16_t element, const char** name) = 0;

 protected:
  ~IDicomDataElementRegistry() = default;
};

}  // namespace nuv_com_wrapper
