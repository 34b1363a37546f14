// Items as text, for people and for scripts: `name=value name="a text" name=1,2,3`.
#pragma once

#include <string>
#include <string_view>

#include "module/referenced_images.h"
#include "platform/text.h"
#include "tests/dump.h"

template <typename T>
std::string Shown(const T& value) {
  if constexpr (std::is_enum_v<T> || std::is_arithmetic_v<T>) {
    return platform::NumberToText(static_cast<double>(value));
  } else if constexpr (std::is_convertible_v<T, std::u16string_view>) {
    return Shown(platform::Narrow(value));
  } else if constexpr (std::is_convertible_v<T, std::string_view>) {
    return '"' + Printable(value) + '"';
  } else {
    std::string list;
    for (const auto& member : value) list += (list.empty() ? "" : ",") + Shown(member);
    return list;
  }
}

// Values are numbers, enumerators, narrow and wide texts, and ranges of them.
std::string Field(const std::string& name, const auto&... values) {
  std::string list;
  ((list += (list.empty() ? "" : ",") + Shown(values)), ...);
  return ' ' + name + '=' + list;
}

inline std::string Describe(const ndl::ReferencedImageList& images) {
  std::string text;
  for (const auto& image : images) text += Field("image", image.GetSOPInstanceUID(), image.GetFrameNumber());
  return text;
}
