/*
 * Draws the view once into a bitmap, then prints that bitmap for each copy, centred on the
 * printable area, until a copy fails or the job is cancelled.
 */
#include "export/paper.h"

#include <cmath>

#include "export/view_export.h"
#include "platform/output/printer.h"

namespace NUV_image {
namespace {

using platform::Printer;
using platform::Size;

constexpr char kDocumentName[] = "Bitmap Printing Test";

// In the middle, with a whole number of dots for each pixel unless the view has more pixels than fit.
platform::Rect PlaceOnPage(Size view) {
  constexpr Size kRoom = Printer::kPrintable;
  const double largest = std::min(1.0 * kRoom.width / view.width, 1.0 * kRoom.height / view.height);
  // Room for 2.7 times the view gives a scale of 2, while room for 0.6 times gives 0.6.
  const double scale = largest < 1 ? largest : std::floor(largest);
  const Size size{platform::Truncate(view.width * scale), platform::Truncate(view.height * scale)};
  return platform::Rect::At({(kRoom.width - size.width) / 2, (kRoom.height - size.height) / 2}, size);
}

}  // namespace

bool IMAGE_ENGINE_OPERATION<EngineMessage::kPrintMatrix>::Execute(const OperationSetting& setting) {
  auto view = DrawToDib(setting.matrix());
  if (!view) return false;
  const Printer printer(printer_name);
  const platform::PrintDocument document{kDocumentName, view->canvas(), PlaceOnPage(view->size())};
  const auto is_cancelled = [&] { return setting.job_cancelled || IsQueued(EngineMessage::kStop); };
  bool printed = true;
  for (std::int32_t copy = 0; printed && copy < copies; ++copy)
    printed = !is_cancelled() && printer.Print(document, is_cancelled);
  // The exchange stands first so that the flag is cleared even when printing failed. Left set, it
  // would stop the next print before its first copy.
  return !setting.job_cancelled.exchange(false) && printed;
}

}  // namespace NUV_image
