#include "server/viewer.h"

#include <stdexcept>

#include "server/settings.h"

namespace NUV_image {
namespace {

// A window that isn't there, or has no size yet, counts as half the screen until it is attached or resized.
platform::Rect ViewerRect(platform::WindowHandle window) {
  if (const auto client = platform::ClientRect(window); client && !client->IsEmpty()) return *client;
  const platform::Size screen = platform::ScreenSize(window);
  return {0, 0, screen.width / 2, screen.height / 2};
}

}  // namespace

Viewer::Viewer(ndl::TanDICOMInstanceStack& image_set, const ViewerPlace& place)
    : engine_(Prepared(image_set, place), place.window, ViewerRect(place.window), place.cell_font),
      listener_(images_, engine_) {
  if (!listener_.id()) throw std::runtime_error(listener_.error_text());
}

TgbImageInstanceStack& Viewer::Prepared(ndl::TanDICOMInstanceStack& image_set, const ViewerPlace& place) {
  if (!images_.AttachImageSet(image_set)) throw std::runtime_error("No images are loaded");
  module().SetDisplayPixelWidth(place.pixel_width_mm);
  module().SetDisplayPixelHeight(place.pixel_height_mm);
  if (platform::IsWindow(place.window)) ReadSettings(place.window, module());
  return images_;
}

bool Viewer::Stop() {
  engine_.CancelAll();  // the listener may be waiting for an answer behind that
  return listener_.Stop() && engine_.Stop();
}

}  // namespace NUV_image
