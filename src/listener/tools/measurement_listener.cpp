#include "listener/tools/measurement_listener.h"

namespace NUV_image {

void TgbMeasurementOperationListener::HandleMouse(const Input& input) {
  last_ = input.point();
  if (input.number == platform::WM_LBUTTONDOWN) {
    Press(input);
  } else if (input.number == platform::WM_MOUSEMOVE) {
    client_.Request(measuring::Move{last_, is_down_});
  } else if (input.number == platform::WM_LBUTTONUP && std::exchange(is_down_, false)) {
    client_.Request(measuring::Release{});
  }
}

void TgbMeasurementOperationListener::Press(const Input& input) {
  is_down_ = true;
  if (input.keys() & platform::kControlKey) {
    client_.Request(measuring::ControlPress{last_});
    return;
  }
  client_.Request(measuring::Press{last_, type_});
  if (!keeps_type_) type_ = MeasurementType::kNone;
}

bool TgbMeasurementOperationListener::HandleCommand(const Input& input) {
  switch (input.command()) {
    case Command::kSetMeasurementType:
      type_ = static_cast<MeasurementType>(input.value());
      keeps_type_ = true;
      return true;
    case Command::kKeepMeasurementType:
      keeps_type_ = input.on();
      if (!keeps_type_) type_ = MeasurementType::kNone;
      return true;
    case Command::kClearMeasurements:
      client_.Request(measuring::Clear{});
      return true;
    case Command::kDeleteMeasurement:
      client_.Request(measuring::Delete{});
      return true;
    case Command::kDeselectMeasurement:
      client_.Request(measuring::Deselect{});
      return true;
    case Command::kShowMeasurements:
      client_.Request(measuring::Show{input.on()});
      return true;
    case Command::kSendMeasurementText:
      client_.Request(measuring::SendText{input.window()});
      return true;
    default:
      return false;
  }
}

void TgbMeasurementOperationListener::Reset(bool keep) {
  const bool ends_polygon = !std::exchange(is_down_, false) && type_ == MeasurementType::kPolygon;
  if (ends_polygon) client_.Request(measuring::ClosePolygon{last_});
  if (!ends_polygon || !keep) type_ = MeasurementType::kNone;
}

}  // namespace NUV_image
