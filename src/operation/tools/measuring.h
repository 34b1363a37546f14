// The operations by which the user makes and edits measurements. Points are the window's.
#pragma once

#include <string>
#include <variant>

#include "include/engine/records.h"
#include "operation/operation.h"

namespace NUV_image {

class TgbDrawMPRControl;

namespace measuring {

// Selects what it hits, or else makes a measurement of that type. To an open polygon it adds a corner.
struct Press {
  platform::Point at;
  MeasurementType type = MeasurementType::kNone;
};
// Closes an open polygon; a finished one gets another corner.
struct ControlPress {
  platform::Point at;
};
struct Move {
  platform::Point to;
  bool is_drag = false;
};
struct Release {};
// Only one that is open.
struct ClosePolygon {
  platform::Point at;
};
struct Clear {};
struct Delete {};
struct Deselect {};
struct Show {
  bool on = true;
};
// The host hears of the selection and the count.
struct Report {};
struct SendText {
  platform::WindowHandle target = 0;
};
struct SetText {
  std::u16string text;
};
// The selected line is so long.
struct Calibrate {
  double length = 0;
  std::u16string unit;
};

}  // namespace measuring

using MeasurementCommand =
    std::variant<measuring::Press, measuring::ControlPress, measuring::Move, measuring::Release,
                 measuring::ClosePolygon, measuring::Clear, measuring::Delete, measuring::Deselect,
                 measuring::Show, measuring::Report, measuring::SendText, measuring::SetText,
                 measuring::Calibrate>;

// What lasts from one operation of a gesture to the next. The engine thread's alone.
struct MeasurementGesture {
  platform::RealPoint cursor;           // where it holds the selected measurement
  const Measurement* is_new = nullptr;  // that which is still being made; only for comparing
};

// On the image in the leading cell. While several cells are shown, its measurements can only be hidden and
// shown, like all others. It is posted with the index of its command as sub-kind.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kMeasure> {
  bool Execute(const OperationSetting& setting);

  MeasurementGesture& gesture;
  MeasurementCommand command;
};

// The same in the three orthogonal views.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kMeasureMpr> {
  bool Execute(const OperationSetting& setting);

  MeasurementGesture& gesture;
  MeasurementCommand command;
  TgbDrawMPRControl& views;
};

// The views keep their measurements, but show them no longer.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kDetachMprMeasurements> {
  bool Execute(const OperationSetting& setting);

  TgbDrawMPRControl& views;
};

// Which statistics the areas show, and under which names.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kStatisticsSettings> {
  bool Execute(const OperationSetting& setting);

  StatisticsRecord record;
  TgbDrawMPRControl* views = nullptr;  // in MPR mode
};

}  // namespace NUV_image
