#pragma once

#include <optional>

#include "host/viewer.h"

namespace host {

// Carries messages between two viewers, which know each other only as windows. One of them leads: the other
// follows its view, and shows the lines of its images. The first one blends, and sets the pace in MPR mode.
class Coupling {
 public:
  // Fusion is a tandem that also shows the blend.
  enum class Bond { kNone, kTandem, kFusion };

  // Borrows both, which must be attached. `fusion_input` gets the messages of the fusion window.
  Coupling(Viewer& first, Viewer& second, const WindowStyle& style, platform::Window::Procedure fusion_input);

  void LetLead(Viewer& viewer);
  Bond bond() const { return bond_; }
  // For fusion the second viewer must have been given a palette.
  void SetBond(Bond bond);
  bool ShowsLines() const { return shows_lines_; }
  void ShowLines(bool on);

  // What has come to a viewer's own window, and what the user has posted to its listener.
  void Observe(Viewer& viewer, const platform::Message& message);
  void Echo(Viewer& viewer, const platform::Message& posted);
  // Gives all windows one size. `Observe` sees to it for those of the viewers.
  void ShareSize();

  // The window that the viewer's partner is told in; 0 while nothing binds them.
  platform::WindowHandle PartnersInbox(const Viewer& viewer) {
    return bond_ == Bond::kNone ? 0 : PartnerOf(viewer).inbox.handle();
  }
  Viewer& second() { return second_.viewer; }
  Viewer& follower() { return PartnerOf(Leader().viewer).viewer; }
  // Null without fusion.
  HostWindow* fusion_window() { return fusion_window_ ? &*fusion_window_ : nullptr; }
  std::int64_t message_count() const { return first_.inbox.message_count() + second_.inbox.message_count(); }

 private:
  struct Side {
    Viewer& viewer;
    HostWindow inbox;  // for what the other viewer says; its own window also hears the viewer itself
    NUV_image::IMAGE_PLANE_DATA stack{};  // as the last tandem record has described it
  };

  Side& Leader() { return second_leads_ ? second_ : first_; }
  Side& PartnerOf(const Viewer& viewer) { return &viewer == &first_.viewer ? second_ : first_; }

  platform::LParam Deliver(Viewer& receiver, const platform::Message& message);
  bool DeliverRecord(Viewer& receiver, const platform::CopyData& data, platform::WParam wparam);
  // Warns of what speaks against that bond. False for images without a place, which have nothing to share.
  bool Approves(Bond bond);
  void Introduce();
  // Until both have loaded what they can.
  void AwaitSeries();
  void Flush();
  // Fused viewers show all their images, each like the others. Only stacks with the same slices have a grid.
  void ShareGrid(Viewer& viewer);
  void JoinVolumes();
  bool AreJoined();  // as volumes
  // In MPR mode.
  void ShowBlend();
  // Where both get the same mouse, a point of the window has to be the same place in both.
  bool NeedsOneSize();
  void AskForPoint();
  bool IsSharedMouse(const Viewer& viewer, const platform::Message& message) const;
  void AskForView();
  void AskForPictures();
  void AskForPlanes();

  const WindowStyle style_;
  const platform::Window::Procedure fusion_input_;
  Side first_;
  Side second_;
  const platform::Window secondary_{platform::OffScreen{}, {}};  // where the second viewer shows its colours
  std::optional<HostWindow> fusion_window_;

  Bond bond_ = Bond::kNone;
  bool shows_lines_ = false;
  bool second_leads_ = false;
  platform::WParam last_question_ = 0;  // for the leader's point
  // As last chosen for either of them.
  Command mpr_tool_ = Command::kMprZoomTool;
  Command slab_mode_ = Command::kMprSlabMiddle;
};

}  // namespace host
