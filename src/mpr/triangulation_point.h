// How a point that was picked in one view reaches the others.
#pragma once

#include <optional>

#include "include/engine/records.h"
#include "platform/windows/message.h"

namespace NUV_image {

// A picked point. It travels with `Command::kTriangulationPoint`.
struct TriangulationMessage final : platform::MessageObject {
  explicit TriangulationMessage(const TgbTriangulationPoint& picked) : point(picked) {}

  const TgbTriangulationPoint point;
};

// What a partner tells or asks.
struct PointExchange {
  std::optional<TgbTriangulationPoint> partners;  // its x and y count from the partner's images
  platform::WindowHandle receiver = 0;            // of our own
  platform::WParam question = 0;                  // 0 for a point that the partner's user has picked
};

// It comes under the same number. A point that was picked here before may still be on its way, so the
// listener sends it through the engine first.
struct PointExchangeMessage final : platform::MessageObject {
  PointExchangeMessage(const PointExchange& carried, bool is_behind_picks)
      : exchange(carried), follows_picks(is_behind_picks) {}

  const PointExchange exchange;
  const bool follows_picks;
};

struct TgbSendTriangulationPoint {
  // Posts it to the thread, and only then sends it to the window, if there is one. Answers the post's
  // success.
  bool Send(const TgbTriangulationPoint& point) const;

  platform::ThreadId thread = 0;
  platform::WindowHandle window = 0;
};

}  // namespace NUV_image
