#include "components/visual_info/fields.h"

#include <charconv>
#include <cmath>
#include <sstream>
#include <vector>

#include "platform/text.h"

namespace visual_info {
namespace {

using platform::Widen;

constexpr std::uint32_t kImagePositionPatient = 0x0020'0032;
constexpr std::uint32_t kImageOrientationPatient = 0x0020'0037;
constexpr std::uint32_t kSliceLocation = 0x0020'1041;

// More than any corner has room for.
constexpr std::size_t kLongestValue = 256;
constexpr int kDecimals = 2;
constexpr double kMostZeros = 300;  // or the power that shifts them would be infinite

std::u16string AsGiven(std::optional<double> number) {
  return number ? Widen(platform::NumberToText(*number + 0.0)) : u"";  // the sum has no "-0"
}

std::u16string Rounded(std::optional<double> number, int decimals) {
  const double scale = std::pow(10, decimals);
  return AsGiven(number ? std::optional(std::round(*number * scale) / scale) : std::nullopt);
}

// None when one of the values is no number.
std::vector<double> Numbers(std::u16string_view text) {
  std::vector<double> numbers;
  std::istringstream values(platform::Narrow(text) + '\\');
  for (std::string value; std::getline(values, value, '\\');) {
    const auto number = platform::TextToNumber(value);
    if (!number) return {};
    numbers.push_back(*number);
  }
  return numbers;
}

std::optional<std::uint32_t> TagOf(std::string_view name) {
  std::string digits(name);
  if (digits.size() != std::size("0010,0010") - 1 || std::erase(digits, ',') != 1) return std::nullopt;
  std::uint32_t tag = 0;
  const char* end = digits.data() + digits.size();
  return std::from_chars(digits.data(), end, tag, 16).ptr == end ? std::optional(tag) : std::nullopt;
}

// The first of its spellings that has letters, with blanks between its parts.
std::u16string AsName(std::u16string text) {
  std::ranges::replace(text, u'^', u' ');
  text.erase(0, text.find_first_not_of(u" ="));
  return text.substr(0, text.find(u'='));
}

// `digits` in the places that `form` marks with "#", as far as they reach. Any other text stays as it is.
std::u16string InForm(const std::u16string& digits, std::u16string_view form) {
  if (digits.find_first_not_of(u"0123456789") != digits.npos) return digits;
  std::u16string text;
  for (std::size_t place = 0, next = 0; place < form.size() && next < digits.size(); ++place) {
    text += form[place] == u'#' ? digits[next++] : form[place];
  }
  return text;
}

// With more decimals than usual where the greatest of them would keep less than three digits.
std::u16string AsDecimals(const std::vector<double>& numbers) {
  double greatest = 0;
  for (const double number : numbers) greatest = std::max(greatest, std::abs(number));
  const double zeros = greatest > 0 ? -std::floor(std::log10(greatest)) : 0;
  const int decimals = kDecimals + static_cast<int>(std::clamp(zeros, 0.0, kMostZeros));
  std::u16string text;
  for (const double number : numbers) text += (text.empty() ? u"" : u" / ") + Rounded(number, decimals);
  return text;
}

}  // namespace

std::optional<std::u16string> ViewField(std::string_view name, const View& view) {
  if (name == "zoom") return view.zoom ? Rounded(*view.zoom * 100, 0) : u"";
  if (name == "center") return AsGiven(view.center);
  if (name == "width") return AsGiven(view.width);
  if (name == "state") return view.state;
  if (name == "voi") return view.voi;
  return std::nullopt;
}

std::u16string FileFields::Text(std::string_view name) const {
  if (name == "position") return Rounded(SlicePosition(), kDecimals);
  const auto tag = TagOf(name);
  return tag ? Tidied(TextOf(*tag)) : u"";
}

std::u16string FileFields::TextOf(std::uint32_t tag) const {
  const auto [vr, whole] = attributes_.Find(tag);
  const std::u16string text = Tidied(whole.substr(0, kLongestValue));
  if (vr == "PN") return AsName(text);
  if (vr == "DA") return InForm(text, u"####-##-##");
  if (vr == "TM") return InForm(text.substr(0, text.find(u'.')), u"##:##:##");
  if (vr == "DS") return AsDecimals(Numbers(text));
  return text;
}

// What the modality says; else how far the slice lies from the origin along its normal.
std::optional<double> FileFields::SlicePosition() const {
  const std::string location = platform::Narrow(attributes_.Find(kSliceLocation).text);
  if (const auto position = platform::TextToNumber(location)) return position;
  const std::vector<double> p = Numbers(attributes_.Find(kImagePositionPatient).text);
  const std::vector<double> d = Numbers(attributes_.Find(kImageOrientationPatient).text);
  if (p.size() != 3 || d.size() != 6) return std::nullopt;
  return p[0] * (d[1] * d[5] - d[2] * d[4]) + p[1] * (d[2] * d[3] - d[0] * d[5]) +
         p[2] * (d[0] * d[4] - d[1] * d[3]);
}

std::u16string Tidied(std::u16string_view text) {
  std::u16string tidy;
  for (const char16_t character : text) {
    if (character > u' ') {
      tidy += character;
    } else if (!tidy.empty() && tidy.back() != u' ') {
      tidy += u' ';
    }
  }
  if (tidy.ends_with(u' ')) tidy.pop_back();
  return tidy;
}

}  // namespace visual_info
