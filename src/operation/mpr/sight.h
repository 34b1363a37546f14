#pragma once

#include <mutex>
#include <optional>

#include "mpr/views/control.h"

namespace NUV_image {

// Where the MPR views and their lines were when they were last drawn: what the user sees, and aims the mouse
// at. The engine thread keeps it up to date, so that the listener neither touches the control nor waits.
class MprSight {
 public:
  struct View {
    MprView view = kObliqueView;
    platform::Rect cell;
    std::optional<TgbLineControl> line;  // while one shows in it
  };

  void Update(const TgbDrawMPRControl& control);
  // The view in the first cell stands in for a point outside all of them.
  View At(platform::Point point) const;

 private:
  mutable std::mutex mutex_;
  ByView<View> by_cell_;
};

}  // namespace NUV_image
