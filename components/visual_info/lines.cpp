/*
 * Splits patterns such as "Thk {0018,0050} mm" into words and fields and keeps the layouts they
 * form. A pattern is split once, when its settings file is read. Fill then stores the values of a
 * file in the fields of a layout, and Text joins words, file values and view values at every call.
 * Layouts hands out const layouts, so a caller copies one before it fills it.
 */
#include "components/visual_info/lines.h"

#include "platform/encoding.h"
#include "platform/system/settings_file.h"
#include "platform/text.h"

namespace visual_info {
namespace {

using NUV_image_com::DefaultLines;

constexpr std::size_t kMostUsualLines = 5;

struct Section {
  std::string_view name;
  std::array<std::string_view, kMostUsualLines> usual_lines;
};

// Where room is short, the lines nearest to the corner stay.
constexpr ByCorner<Section> kCornerSections = {{
    // Name; id; birth date and sex.
    {"TopLeft", {"*{0010,0010}", "*ID {0010,0020}", "*{0010,0030} {0010,0040}"}},
    // Date and time of the study; institution; descriptions of study and series.
    {"TopRight", {"*{0008,0020} {0008,0030}", "*{0008,0080}", "*{0008,1030}", "*{0008,103E}"}},
    {"BottomLeft", {"{state}", "{voi}", "Zoom {zoom}%", "W {width} C {center}"}},
    {"BottomRight", {"*Series {0020,0011}", "Image {0020,0013}", "Thk {0018,0050} mm", "Pos {position} mm"}},
}};
constexpr Section kCaptionSection = {"Caption", {"{0020,4000}"}};  // Image Comments

// Stops at the first number that is missing: Line1 and Line3 without Line2 give one line. An empty
// "Line1=" still adds a line, which is enough to keep the usual lines out.
std::vector<Line> Read(const platform::SettingsFile& file, const Section& section, DefaultLines defaults) {
  std::vector<Line> lines;
  while (const auto pattern = file.Text(section.name, "Line" + std::to_string(lines.size() + 1))) {
    lines.emplace_back(*pattern);
  }
  if (!lines.empty() || defaults == DefaultLines::kNone) return lines;
  for (const std::string_view pattern : section.usual_lines) {
    if (!pattern.empty()) lines.emplace_back(pattern);
  }
  return lines;
}

}  // namespace

Line::Line(std::string_view pattern) : for_mpr_(pattern.starts_with('*')) {
  pattern.remove_prefix(for_mpr_);
  // A "{" that is never closed ends the loop and stays in the last words. "a{b}c" gives a field b
  // with "a" before it, and "c" as last words.
  for (std::size_t open, close; close = pattern.find('}', open = pattern.find('{')), close != pattern.npos;) {
    fields_.push_back({platform::DecodeTyped(pattern.substr(0, open)),
                       std::string(pattern.substr(open + 1, close - open - 1)),
                       {}});
    pattern.remove_prefix(close + 1);
  }
  last_words_ = platform::DecodeTyped(pattern);
}

bool Line::ShowsView() const {
  // An empty View will do, since ViewField answers a name it knows even when there is no value.
  return std::ranges::any_of(fields_,
                             [](const Field& field) { return ViewField(field.name, {}).has_value(); });
}

void Line::Fill(const FileFields& file) {
  for (Field& field : fields_) field.value = file.Text(field.name);
}

std::u16string Line::Text(const View& view) const {
  std::u16string text;
  // A line without fields counts as having a value, so plain words are shown.
  bool has_value = fields_.empty();
  for (const Field& field : fields_) {
    const std::u16string value = ViewField(field.name, view).value_or(field.value);
    has_value |= !value.empty();
    text += field.words_before + value;
  }
  return has_value ? Tidied(text + last_words_) : u"";
}

void Layout::Fill(const FileFields& file) {
  for (std::vector<Line>& corner : corners) {
    for (Line& line : corner) line.Fill(file);
  }
  for (Line& line : caption) line.Fill(file);
}

std::shared_ptr<const Layout> Layouts::Of(std::string_view path, DefaultLines defaults) {
  const std::lock_guard lock(mutex_);
  // The entry outlives its layout. Once nobody holds the layout, lock() gives null and the file is
  // read again; the mutex is held meanwhile, so two callers don't both read it.
  std::weak_ptr<const Layout>& known = layouts_[{std::string(path), defaults}];
  if (auto layout = known.lock()) return layout;

  const platform::SettingsFile file(path);
  const auto read = [&](const Section& section) { return Read(file, section, defaults); };
  const auto layout = std::make_shared<Layout>();
  std::ranges::transform(kCornerSections, layout->corners.begin(), read);
  layout->caption = read(kCaptionSection);
  known = layout;
  return layout;
}

}  // namespace visual_info
