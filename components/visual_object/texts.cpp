/*
 * Puts a measured value into a user's format, and writes a measurement as an XML element. Both the
 * test for a place and the replacement use one search, so they agree on what a place is. The
 * export maps each point before writing it and escapes the text, but takes the kind's name from a
 * fixed table.
 */
#include "components/visual_object/texts.h"

#include <algorithm>

#include "platform/decimals.h"

namespace visual_object {
namespace {

using NUV_image::MeasurementKind;
using platform::WithDecimals;

// `N` stands for one digit, the number of decimals.
constexpr std::u16string_view kPlace = u"%.Nf";
constexpr std::size_t kDigitsAt = kPlace.find(u'N');

// Compares unit by unit, so "%.1f" fits while "%f" and "%.12f" don't. Answers `npos` when nothing
// fits.
std::size_t FindPlace(std::u16string_view format) {
  const auto fits = [](char16_t c, char16_t wanted) {
    return wanted == u'N' ? c >= u'0' && c <= u'9' : c == wanted;
  };
  const auto found = std::search(format.begin(), format.end(), kPlace.begin(), kPlace.end(), fits);
  return found == format.end() ? format.npos : found - format.begin();
}

std::u16string_view NameOf(MeasurementKind kind) {
  static constexpr std::pair<MeasurementKind, std::u16string_view> kNames[] = {
      {MeasurementKind::kText, u"Text"},           {MeasurementKind::kPoint, u"Point"},
      {MeasurementKind::kLine, u"Line"},           {MeasurementKind::kEllipse, u"Ellipse"},
      {MeasurementKind::kRectangle, u"Rectangle"}, {MeasurementKind::kCallout, u"Callout"},
      {MeasurementKind::kPolygon, u"Polygon"},     {MeasurementKind::kAngle, u"Angle"},
      {MeasurementKind::kCobbAngle, u"CobbAngle"}, {MeasurementKind::kArrow, u"Arrow"}};
  for (const auto& [named, name] : kNames) {
    if (named == kind) return name;
  }
  // A kind that isn't in the table is written with an empty name.
  return {};
}

// Half a pair of surrogates, or a control character, would make a parser refuse the whole document.
bool IsAllowedInXml(char32_t c) {
  return c >= U' ' && (c < 0xD800 || c > 0xDFFF) && c != 0xFFFE && c != 0xFFFF;
}

std::u16string Escaped(std::u16string_view text) {
  std::u16string escaped;
  while (!text.empty()) {
    const std::u16string_view before = text;
    const char32_t c = platform::TakeCharacter(text);
    // Written as numbers, `&` as "&#38;". Tab and line breaks must be caught here, because the
    // check below would turn them into replacement characters.
    if (std::u32string_view(U"&<>\t\r\n").find(c) != std::u32string_view::npos) {
      escaped += u"&#" + WithDecimals(c, 0) + u';';
    } else {
      // `TakeCharacter` has shortened `text`, so the difference in size is what it took. A valid
      // pair of surrogates is copied as its two units.
      escaped += IsAllowedInXml(c) ? before.substr(0, before.size() - text.size()) : u"\uFFFD";
    }
  }
  return escaped;
}

}  // namespace

bool HasPlaceForValue(std::u16string_view format) { return FindPlace(format) != format.npos; }

std::u16string WithValue(std::u16string_view format, double value) {
  std::u16string text(format);
  const std::size_t place = FindPlace(format);
  // With "Length %.1f mm" and 12.34 the place is 7 and the digit at 9 is 1, so four units give way
  // to "12.3".
  return place == text.npos
             ? text
             : text.replace(place, kPlace.size(), WithDecimals(value, text[place + kDigitsAt] - u'0'));
}

std::u16string XmlElement(MeasurementKind kind, std::span<const platform::RealPoint> points,
                          std::u16string_view text, const NUV_image::ExportMapping& mapping) {
  std::u16string xml = u"<Measurement Kind=\"";
  xml.append(NameOf(kind)).append(u"\">");
  for (const platform::RealPoint& point : points) {
    const auto [x, y] = mapping(point);
    xml += u"<Point X=\"" + WithDecimals(x, 2) + u"\" Y=\"" + WithDecimals(y, 2) + u"\"/>";
  }
  return xml + u"<Text>" + Escaped(text) + u"</Text></Measurement>\n";
}

}  // namespace visual_object
