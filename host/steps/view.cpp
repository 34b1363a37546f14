// How the images look: by the user's choice, and by their presentation states.
#include "host/steps/table.h"

namespace host {
namespace {

using namespace platform;
using enum Command;

// The centre is signed and the width is not: a width of 40000 passes, while a centre of 40000 is
// refused, as it ends at 32767. The check must come before the packing, which has only 16 bits for
// each.
void SetWindow(Session& session, Arguments& words) {
  const auto [centre, width] = words.Point();
  if (!std::in_range<std::int16_t>(centre) || !std::in_range<std::uint16_t>(width)) {
    throw Failure("centre and width have 16 bits each");
  }
  Viewer& viewer = session.viewer();
  // `IsInMpr` follows the commands already sent, not the engine's progress, so a window chosen
  // right after entering MPR mode goes to the right command.
  viewer.Post(viewer.IsInMpr() ? kMprWindow : kWindow, 0, PackWords(width, centre));
}

// This zoom travels as a fixed-point number, unlike the lens zoom, which is in hundredths.
void SetZoom(Session& session, Arguments& words) {
  session.viewer().Post(kZoom, 0, NUV_image::ToFixedPoint(words.Number()));
}

// A reset ends the inversion too, so it is the engine that knows.
void Invert(Session& session, Arguments& words) {
  Viewer& viewer = session.viewer();
  // The notice read below is only as new as the last command carried out. Without this, a second
  // `invert` in quick succession could start from the old state and change nothing.
  viewer.Flush();
  viewer.Post(kInvert, 0, words.SwitchedFrom(viewer.window().LastNotice(Notice::kInverted).lparam));
}

void InvertMpr(Session& session, Arguments& words) {
  Switches(kMprInvert, false)(session, words);
  // The navigation view takes the value that the switch has just posted for the main views, so the
  // two stay alike. The dereference relies on that post: without it there might be no value.
  session.viewer().Post(kNavigationInvert, 0, *session.viewer().LastPosted(kMprInvert));
}

// A palette colours the secondary window, which may be the viewer's own.
void SwitchColours(Session& session, Arguments& words) {
  Viewer& viewer = session.viewer();
  // The partner's handle doubles as the state of the switch: nonzero is on, and zero or never
  // posted is off.
  const bool on = words.SwitchedFrom(viewer.LastPosted(kSetPartner).value_or(0));
  viewer.Hand(Record::kPalette, BytesOf(HotPalette()));
  // Switching off posts a partner of 0. The palette was handed over before, in either case, so it
  // is in place when the redraw comes.
  viewer.Post(kSetPartner, session.PartnersInbox(), on ? viewer.window().handle() : 0);
  viewer.Post(kRedraw);
}

void SelectState(Session& session, Arguments& words) {
  // The current image and its active state are read below, and both may still change through
  // commands that wait in the queue.
  session.viewer().Flush();
  NUV_image::IImageProcessing& engine = session.viewer().engine();
  const std::int32_t image = session.viewer().window().LastNotice(Notice::kCurrentImage).wparam;
  // At least 1, because the remainder below would otherwise divide by zero for an image without
  // states.
  const std::int32_t count = std::max(engine.GetPresentationStateCount(image), 1);
  // Without a number it goes round: with a count of 3, state 0 leads to 1, 1 to 2, and 2 back to
  // 0. A typed number is passed on unchanged.
  const std::int64_t state =
      words.IsEmpty() ? (engine.GetActivePresentationState(image) + 1) % count : words.Integer();
  session.viewer().Post(kSelectState, 0, state);
}

}  // namespace

// Three ramps follow one another, each over a third of the greys: red is full at 85, green at 170
// and blue at 255.
NUV_image::PaletteRecord HotPalette() {
  NUV_image::PaletteRecord palette;
  constexpr int kWhiteLevel = 255;
  for (int grey = 0; grey <= kWhiteLevel; ++grey) {
    const auto third = [&](int number) {
      // For grey 100 this gives 300, 45 and -210, which are clamped to red 255, green 45 and blue
      // 0.
      return std::clamp(3 * grey - number * kWhiteLevel, 0, kWhiteLevel);
    };
    palette.red[grey] = third(0);
    palette.green[grey] = third(1);
    palette.blue[grey] = third(2);
  }
  return palette;
}

// `ByMode` pairs the ordinary action with the one for MPR mode. `SetWindow` isn't paired, since it
// chooses its command itself.
Steps ViewSteps() {
  return {
      {"window",
       "CENTRE WIDTH",
       "the values from black to white",
       SetWindow,
       {{'7', "40 400"}, {'8', "-600 1500"}, {'9', "500 2000"}}},
      {"auto-window",
       "",
       "each image's own range of values",
       ByMode(Posts(kAutoWindow), Posts(kMprRenew)),
       {{'a'}}},
      {"invert", "[on|off]", "black and white change places", ByMode(Invert, InvertMpr), {{'i'}}},
      {"colours", "[on|off]", "a hot palette in place of the greys", SwitchColours, {{'c'}}},
      {"zoom", "FACTOR", "screen pixels for one of the image", SetZoom, {{'=', "1"}}},
      {"fit", "", "every image fills its cell", ByMode(Posts(kFitAll), Posts(kMprFit)), {{'f'}}},
      {"pan", "RIGHT DOWN", "moves the images by so many pixels, and in a grid by less", PostsPoint(kPan)},
      {"turn",
       "left|right",
       "by a quarter",
       Chooses({{"left", Posts(kTurnLeft)}, {"right", Posts(kTurnRight)}}),
       {{'[', "left"}, {']', "right"}}},
      {"flip",
       "horizontal|vertical",
       "as in a mirror",
       Chooses({{"horizontal", Posts(kFlipHorizontal)}, {"vertical", Posts(kFlipVertical)}}),
       {{'x', "horizontal"}, {'y', "vertical"}}},
      {"reset", "", "the view as it began; a chosen state or voi stays", Posts(kReset), {{'0'}}},
      {"texts", "[on|off]", "the information in the corners", Switches(kShowInformation, true), {{'t'}}},
  };
}

// The key 's' brings no number, so each press moves on to the next state.
Steps PresentationSteps() {
  return {
      {"state",
       "[NUMBER]",
       "0 is the image as acquired, 1 its newest state; or the next",
       SelectState,
       {{'s'}}},
      {"voi", "NUMBER", "one of the image's own windows or tables; the first is 0", PostsInteger(kSelectVoi)},
      {"overlays", "[on|off]", "the overlay planes", Switches(kShowOverlays, true), {{'o'}}},
      {"annotations",
       "[on|off]",
       "the drawings and texts of a state",
       Switches(kShowAnnotations, true),
       {{'O'}}},
  };
}

}  // namespace host
