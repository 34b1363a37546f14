// Measuring and the lens.
#include "host/steps/table.h"
#include "platform/encoding.h"

namespace host {
namespace {

using namespace platform;
using enum Command;
using NUV_image::MeasurementType;

constexpr double kPerCent = 100;

// The type is captured by value, since the action outlives this call. Any words behind the type's
// name are left unread.
Action Makes(MeasurementType type) {
  return [=](Session& session, Arguments&) {
    // That ends the lens in the engine too, but the viewer has to know.
    session.viewer().SwitchOff(kMagnifierMode);
    // `select` comes through here too, with kNone: measuring mode is on, and there is just no type
    // to make. It takes `off` to leave the mode.
    session.viewer().Post(kMeasurementMode, 0, true);
    session.viewer().Post(kSetMeasurementType, 0, static_cast<LParam>(type));
  };
}

// `Hand` calls the engine directly, where `Post` queues a command for its listener thread.
void SetText(Session& session, Arguments& words) {
  session.viewer().Hand(Record::kMeasurementText, BytesOfAll(DecodeTyped(words.Rest())));
}

// The number must be taken before `Rest`, which gives what is left of the words: in `calibrate 50
// mm` the reference is 50 and the unit mm.
void Calibrate(Session& session, Arguments& words) {
  const NUV_image::CalibrationRecord reference{words.Number()};
  const std::u16string unit = DecodeTyped(words.Rest());
  // `Hand` takes one run of bytes, so the UTF-16 characters of the unit go straight behind the
  // fixed part of the record.
  const std::string record = std::string(AsChars(BytesOf(reference))).append(AsChars(BytesOfAll(unit)));
  session.viewer().Hand(Record::kCalibration, AsBytes(record));
}

void ShowAllStatistics(Session& session, Arguments& words) {
  // Without a divisor it is 1. The four flags are set whatever was typed.
  const NUV_image::StatisticsRecord all{words.IsEmpty() ? 1 : words.Number(), {true, true, true, true}, {}};
  session.viewer().Hand(Record::kStatistics, BytesOf(all));
}

// A lens without a zoom would show nothing new.
void SwitchLens(Session& session, Arguments& words) {
  // Measuring has to go first, because either mode claims the left button while it is on.
  Viewer& viewer = session.viewer();
  viewer.SwitchOff(kMeasurementMode);
  // Builds the common switching action and runs it at once on the same words, so the argument is
  // read as for the other switches.
  Switches(kMagnifierMode, false)(session, words);
  // Repeats the zoom posted last: after `lens-zoom 4` that is 400. Before any was posted it is
  // 200, a factor of 2.
  viewer.Post(kLensZoom, 0, viewer.LastPosted(kLensZoom).value_or(2 * kPerCent));
}

void SetLensZoom(Session& session, Arguments& words) {
  // The zoom travels in hundredths, so a factor of 2.5 becomes 250.
  session.viewer().Post(kLensZoom, 0, Truncate(words.Number() * kPerCent));
}

void SetLensWindow(Session& session, Arguments& words) {
  const auto [centre, width] = words.Point();
  // The centre is typed first but the width is packed first, the same order as in `SetWindow`.
  session.viewer().Post(kLensWindow, 0, PackWords(width, centre));
}

Action Takes(MouseTool tool) { return Posts(kSetMouseTool, static_cast<LParam>(tool)); }

}  // namespace

// A row holds the name, the arguments, the help, the action and the keys. A key may bring an
// argument, so 'l' stands for `measure length`. Escape goes through `GiveMouseToView`, and so ends
// the lens as well as the measuring.
Steps MeasuringSteps() {
  using enum MeasurementType;
  return {
      {"measure",
       "TYPE|select|off",
       "what a press makes; one with ctrl closes a polygon",
       Chooses({{"length", Makes(kLength)},
                {"angle", Makes(kAngle)},
                {"cobb", Makes(kCobbAngle)},
                {"ellipse", Makes(kEllipse)},
                {"rectangle", Makes(kRectangle)},
                {"polygon", Makes(kPolygon)},
                {"value", Makes(kPixelValue)},
                {"arrow", Makes(kArrow)},
                {"callout", Makes(kCallout)},
                {"text", Makes(kText)},
                {"select", Makes(kNone)},
                {"off", [](Session& session, Arguments&) { session.viewer().GiveMouseToView(); }}}),
       {{'l', "length"},
        {'d', "angle"},
        {'D', "cobb"},
        {'r', "ellipse"},
        {'R', "rectangle"},
        {'j', "polygon"},
        {'v', "value"},
        {'J', "arrow"},
        {kEscapeKey, "off"}}},
      {"delete", "", "the selected measurement", Posts(kDeleteMeasurement), {{kDeleteKey}}},
      {"clear-measurements", "", "all those of the image", Posts(kClearMeasurements), {{kBackspaceKey}}},
      {"measurements", "[on|off]", "shows or hides them", Switches(kShowMeasurements, true), {{'H'}}},
      {"label", "TEXT", "for the selected text or callout", SetText},
      {"calibrate", "LENGTH UNIT", "the selected line is so long", Calibrate},
      {"statistics",
       "[DIVISOR]",
       "areas tell their least and greatest value too",
       ShowAllStatistics,
       {{'#'}}},
  };
}

// The keys '5' and '6' bring the factors 2 and 4, which `SetLensZoom` posts as 200 and 400.
Steps LensSteps() {
  return {
      {"lens", "[on|off]", "a drag moves it", SwitchLens, {{'L'}}},
      {"lens-zoom", "FACTOR", "from 1 to 10", SetLensZoom, {{'5', "2"}, {'6', "4"}}},
      {"lens-size", "PIXELS", "its width and height", PostsInteger(kLensSize)},
      {"lens-round", "[on|off]", "a circle in place of a square", Switches(kLensShape, false), {{'('}}},
      {"lens-window", "CENTRE WIDTH", "a window of its own", SetLensWindow},
      {"lens-follows", "", "the window of the image again", Posts(kLensFollows, true)},
      {"lens-tool", "NAME", "what a drag changes: move, zoom, size or window",
       Chooses({{"move", Takes(MouseTool::kLensMove)},
                {"zoom", Takes(MouseTool::kLensZoom)},
                {"size", Takes(MouseTool::kLensSize)},
                {"window", Takes(MouseTool::kLensWindow)}})},
  };
}

}  // namespace host
