/*
 * Turns requests about the picture into operations for the engine thread. Turns and flips are
 * relative to the current view, so they first ask the engine for it, wait, and then post an
 * absolute value. That wait rules out calling them on the engine thread.
 */
#include "engine/clients/draw_image.h"

#include "operation/drawing.h"
#include "operation/presentation.h"
#include "operation/queries.h"

namespace NUV_image {
namespace {

constexpr std::int32_t kQuarterTurn = 90;
constexpr std::int32_t kHalfTurn = 180;
constexpr std::int32_t kFullTurn = 360;

}  // namespace

bool TgbEngineDrawImageObject::Draw(const ViewChange& change, bool draw) {
  // Before the post, because `Post` reads the mode for the operation's setting.
  if (ChangesGeometry(change)) link().size_mode = SizeMode::kFree;
  return Post<EngineMessage::kDraw>({change}, draw);
}

double TgbEngineDrawImageObject::NormalizeAngle(double degrees) const {
  // The remainder keeps the sign: 0 and -90 give -90, which becomes 270, while 350 and 20 give 10.
  // Without an answer the turn starts from the default orientation.
  const std::int32_t angle = platform::Truncate(QueryOrientation().rotation + degrees) % kFullTurn;
  return angle < 0 ? angle + kFullTurn : angle;
}

bool TgbEngineDrawImageObject::RotateBy(double degrees, bool draw) {
  return Draw(view_change::Rotation{NormalizeAngle(degrees)}, draw);
}

bool TgbEngineDrawImageObject::ToggleFlip(bool draw) {
  return Draw(view_change::HorizontalFlip{!QueryOrientation().flip_horizontal}, draw);
}

// A half turn and a left-right mirror make a top-bottom mirror. The turn is posted without
// drawing, as it is only half of the change; if it can't be posted, no flip is asked for.
bool TgbEngineDrawImageObject::FlipVertical() { return RotateBy(kHalfTurn, false) && ToggleFlip(true); }

// The mirror comes after the turn, and reverses its sense.
bool TgbEngineDrawImageObject::RotatePlusQuarter(bool draw) {
  return RotateBy(QueryOrientation().flip_horizontal ? -kQuarterTurn : kQuarterTurn, draw);
}

bool TgbEngineDrawImageObject::RotateMinusQuarter(bool draw) {
  return RotateBy(QueryOrientation().flip_horizontal ? kQuarterTurn : -kQuarterTurn, draw);
}

bool TgbEngineDrawImageObject::PostViewReset() { return Post<EngineMessage::kResetView>(); }

bool TgbEngineDrawImageObject::PostViewStateReport() { return Post<EngineMessage::kReportView>(); }

bool TgbEngineDrawImageObject::PostImageRecord(const ViewStateRecord& view) {
  return Post<EngineMessage::kTakeView>({view});
}

bool TgbEngineDrawImageObject::PostLutViewsOff(bool for_good) {
  return Post<EngineMessage::kVoisOff>({for_good});
}

bool TgbEngineDrawImageObject::PostLutViewsBack() { return Post<EngineMessage::kVoisBack>(); }

std::optional<ViewSettings> TgbEngineDrawImageObject::QueryView() const {
  return RunQuery<EngineMessage::kQueryView>();
}

}  // namespace NUV_image
