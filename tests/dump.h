// Data sets as text, for people and for tests.
#pragma once

#include <string>

#include "element/element_set.h"
#include "element/value_buffer.h"

// Keeps an element on its line, and a file's escape sequences away from the terminal.
inline std::string Printable(std::string_view text) {
  std::string shown;
  for (const unsigned char c : text) {
    shown += c < 0x20 || c == 0x7F ? '<' + platform::Hex(c, 2) + '>' : std::string(1, static_cast<char>(c));
  }
  return shown;
}

inline std::string DumpValue(const NUV_dicom::iDDE& element) {
  using NUV_dicom::ValueKind;
  if (!element.AsBuffer()) return "";
  const ValueKind kind = element.AsBuffer()->kind();
  if (kind == ValueKind::kText || kind == ValueKind::kTexts) return Printable(element.AsText());
  if (!HoldsNumbers(kind) && element.VR() != "AT")
    return '[' + std::to_string(element.Value().Length()) + " bytes]";
  std::string text;
  for (std::int64_t i = 0; i < element.Count(); ++i) {
    if (i > 0) text += '\\';
    text += HoldsNumbers(kind) ? *element.TextAt(i) : platform::Hex(*element.GetUShortAt(i), 4);
  }
  return text;
}

// "(gggg,eeee) VR value" or "item K" on each line, two spaces deeper for each level. No delimiters.
inline std::string Dump(const NUV_dicom::TanDDESet& set, const std::string& indent = "") {
  std::string text;
  int items = 0;
  for (const NUV_dicom::iDDE& element : set) {
    if (NUV_dicom::IsDelimiter(element.Tag())) continue;
    const bool is_item = element.Tag() == NUV_dicom::tags::kItem;
    const std::string value = DumpValue(element);
    text += indent +
            (is_item ? "item " + std::to_string(++items) : '(' + element.TagText() + ") " + element.VRText());
    text += (value.empty() ? "" : ' ' + value) + '\n';
    if (const NUV_dicom::TanDDESet* list = element.AsList()) text += Dump(*list, indent + "  ");
  }
  return text;
}
