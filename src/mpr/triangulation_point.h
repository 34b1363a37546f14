// How a point that was picked in one view reaches the others.
#pragma once

#include "include/engine/records.h"
#include "platform/windows/message.h"

namespace NUV_image {

// Travels with `Command::kTriangulationPoint`.
struct TriangulationMessage final : platform::MessageObject {
  explicit TriangulationMessage(const TgbTriangulationPoint& picked, bool of_partner = false)
      : point(picked), is_partners(of_partner) {}

  const TgbTriangulationPoint point;
  const bool is_partners;  // its x and y count from the partner's images
};

struct TgbSendTriangulationPoint {
  // Posts it to the thread, and only then sends it to the window, if there is one. Answers the post's
  // success.
  bool Send(const TgbTriangulationPoint& point) const;

  platform::ThreadId thread = 0;
  platform::WindowHandle window = 0;
};

}  // namespace NUV_image
