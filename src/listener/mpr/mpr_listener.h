#pragma once

#include "listener/mpr/mouse_handler.h"
#include "mpr/triangulation_point.h"
#include "mpr/view_orientation.h"

namespace NUV_image {

// What the user is doing in MPR mode: the mouse tool and its drag, and how the volume lies to a partner's. It
// turns the input of that mode into requests. For the listener thread.
class TgbMPROperationListener {
 public:
  // Borrows the engine.
  explicit TgbMPROperationListener(TgbImageEngine& engine)
      : engine_(engine), module_(engine.images().GetModule()), views_(engine.mpr()), mouse_(engine) {}

  void Handle(const Input& input);
  // Those that need no MPR mode: the questions about the volume, and all that concerns the navigation view.
  // Whether the command is one of them.
  bool HandleAlways(const Input& input);

  // Waits until all images are loaded, and takes their values as the limits of the window.
  GreyWindow SetUpValueRange();
  // For a drag whose release will go elsewhere.
  void CancelDrag();
  // The slabs go at our own pace again, and no farther than our images. False without a partner.
  bool ForgetPartner();
  TgbMPRMouseHandler& mouse() { return mouse_; }

 private:
  // The mouse.
  void HandleMouse(const Input& input);
  void Press(std::uint32_t buttons, platform::Point point);
  void Drag(platform::Point point);
  void Release(platform::Point point);
  void TurnWheel(const Input& input);
  // Takes the oblique view along. A drag leaves that to its release.
  void FinishSlabChange();
  bool MayHover() const;
  void Hover(platform::Point point);
  void FollowPartnerHover(const Input& input);

  // These two answer whether the command is one of their own.
  bool HandleViewCommand(const Input& input);
  bool HandleToolCommand(const Input& input);
  void HandlePartnerCommand(const Input& input);

  void ShowLarge(PlaneCode plane);
  void HandlePoint(const Input& input);
  void Exchange(const PointExchange& exchange);
  void MoveToPoint(const TgbTriangulationPoint& point);
  // From the middle of the partner's images to the middle of ours, in mm. Both may have been shifted since.
  double PartnerOffset(VolumeAxis axis);
  void SetFusionPartner(platform::WindowHandle partner, bool fuses_without);
  void TakePartnerExtent(MprView view, const Input& input);
  // Joined volumes keep step by getting the same mouse. So both begin with the same of all that a drag works
  // on, and a reset takes them back there. The one that `fits` sets the zoom for both.
  void StartOver(bool fits);

  TgbImageEngine& engine_;
  TgbImageInstanceModule& module_;
  TgbEngineDrawMPRObject& views_;
  TgbMPRMouseHandler mouse_;

  MouseTool chosen_tool_ = MouseTool::kMprZoom;
  bool dragging_ = false;
  bool moved_ = false;
  bool slab_waits_ = false;
  bool lines_invite_ = false;  // the last thing done was about lines, whatever the chosen tool
  platform::Point last_point_;
  MovePace drag_pace_;
  MovePace hover_pace_;
  std::pair<std::uint32_t, MouseTool> last_hover_;       // the pivot it found, and the tool it left
  std::array<std::optional<double>, 3> partner_centre_;  // of its images in mm, by axis
};

}  // namespace NUV_image
