// Which lines the corners have. A settings file may give them, in sections [TopLeft], [TopRight],
// [BottomLeft], [BottomRight] and, with one line, [Caption]:
//
//   [TopLeft]
//   Line1=*{0010,0010}
//   Line2=Slice {position} mm, zoom {zoom}%
//
// A line that begins with "*" holds for reconstructed views too.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "components/visual_info/fields.h"

namespace visual_info {

template <typename T>
using ByCorner = std::array<T, std::size(NUV_image_com::kCorners)>;

// Words with fields between them.
class Line {
 public:
  explicit Line(std::string_view pattern);

  bool IsForMPR() const { return for_mpr_; }
  bool ShowsView() const;

  // Gives the fields of the file their values.
  void Fill(const FileFields& file);
  // Empty when it has fields and none of them has a value.
  std::u16string Text(const View& view) const;

 private:
  struct Field {
    std::u16string words_before;
    std::string name;
    std::u16string value;
  };

  std::vector<Field> fields_;
  std::u16string last_words_;
  bool for_mpr_;
};

struct Layout {
  const std::vector<Line>& Of(NUV_image_com::Corner corner) const {
    return corners.at(static_cast<std::size_t>(corner));
  }
  void Fill(const FileFields& file);

  ByCorner<std::vector<Line>> corners;
  std::vector<Line> caption;
};

// Reads a settings file once for all who hold its layout. Any thread may call.
class Layouts {
 public:
  std::shared_ptr<const Layout> Of(std::string_view path, NUV_image_com::DefaultLines defaults);

 private:
  std::mutex mutex_;
  std::map<std::pair<std::string, NUV_image_com::DefaultLines>, std::weak_ptr<const Layout>> layouts_;
};

}  // namespace visual_info
