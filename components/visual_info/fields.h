// What stands between the braces of a line, as people read it. An empty text is a field without a value.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "include/components/visual_info.h"

namespace visual_info {

// How the image is shown at the moment.
struct View {
  std::optional<double> zoom;
  std::optional<double> center;
  std::optional<double> width;
  std::u16string state;
  std::u16string voi;
};

// The field of that name: "zoom" (per cent), "center", "width", "state" or "voi". Nothing for any other.
std::optional<std::u16string> ViewField(std::string_view name, const View& view);

// The fields that a file gives: a tag like "0010,0010", or "position", the place of the slice in mm.
class FileFields {
 public:
  explicit FileFields(const NUV_image_com::IDicomAttributes& attributes) : attributes_(attributes) {}

  std::u16string Text(std::string_view name) const;

 private:
  std::u16string TextOf(std::uint32_t tag) const;
  std::optional<double> SlicePosition() const;

  const NUV_image_com::IDicomAttributes& attributes_;
};

// Without blanks at its ends or next to each other; control characters count as blanks.
std::u16string Tidied(std::u16string_view text);

}  // namespace visual_info
