/*
 * Draws the records that a host may hand to a viewer, from a Dice, so that a seed gives the same
 * bytes again. RandomRecord treats the kinds in three ways: pictures of cells get noise, jobs get
 * a request with a folder after it, and what remains gets plausible content that goes through
 * Spoilt. Jobs stay out of Spoilt because their bytes say where files are written. Spoilt also
 * serves to damage records that a viewer has sent.
 */
#include <limits>

#include "include/engine/export_records.h"
#include "include/engine/reslice_records.h"
#include "tests/random_host/random_input.h"

namespace random_host {
namespace {

using namespace NUV_image;
using Real = std::numeric_limits<double>;

std::string BytesOf(const auto& record) { return std::string(platform::AsChars(platform::BytesOf(record))); }

std::string Noise(Dice& dice, std::size_t size) {
  std::string bytes(size, 0);
  for (char& byte : bytes) byte = dice.Bits();
  return bytes;
}

// Some of these no longer fit an integer: 3e9 is beyond a signed 32-bit number and 1e19 beyond a
// signed 64-bit one.
double ExtremeReal(Dice& dice) {
  const double size = dice.Pick({0.0, Real::denorm_min(), 1e-300, 1e-7, 1e5, 3e9, 1e19, Real::max(),
                                 Real::infinity(), Real::quiet_NaN()});
  return dice.OneIn(3) ? -size : size;
}

double AnyReal(Dice& dice) { return dice.OneIn(8) ? ExtremeReal(dice) : dice.Between(-50, 400) / 10.0; }

std::int32_t Count(Dice& dice) { return dice.OneIn(8) ? AnyNumber(dice).number : dice.Between(0, 6); }

// Whole doubles are appended, so a size that is no multiple of eight is exceeded by up to seven
// bytes.
std::string Reals(Dice& dice, std::size_t size) {
  std::string bytes;
  while (bytes.size() < size) bytes += BytesOf(AnyReal(dice));
  return bytes;
}

std::string WideText(Dice& dice) {
  // The last text holds half a surrogate pair, markup, a format directive and a code unit that is
  // no character. No text brings a terminating null along.
  const std::u16string_view text = dice.Pick({u"", u"cm", u"two\r\nlines", u"\xD800 <&> %s \xFFFF"});
  return dice.OneIn(4) ? Noise(dice, dice.Between(0, 2000))
                       : std::string(platform::AsChars(platform::BytesOfAll(text)));
}

ViewStateRecord ViewState(Dice& dice) {
  const auto on = [&] { return std::uint8_t{dice.OneIn(2)}; };
  // A braced list is evaluated from left to right, so the draws keep their order with each
  // compiler. The arguments of a call in parentheses would not.
  return {AnyReal(dice), 90.0 * Count(dice), Count(dice), Count(dice),   on(),         on(), on(), 0,
          Count(dice),   Count(dice),        0,           AnyReal(dice), AnyReal(dice)};
}

IMAGE_PLANE_DATA Planes(Dice& dice) {
  const auto direction = [&] {
    return dice.Pick<PatientVector>({{1, 0, 0}, {0, 1, 0}, {0, 0, -1}, {0.6, 0, 0.8}});
  };
  return {AnyReal(dice), AnyReal(dice), AnyReal(dice), {-AnyReal(dice), -AnyReal(dice), AnyReal(dice)},
          direction(),   direction(),   direction(),   {}};
}

// For the records that name no path.
std::string Content(Dice& dice, Record kind) {
  switch (kind) {
    case Record::kViewState:
      return BytesOf(ViewState(dice));
    case Record::kPlanes:
      return BytesOf(std::array{Planes(dice), Planes(dice)});
    case Record::kTandem:
      return BytesOf(TandemRecord{Planes(dice), AnyReal(dice), {}});
    case Record::kMprHover:
      return BytesOf(HoverRecord{platform::PackPoint(AnyPoint(dice)), platform::PackPoint(AnyPoint(dice))});
    case Record::kMeasurementText:
      return WideText(dice);
    case Record::kCalibration: {
      const std::string length = Reals(dice, sizeof(CalibrationRecord));
      return length + WideText(dice);
    }
    case Record::kPalette:
    case Record::kStatistics:
      return Noise(dice, sizeof(PaletteRecord));
    default:
      return Reals(dice, sizeof(VolumeBoxRecord));
  }
}

Hand CellPicture(Dice& dice, Record kind) {
  const platform::Size size{dice.Between(0, 90), dice.Between(0, 90)};
  // The kind goes into the low word and a count into the high one. One time in eight the stated
  // size has nothing to do with the number of bytes.
  return {platform::PackWords(static_cast<std::uint32_t>(kind), Count(dice)),
          Noise(dice, platform::Canvas::ByteCount(size)), dice.OneIn(8) ? AnyNumber(dice) : size};
}

// It may be cut, but nothing else may happen to its path.
std::string Job(Dice& dice, const auto& request) {
  // A cut keeps the beginning, so the folder can shrink from job to jo but can't become a path
  // elsewhere.
  const std::string bytes = BytesOf(request) + BytesOf(kJobFolder);
  return dice.OneIn(8) ? bytes.substr(0, dice.Between(0, bytes.size())) : bytes;
}

VideoRequest Video(Dice& dice) {
  const platform::Size size = AnySize(dice);
  VideoRequest request{{}, Count(dice), Count(dice), size.width, size.height};
  // The array is copied with its terminating null.
  std::ranges::copy(kVideoFile, request.destination);
  return request;
}

}  // namespace

std::string Spoilt(Dice& dice, std::string bytes) {
  while (!bytes.empty() && dice.OneIn(3)) {
    const std::string field = dice.OneIn(3) ? BytesOf(Count(dice)) : BytesOf(ExtremeReal(dice));
    // The numbers of a record stand near its beginning.
    const std::size_t at = dice.Between(0, 15) * field.size();
    // Near the end the field outgrows what it replaces: eight bytes put at 8 in a record of ten
    // make it sixteen long.
    if (at < bytes.size()) bytes.replace(at, field.size(), field);
  }
  if (dice.OneIn(8)) bytes.resize(dice.Between(0, bytes.size() + sizeof(double)));
  return bytes;
}

Hand RandomRecord(Dice& dice, Record kind) {
  switch (kind) {
    case Record::kCellPicture:
    case Record::kMprCellPicture:
      return CellPicture(dice, kind);
    case Record::kPrintPaper:
      return {kind, Job(dice, PaperRequest{dice.Between(-1, 2)})};
    case Record::kVideo:
      return {kind, Job(dice, Video(dice)), AnyPlace(dice)};
    case Record::kPrintRange:
    case Record::kPrintMarked:
    case Record::kPrintScreen:
      return {kind, Job(dice, DicomPrintRequest{Count(dice), Count(dice), Count(dice)})};
    case Record::kStackCreation:
      return {kind,
              Job(dice, StackCreationRequest{AnyReal(dice), AnyReal(dice), AnyReal(dice), Count(dice)})};
    default:
      return {kind, Spoilt(dice, Content(dice, kind))};
  }
}

}  // namespace random_host
