/*
 * Passes a picked point on twice: as a message object posted to a thread, then as plain bytes sent
 * to a window.
 */
#include "mpr/triangulation_point.h"

#include "include/engine/commands.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"

namespace NUV_image {

bool TgbSendTriangulationPoint::Send(const TgbTriangulationPoint& point) const {
  const bool posted = platform::PostToThread(thread, Command::kTriangulationPoint, 0, 0,
                                             std::make_unique<TriangulationMessage>(point));
  // The outcome of this second step isn't reported.
  if (posted && window) platform::SendCopyData(window, Record::kTriangulationPoint, platform::BytesOf(point));
  return posted;
}

}  // namespace NUV_image
