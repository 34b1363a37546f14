/*
 * Reads and edits text values directly on their stored bytes: components are found by scanning for
 * the delimiter at each call, and no index is kept. A change builds a whole new text first and
 * then stores it.
 */
#include "element/value_classes.h"

namespace NUV_dicom {

using platform::AsChars;
using platform::Trim;

std::string ByteArray::Text() const {
  constexpr std::size_t kMostShown = 70;
  return std::string(Trim(AsChars(Data()).substr(0, kMostShown)));
}

std::string SingleText::Text() const { return std::string(Trim(AsChars(Data()))); }

// One more than the delimiters, so "A\B\" has three components, the last one empty.
std::int64_t TanCharArray::Count() const {
  return Length() == 0 ? 0 : std::ranges::count(AsChars(Data()), delimiter_) + 1;
}

std::string_view TanCharArray::ComponentAt(std::size_t index) const {
  std::string_view rest = AsChars(Data());
  for (; index > 0; --index) {
    const std::size_t end = rest.find(delimiter_);
    if (end == rest.npos) return "";
    rest.remove_prefix(end + 1);
  }
  return rest.substr(0, rest.find(delimiter_));
}

std::string TanCharArray::Text() const { return std::string(Trim(AsChars(Data()))); }

void TanCharArray::SetText(std::string_view text) {
  if (!ReplaceByText(std::string(text))) throw std::runtime_error("bad-memory-reallocation");
}

void TanCharArray::AppendComponent(std::string_view component) {
  // Trimmed, so that padding doesn't end up inside: "A\B " and "C" give "A\B\C".
  std::string text = Text();
  if (!text.empty()) text += delimiter_;
  SetText(text.append(component));
}

}  // namespace NUV_dicom
