#pragma once

#include "engine/clients/draw_measurement.h"
#include "listener/input.h"

namespace NUV_image {

// Turns the left button, and the commands for measurements, into requests. For the listener thread.
class TgbMeasurementOperationListener {
 public:
  // Borrows the client.
  explicit TgbMeasurementOperationListener(TgbEngineDrawMeasurementObject& client) : client_(client) {}

  void HandleMouse(const Input& input);
  // Whether the command is one of its own.
  bool HandleCommand(const Input& input);
  // No type is chosen afterwards. Only that of a polygon, which is closed where the mouse is, can be kept.
  void Reset(bool keep);

 private:
  void Press(const Input& input);

  TgbEngineDrawMeasurementObject& client_;
  MeasurementType type_ = MeasurementType::kNone;
  bool keeps_type_ = true;
  bool is_down_ = false;
  platform::Point last_;
};

}  // namespace NUV_image
