/*
 * Sends measurement commands to the MPR views while they are set, and to the images otherwise,
 * with one gesture state shared by both ways.
 */
#pragma once

#include "engine/clients/client.h"
#include "operation/tools/measuring.h"

namespace NUV_image {

// The listener's requests for the measurements of what is shown.
class TgbEngineDrawMeasurementObject : public TgbEngineObjectBasis {
 public:
  using TgbEngineObjectBasis::TgbEngineObjectBasis;

  // Borrows them while the viewer is in MPR mode; otherwise null.
  void SetSource(TgbDrawMPRControl* views) {
    TgbDrawMPRControl* before = std::exchange(views_, views);
    // Only when MPR mode ends: going from one set of views to another posts no detach.
    if (before && !views) Post<EngineMessage::kDetachMprMeasurements>({*before});
    if (views) Request(measuring::Report{});
  }

  // The index of the command's alternative goes along as the sub-kind, so that a running operation
  // can tell what kind of command waits behind it.
  bool Request(const MeasurementCommand& command) {
    return views_ ? Post<EngineMessage::kMeasureMpr>({gesture_, command, *views_}, true, command.index())
                  : Post<EngineMessage::kMeasure>({gesture_, command}, true, command.index());
  }
  bool PostMeasurementText(const std::u16string& text) { return Request(measuring::SetText{text}); }
  bool PostMeasurementCommand(double length, const std::u16string& unit) {
    return Request(measuring::Calibrate{length, unit});
  }
  bool PostMeasurementRecord(const StatisticsRecord& record) {
    return Post<EngineMessage::kStatisticsSettings>({record, views_});
  }

 private:
  TgbDrawMPRControl* views_ = nullptr;
  MeasurementGesture gesture_;
};

}  // namespace NUV_image
