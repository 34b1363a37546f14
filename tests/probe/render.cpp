// The command that renders an image into a cell.
#include <fstream>
#include <iostream>
#include <sstream>

#include "platform/text.h"
#include "tests/probe/probe.h"
#include "tests/rendering.h"

namespace probe {
namespace {

using namespace NUV_image;
using namespace NUV_image::view_change;
using Kind = OperationKind;
using platform::Truncate;

bool ShowImage(Rendering& rendering, double position, double) {
  rendering.matrix.GetCell(0).SetImageIndex(Truncate(position));
  return rendering.Run<Kind::kDisplayedArea>();
}

bool SelectState(Rendering& rendering, double index, double) {
  rendering.module().SelectPresentationState(rendering.image().GetImageIndex(), Truncate(index));
  rendering.image().SetAutoWindow(true);
  return rendering.Run<Kind::kDisplayedArea>();
}

// Only sets the choice and runs no operation, unlike the two steps above, so it can't report a
// failure.
bool SelectVOI(Rendering& rendering, double index, double) {
  rendering.module().SelectVOI(rendering.image().GetImageIndex(), Truncate(index));
  rendering.image().SetAutoWindow(true);
  return true;
}

bool WriteAnnotations(Rendering& rendering, double, double) {
  const platform::FontHandle font = platform::CreateFont({});
  const bool written = rendering.Run<Kind::kAnnotation>({.annotations = {}, .font = font});
  // The font is deleted first: with the operands swapped, a failed run would skip the deletion and
  // leak the handle.
  return platform::DeleteFont(font) && written;
}

bool PrintStatistics(Rendering& rendering, double left, double top) {
  constexpr platform::Size kSquare{20, 20};
  const ndl::FrameHandle frame = rendering.image().GetStackImage();
  const FrameLayout layout = rendering.module().LayoutOf(rendering.image().GetImageIndex());
  // The step counts `top` from the upper edge, the rectangle from the lower one. With an image 512
  // high, "statistics 10 100" puts the square at 10 and 512 - 100 - 20 = 392.
  const auto rect =
      platform::Rect::At({Truncate(left), Truncate(layout.size.height - top - kSquare.height)}, kSquare);
  TgbStatisticsFunctions& statistics = rendering.module().GetStatistics();
  statistics.SetShowMin(true);
  statistics.SetShowMax(true);
  // The frame is tested before its pixels are asked for, as the handle may be empty. The text
  // below is printed even when this fails.
  const bool done = frame && statistics.SetImage(frame->GetPixels(), layout) &&
                    statistics.Compute(rect, RegionKind::kRectangle);
  std::cout << platform::Narrow(statistics.GetText()) << '\n';
  return done;
}

// Each takes up to two numbers.
constexpr struct {
  std::string_view name;
  bool (*run)(Rendering&, double, double);
} kSteps[] = {
    {"image", ShowImage},
    {"state", SelectState},
    {"voi", SelectVOI},
    {"draw", [](Rendering& r, double, double) { return r.Draw(); }},
    {"window",
     [](Rendering& r, double centre, double width) {
       // The step names the centre first, the window takes the width first: "window 40 400"
       // becomes {400, 40}.
       return r.Draw(Window{{width, centre}});
     }},
    {"auto", [](Rendering& r, double, double) { return r.Draw(AutoWindow{}); }},
    {"invert", [](Rendering& r, double, double) { return r.Draw(Inversion{true}); }},
    {"zoom", [](Rendering& r, double zoom, double) { return r.Draw(Zoom{zoom}); }},
    {"pan",
     [](Rendering& r, double x, double y) {
       return r.Draw(Pan{{Truncate(x), Truncate(y)}});
     }},
    {"turn", [](Rendering& r, double degrees, double) { return r.Draw(Rotation{degrees}); }},
    {"mirror", [](Rendering& r, double, double) { return r.Draw(HorizontalFlip{true}); }},
    {"flip", [](Rendering& r, double, double) { return r.Draw(VerticalFlip{true}); }},
    {"blend", [](Rendering& r, double step, double) { return r.Draw(SubtractionBlend{step}); }},
    {"threshold",
     [](Rendering& r, double level, double) { return r.Draw(SubtractionThreshold{Truncate(level)}); }},
    {"sharpen",
     [](Rendering& r, double strength, double) { return r.module().SetSharpening(strength), r.Draw(); }},
    {"texts", [](Rendering& r, double, double) { return r.module().SetDrawOptionA(true), r.Draw(); }},
    {"overlays", [](Rendering& r, double outlined,
                    double) { return r.module().SetOverlayROIBoundary(outlined), r.Run<Kind::kOverlay>(); }},
    {"annotations", WriteAnnotations},
    {"statistics", PrintStatistics},
};

void RunStep(Rendering& rendering, const std::string& text) {
  std::string name;
  // The zeros matter: reading at the end of the text leaves its target alone, so "draw" passes 0
  // and 0 and "turn 90" passes 90 and 0. Words behind the second number are ignored.
  double first = 0, second = 0;
  std::istringstream(text) >> name >> first >> second;
  std::string known;
  for (const auto& step : kSteps) {
    // Leaves the loop at the first match, whether the step succeeds or throws. The list of names
    // is therefore complete only when nothing has matched, which is the one case that prints it.
    if (step.name == name) return Require(step.run(rendering, first, second), "\"" + text + "\" has failed.");
    known += ' ' + std::string(step.name);
  }
  Require(false, "The steps are:" + known);
}

void WritePicture(platform::Bitmap picture, const std::string& name) {
  const auto [width, height] = picture.size();
  // Binary, because in text mode some platforms would write a colour byte of 10 as two bytes and
  // shift all that follows.
  std::ofstream out(name, std::ios::binary);
  out << "P6\n" << width << ' ' << height << "\n255\n";
  for (std::int32_t y = 0; y < height; ++y) {
    for (std::int32_t x = 0; x < width; ++x) {
      const platform::Color color = picture.canvas().At({x, y});
      // Red is the lowest byte of the colour, and put keeps only the low eight bits of what it
      // gets: 0xFF8040 is written as 0x40, 0x80, 0xFF.
      out.put(color).put(color >> 8).put(color >> 16);
    }
  }
  // Flushed before the test, since a full disk may show only when the buffer is written out. A
  // file that couldn't be opened is caught here too.
  Require(out.flush().good(), "Not written.");
}

}  // namespace

int RenderCommand(Arguments args) {
  platform::Size cell;
  // Both numbers must be there: "300x200" gives 2, "300" only 1. The four words needed are the
  // output, the size, the steps and at least one file.
  if (args.size() < 4 || std::sscanf(args[1].c_str(), "%dx%d", &cell.width, &cell.height) != 2)
    return kWrongUsage;
  return Attempt(args[0], [&] {
    Rendering rendering(FilesOf(args.subspan(3)), cell);
    // The first image is shown before the caller's own steps, so "turn 90" runs as "image 0" and
    // then "turn 90". An empty word for the steps just shows that image, but an empty step between
    // two commas matches no name and throws.
    std::istringstream steps("image 0," + args[2]);
    for (std::string step; std::getline(steps, step, ',');) RunStep(rendering, step);
    const ViewSettings& view = rendering.image().view();
    std::cout << "window " << view.window.centre << ' ' << view.window.width << '\n'
              << "zoom " << view.zoom << " aspect " << view.aspect << '\n';
    // Comes last: a step that fails throws past this line, and no picture is written.
    WritePicture(rendering.Picture(), args[0]);
  });
}

}  // namespace probe
