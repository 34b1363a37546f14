#pragma once

#include <algorithm>

#include "engine/engine.h"
#include "listener/mouse.h"

namespace NUV_image {

// Turns a drag over the image view into requests. It keeps its own copy of the values that a drag changes, so
// that no step has to wait for the engine. For the listener thread.
class TgbMouseHandler {
 public:
  // Borrows both, and asks the engine for the view.
  TgbMouseHandler(TgbImageEngine& engine, TgbImageInstanceModule& module);

  // `stack_index` is the image whose range of values sets the pace of the window tool.
  void BeginDrag(MouseTool tool, platform::Point point, std::int32_t stack_index);
  MouseTool tool() const { return tool_; }
  // False when the tool has asked for nothing that draws.
  bool Move(platform::Point point);

  // These also ask the engine for it. The zoom is held within the limits.
  bool SetZoom(double zoom);
  bool TakeOver(const UserZoom& zoom);
  bool SetWindow(GreyWindow window);

  const UserZoom& zoom() const { return zoom_; }
  double GetZoom() const { return zoom_.value(); }
  const GreyWindow& GetWindow() const { return window_; }
  // Takes zoom and window from the engine, after something else has changed them.
  void Reload();

  // The limit holds on the screen, where the scale of the grid comes on top. That may have changed since.
  double MaxZoom() const { return zoom_.Greatest(module_.GetCommonZoom()); }
  bool HasTooLargeZoom() const { return GetZoom() > MaxZoom(); }

  // Where paging stands. It goes no further than the last image that can lead: a grid stays full.
  std::int32_t GetIndex() const { return platform::Truncate(index_); }
  void SetIndex(std::int32_t index) { index_ = std::min(index, last_index_); }
  void SetLastIndex(std::int32_t index) { last_index_ = index; }
  void SetImageCount(std::int32_t count) { image_count_ = count; }

 private:
  // `down` and `right` are the mouse's way as fractions of the view.
  bool DragZoom(double down);
  bool DragWindow(double right, double down);
  bool DragPage(double down);
  bool DragSharpening(double down);
  bool SlicesRunBackwards() const;

  TgbImageEngine& engine_;
  TgbImageInstanceModule& module_;
  MouseTool tool_ = MouseTool::kZoom;
  platform::Point last_;

  UserZoom zoom_;
  GreyWindow window_{2, 1};
  double value_range_ = 0;
  double index_ = 0;
  std::int32_t last_index_ = 0;
  std::int32_t image_count_ = 0;
};

}  // namespace NUV_image
