/*
 * Creates the views on first use and posts their preparation ahead of the request that needed it.
 */
#include "engine/clients/draw_mpr.h"

#include <utility>

namespace NUV_image {

bool TgbEngineDrawMPRObject::EnsureControl() {
  if (!control_) {
    control_ = std::make_unique<TgbDrawMPRControl>(link().pool.images(), link().pool.matrix(),
                                                   platform::FontOf(link().cell_font));
  }
  // Set before the call, because `Request` comes back here and would otherwise recurse without
  // end. A failed post clears it, so the next request tries again.
  if (!std::exchange(prepared_, true)) prepared_ = Request(mpr_step::Prepare{platform::CurrentThreadId()});
  return prepared_;
}

bool TgbEngineDrawMPRObject::SetSlabMode(components::SlabMode mode, platform::WindowHandle notify_window) {
  if (notify_window && !announced_) announced_ = Request(mpr_step::Announce{notify_window});
  return Request(mpr_change::SlabMode{mode});
}

}  // namespace NUV_image
