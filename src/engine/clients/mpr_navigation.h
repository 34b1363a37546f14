#pragma once

#include <atomic>
#include <memory>

#include "engine/clients/client.h"
#include "operation/mpr/navigation.h"

namespace NUV_image {

// The listener's requests for the navigation view, which do nothing until it is open.
class TgbEngineMPRNavigationObject : private TgbEngineObjectBasis {
 public:
  explicit TgbEngineMPRNavigationObject(const EngineLink& engine)
      : TgbEngineObjectBasis(own_link_), own_link_{engine.pool, engine.thread} {}
  using TgbEngineObjectBasis::window;

  // Has the projections computed; the calling thread is then asked to have the first one shown. An open view
  // keeps its window.
  bool Open(platform::WindowHandle window);
  // For any thread: the computing ends after the projection that is in work.
  void RequestStop();

  bool PostCellSize();
  bool PostRender() { return Request(navigation_step::Redraw{}); }
  bool PostPaint(bool keep_target) { return Request(navigation_step::Repaint{keep_target}); }
  bool PostViewOption(bool inverted) { return Request(navigation_step::Inversion{inverted}); }
  bool PostNextOblique() { return Request(navigation_step::Next{}); }
  bool PostPreviousOblique() { return Request(navigation_step::Previous{}); }
  bool PostObliqueAngle(std::int32_t degrees) { return Request(navigation_step::Angle{degrees}); }
  // The thread that opened the view is told as `Command::kTriangulationPoint`.
  bool PostPoint(platform::Point point) { return Request(navigation_step::Pick{point}); }

 private:
  bool Request(const NavigationStep& step);

  EngineLink own_link_;  // with its own window and back buffer, which no detaching concerns
  std::unique_ptr<TgbMPRNavigationControl> control_;
  std::atomic<TgbObliques*> obliques_ = nullptr;
};

}  // namespace NUV_image
