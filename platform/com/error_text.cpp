/*
 * Turns error numbers and results into text. `ResultText` looks in a fixed table, then asks the
 * system, and last falls back to the number in hex, while `CreationErrorText` has its own fixed
 * strings.
 */
#include "platform/com/error_text.h"

#include <cstring>

#include "platform/text.h"

namespace platform {

std::string SystemErrorText(int error) {
  // The system also has a text for 0, "Success", and gives null for unknown numbers; both must
  // come out empty.
  const char* text = strerrordesc_np(error);
  return error != 0 && text ? text : "";
}

std::string ResultText(Result result) {
  static constexpr std::pair<Result, const char*> kTexts[] = {
      {E_NOTIMPL, "Not implemented"},
      {E_NOINTERFACE, "Interface not offered"},
      {E_POINTER, "Null pointer"},
      {E_FAIL, "Operation failed"},
      {E_UNEXPECTED, "Unexpected failure"},
      {E_OUTOFMEMORY, "Out of memory"},
      {E_INVALIDARG, "Invalid argument"},
      {CLASS_E_NOAGGREGATION, "Class can't be aggregated"},
      {CLASS_E_CLASSNOTAVAILABLE, "Class not offered"},
      {CO_E_DLLNOTFOUND, "Library not found"},
  };
  // The table goes first because E_OUTOFMEMORY, 0x8007000E, would also pass the test below, as
  // error number 14.
  for (const auto& [known, text] : kTexts) {
    if (known == result) return text;
  }
  // Only a result with 0x8007 in its upper half survives being rebuilt from its low 16 bits:
  // 0x8007000D gives error 13, but -1 would become 0x8007FFFF and so differs.
  const std::string text = result == ResultFromError(result) ? SystemErrorText(result & 0xFFFF) : "";
  return text.empty() ? "Error 0x" + Hex(static_cast<std::uint32_t>(result), 8) : text;
}

std::string CreationErrorText(Result result) {
  switch (result) {
    case S_OK:
      return "";
    case E_FAIL:
      return "COM-initialization-fail";
    case CLASS_E_NOAGGREGATION:
      return "COM-no-aggregation";
    case E_NOINTERFACE:
      return "COM-no-interface";
    case E_UNEXPECTED:
    case E_OUTOFMEMORY:
      return "COM-system-is-out-of-memory";
    case E_INVALIDARG:
      return "COM-argument-is-invalid";
    default:
      return "COM-unexpected-error";
  }
}

}  // namespace platform
