/*
 * Turns requests about the grid, its marks and its own views into messages for the engine thread,
 * one for each call. Nothing is changed here: an operation finds its cells when its turn comes,
 * after those posted earlier. Where the caller can choose whether to paint, `draw` goes beside the
 * message's own data and not in it.
 */
#pragma once

#include "engine/clients/client.h"
#include "export/paper.h"
#include "operation/layout.h"

namespace NUV_image {

// Requests about the grid of cells. Points are the window's.
class TgbEngineShowMatrixObject : public TgbEngineObjectBasis {
 public:
  using TgbEngineObjectBasis::TgbEngineObjectBasis;
  using Point = platform::Point;

  bool SetMatrix(std::int32_t columns, std::int32_t rows, bool draw) {
    return Post<EngineMessage::kSetLayout>({columns, rows}, draw);
  }
  bool PostResize(const platform::Rect& rect, bool draw) {
    return Post<EngineMessage::kResize>({rect}, draw);
  }
  bool SetPresentationScale(double scale) { return Post<EngineMessage::kSetScale>({scale}); }

  bool PostRefresh(bool draw) { return Post<EngineMessage::kRepaint>({}, draw); }
  // Posts `kFitAll`, which is a message of its own and not a `kRepaint`.
  bool PostRefreshAll(bool draw) { return Post<EngineMessage::kFitAll>({}, draw); }
  bool PostDicomInfoLayer(bool visible) { return Post<EngineMessage::kShowInformation>({visible}); }
  bool PostCellDoubleClick(Point point) { return Post<EngineMessage::kToggleSingleCell>({point}); }
  bool PostCellImage(std::int32_t token, Point point) {
    return Post<EngineMessage::kReportImageAt>({token, point});
  }

  bool PostToggleMarkAt(Point point) { return Post<EngineMessage::kToggleMark>({point}); }
  bool PostClearMarks() { return Post<EngineMessage::kClearMarks>(); }
  bool PostSubsetOn() { return Post<EngineMessage::kSubsetOn>(); }
  bool PostSubsetOff() { return Post<EngineMessage::kSubsetOff>(); }

  bool PostToggleIndependentViewAt(Point point) { return Post<EngineMessage::kToggleOwnView>({point}); }
  bool PostClearIndependentViews(bool draw) { return Post<EngineMessage::kClearOwnViews>({}, draw); }

  // It takes `Setting()`, not the engine's `OwnSetting()`, which alone puts in the host's window
  // while the clients are detached.
  bool PostPrintMatrix(std::string printer_name = "", std::int32_t copies = 1) {
    return PostJob<EngineMessage::kPrintMatrix>(Setting(), {copies, std::move(printer_name)});
  }
};

}  // namespace NUV_image
