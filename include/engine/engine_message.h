#pragma once

#include <cstdint>

namespace NUV_image {

// What the engine thread is told. All but the last two carry the operation of that name. Only the engine's
// own threads can post these: a host posts a `Command`, whose numbers mean other things.
enum class EngineMessage : std::uint32_t {
  // Cells and what they show.
  kSetLayout = 32770,
  kReportImageAt = 32794,
  kSetSizeMode = 32810,
  kRepaint = 32811,
  kResize = 32812,
  kFitAll = 32817,
  kToggleSingleCell = 32820,
  kLeaveSingleCell = 32821,
  kSubsetOn = 32822,
  kSubsetOff = 32823,
  kToggleMark = 32824,
  kToggleOwnView = 32825,
  kSetScale = 32826,
  kShowInformation = 32827,
  kClearMarks = 32839,
  kClearOwnViews = 32840,

  // Paging.
  kStepForward = 32800,
  kStepBack = 32801,
  kGoLast = 32802,
  kGoFirst = 32803,
  kPageForward = 32804,
  kPageBack = 32805,
  kShowImage = 32806,

  // Rendering.
  kDraw = 32771,
  kOverlay = 32773,
  kCurve = 32774,
  kAnnotation = 32775,
  kDisplayedArea = 32776,
  kShutter = 32777,

  // How the images are presented.
  kWindowFromVoi = 32779,
  kTakeView = 32793,
  kResetView = 32814,
  kReportView = 32815,
  kNotifyDone = 32829,
  kVoisOff = 32830,
  kPalette = 32831,
  kVoisBack = 32836,

  // Questions.
  kQueryView = 32790,
  kQueryImages = 32791,
  kQueryCurrentIndex = 32792,

  // Lens and measurements.
  kMagnifier = 32772,
  kMeasure = 32778,
  kMeasureMpr = 32783,
  kDetachMprMeasurements = 32784,
  kStatisticsSettings = 32786,

  // Reconstructed views.
  kMprView = 32780,
  kMprOblique = 32785,
  kMprSequence = 32849,
  kMprNavigation = 32850,
  kMprScale = 32853,
  kMprStoredView = 32856,

  // Coupled viewers.
  kFusion = 32781,
  kTakeLinkedSet = 32833,
  kLinkedPlanes = 32834,
  kClearPlanes = 32835,
  kTandem = 32852,

  // Exports.
  kVideo = 32782,
  kPrintMatrix = 32816,
  kExportView = 32832,
  kCapture = 32837,
  kCaptureMpr = 32838,
  kPrintJob = 32851,
  kMprSnapshot = 32854,
  kStackCreation = 32855,

  kReady = 32869,
  kStop = 32872,
};

}  // namespace NUV_image
