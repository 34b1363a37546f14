#pragma once

#include <optional>

#include "engine/engine.h"
#include "listener/mouse.h"
#include "listener/mpr/volume_tracks.h"

namespace NUV_image {

// Turns a drag over the MPR views into requests. It keeps its own copy of the values that a drag changes, so
// that no step has to wait for the engine. For the listener thread.
class TgbMPRMouseHandler {
 public:
  // Borrows the engine.
  explicit TgbMPRMouseHandler(TgbImageEngine& engine);

  MouseTool tool() const { return tool_; }
  void SetTool(MouseTool tool) { tool_ = tool; }
  // From the mouse to the point that a line is turned to, when that mouse is over a partner's line.
  void SetPressOffset(platform::Point offset) { press_offset_ = offset; }
  void Press(platform::Point point);
  void Move(platform::Point point);

  // The view whose slab the tools and the wheel act on.
  void SelectView(MprView view);
  // False when that would take the slab out of the volume.
  bool MoveSlab(std::int32_t steps);
  void ApplyTriangulation(const TgbTriangulationPoint& point);
  // As near to a partner's planes as each can get. Lines or targets stay.
  void FollowPoint(const TgbTriangulationPoint& point);
  VolumeTracks& tracks() { return tracks_; }
  // Has the engine take over where the slabs are, and how far the volume reaches.
  void PlaceSlabs(bool with_targets = false);

  // These also ask the engine for it. The zoom counts in the partner's pixels, where there is one.
  void SetZoom(double zoom, bool draw = true);
  void ZoomBy(double factor);
  // With the limits that it had for images. Not drawn yet.
  void TakeOver(const UserZoom& zoom);
  // The engine answers with a zoom, or that of a partner with other pixels does.
  void Fit();
  // At the partner's own size until it tells another.
  void AwaitPartnerZoom();
  // The answer to either. Whatever the user has done since, or the partner's user, counts from there.
  void TakeFittingZoom(double zoom);
  void SetWindow(GreyWindow window, bool announce = true, bool draw = true);
  void SaveState();
  void RestoreState();
  // All but the window, as it first was. A fitting zoom is on its way.
  void StartOver();

  const UserZoom& zoom() const { return zoom_; }
  double GetZoom() const { return zoom_.value(); }
  // Whether it follows from the cells, and isn't the user's choice. A pan changes nothing about that.
  bool HasFittingZoom() const { return fits_; }
  const GreyWindow& GetWindow() const { return window_; }
  // The smallest and the largest value of the volume.
  void SetWindowLimits(const GreyWindow& limits) { limits_ = limits; }
  // Our columns for each of the partner's.
  double GetPartnerScale() const { return tracks_[kSagittalView].scale(); }

 private:
  struct TgbMPRParametersSnapshot {
    UserZoom zoom;
    bool fits = false;
    GreyWindow window;
    ByOrthogonalView<components::Slab> slabs;
  };
  struct Grip {
    MprView view;
    bool at_end_b;
    platform::Point pivot;
  };

  void AwaitZoom();
  void MoveSlabBy(double way);
  GreyWindow Normalised(GreyWindow window) const;
  void GripLine(const MprSight::View& under, platform::Point point);
  void TurnLineTo(platform::Point point);

  TgbImageEngine& engine_;
  TgbEngineDrawMPRObject& views_;
  MouseTool tool_ = MouseTool::kMprZoom;
  MprView selected_ = kAxialView;
  platform::Point last_;
  platform::Point press_offset_;
  std::optional<Grip> grip_;

  UserZoom zoom_;
  bool fits_ = false;
  GreyWindow window_;
  GreyWindow limits_;
  VolumeTracks tracks_;
  TgbMPRParametersSnapshot saved_;
};

}  // namespace NUV_image
