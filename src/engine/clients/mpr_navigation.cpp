/*
 * Opens the navigation view on a link of its own and turns its steps into messages for the engine
 * thread. `Open` must come first: it makes `control_`, without which no step is posted.
 */
#include "engine/clients/mpr_navigation.h"

namespace NUV_image {

bool TgbEngineMPRNavigationObject::Open(platform::WindowHandle window) {
  const auto client_area = platform::ClientRect(window);
  if (!client_area) return false;
  if (control_) return true;
  own_link_.window = window;
  control_ = std::make_unique<TgbMPRNavigationControl>(own_link_.pool.images(), client_area->size(),
                                                       platform::CurrentThreadId());
  // An atomic copy of the pointer, so that `RequestStop` can read it from another thread without
  // touching `control_`.
  obliques_ = &control_->GetObliques();
  return control_->EnsureObliqueBuffers() && Post<EngineMessage::kMprSequence>({*control_});
}

void TgbEngineMPRNavigationObject::RequestStop() {
  if (TgbObliques* obliques = obliques_) obliques->RequestStop();
}

bool TgbEngineMPRNavigationObject::PostCellSize() {
  const auto client_area = platform::ClientRect(window());
  return client_area && Request(navigation_step::Resize{client_area->size()});
}

bool TgbEngineMPRNavigationObject::Request(const NavigationStep& step) {
  return control_ && Post<EngineMessage::kMprNavigation>({*control_, step}, true, step.index());
}

}  // namespace NUV_image
