#include "host/coupling.h"

#include <algorithm>
#include <cmath>

#include "host/failure.h"

namespace host {
namespace {

using namespace platform;
using enum Command;

constexpr Notice kViewChanges[] = {Notice::kCurrentImage,   Notice::kZoom,         Notice::kPan,
                                   Notice::kFlipHorizontal, Notice::kFlipVertical, Notice::kRotation,
                                   Notice::kInverted};
constexpr Command kMprTools[] = {kMprZoomTool,     kMprWindowTool,    kMprPanTool,   kMprPointTool,
                                 kMprPositionTool, kMprThicknessTool, kMprFusionTool};
constexpr Command kSlabModes[] = {kMprSlabMiddle, kMprSlabMinimum, kMprSlabMean, kMprSlabMaximum};
constexpr Command kCellChanges[] = {kSetLayout, kSubsetOn};
constexpr Command kMprLayouts[] = {kMprShowAxial, kMprShowCoronal, kMprShowSagittal,
                                   kMprShowAll,   kMprFit,         kReset};

bool IsOneOf(const Message& message, const auto& numbers) {
  return std::ranges::any_of(numbers, [&](auto number) { return message.Is(number); });
}

double Dot(NUV_image::PatientVector a, NUV_image::PatientVector b) {
  return a.x * b.x + a.y * b.y + a.z * b.z;
}

// Whether images of the same number lie on one level. Of uneven stacks, which have no depth, nobody knows.
bool HaveSameSlices(const NUV_image::IMAGE_PLANE_DATA& a, const NUV_image::IMAGE_PLANE_DATA& b) {
  const auto count = [](const auto& stack) {
    return std::round(stack.depth / std::sqrt(Dot(stack.step, stack.step)));
  };
  const auto are_level = [&](double image) {
    // In slices.
    const auto level = [&](const auto& stack) {
      return (Dot(stack.corner, a.step) + image * Dot(stack.step, a.step)) / Dot(a.step, a.step);
    };
    return std::abs(level(a) - level(b)) < 0.5;
  };
  return count(a) > 0 && count(a) == count(b) && are_level(0) && are_level(count(a) - 1);
}

// Zeros before the viewer has told it.
template <typename T>
T LastTold(Viewer& viewer, Record kind) {
  const auto* record = viewer.window().LastRecord(kind);
  return record ? ByteCursor(*record).Read<T>().value_or(T{}) : T{};
}

double RowSpacingOf(Viewer& viewer) {
  const double spacing = LastTold<NUV_image::SpacingsRecord>(viewer, Record::kSpacings).spacing[1];
  return spacing > 0 ? spacing : 1;
}

// How wide a pixel is for its height.
double PixelShapeOf(Viewer& viewer) {
  const double width = LastTold<NUV_image::SpacingsRecord>(viewer, Record::kSpacings).spacing[0];
  return width > 0 ? width / RowSpacingOf(viewer) : 1;
}

bool HaveLikePixels(Viewer& first, Viewer& second) {
  constexpr double kSameShape = 0.001;
  return std::abs(PixelShapeOf(first) / PixelShapeOf(second) - 1) < kSameShape;
}

NUV_image::IMAGE_PLANE_DATA PlanesOf(Viewer& viewer) {
  return LastTold<NUV_image::IMAGE_PLANE_DATA>(viewer, Record::kPlanes);
}

bool AreTurnedAlike(Viewer& first, Viewer& second) {
  constexpr double kSameDirection = 0.9998;  // to about a degree
  const auto a = PlanesOf(first), b = PlanesOf(second);
  return Dot(a.row, b.row) > kSameDirection && Dot(a.column, b.column) > kSameDirection;
}

// What the user must know of a bond; empty when that is nothing.
std::string DoubtOf(Coupling::Bond bond, Viewer& first, Viewer& second) {
  const std::string unrelated = WhyUnrelated(first.series().origin, second.series().origin);
  if (!unrelated.empty() || bond != Coupling::Bond::kFusion) return unrelated;
  if (!AreTurnedAlike(first, second)) return "images that are turned otherwise";
  return HaveLikePixels(first, second) ? "" : "images with pixels of other proportions";
}

// Empty when two volumes can be kept at one place.
std::string WhyNotJoined(Viewer& first, Viewer& second) {
  for (Viewer* viewer : {&first, &second}) {
    if (!viewer->window().LastNotice(Notice::kMprAllowed).lparam)
      return viewer->series().name + " makes no volume";
  }
  if (!AreTurnedAlike(first, second)) return "their images are turned otherwise";
  // A zoom counts pixels, in two views their width and in one their height.
  return HaveLikePixels(first, second) ? "" : "their pixels have other proportions";
}

}  // namespace

Coupling::Coupling(Viewer& first, Viewer& second, const WindowStyle& style, Window::Procedure fusion_input)
    : style_(style),
      fusion_input_(std::move(fusion_input)),
      first_{first,
             {{{}, false, style.trace}, "", std::bind_front(&Coupling::Deliver, this, std::ref(first))}},
      second_{second,
              {{{}, false, style.trace}, "", std::bind_front(&Coupling::Deliver, this, std::ref(second))}} {
  for (Viewer* viewer : {&first, &second}) {
    viewer->Tell(kSendSpacings, 0, viewer->window().handle());
    viewer->Tell(kSendPlanes, 0, viewer->window().handle());
    viewer->Tell(kSendPlanes, 0, 0);
  }
}

void Coupling::LetLead(Viewer& viewer) {
  if (&viewer == &Leader().viewer) return;
  second_leads_ = !second_leads_;
  if (shows_lines_) AskForPlanes();
}

void Coupling::SetBond(Bond bond) {
  if (bond > bond_ && !Approves(bond)) return;
  if (bond == Bond::kFusion) AwaitSeries();
  const bool stay_joined = AreJoined() && bond != Bond::kNone;
  bond_ = bond;
  fusion_window_.reset();
  if (bond == Bond::kFusion) {
    const Size size = Leader().viewer.window().size();
    const std::string doubt = DoubtOf(bond, first_.viewer, second_.viewer);
    fusion_window_.emplace(WindowStyle{size, style_.on_screen},
                           doubt.empty() ? "Fusion" : "Fusion of " + doubt, fusion_input_);
    ShareSize();
  }
  if (stay_joined) {
    ShowBlend();
    return Introduce();
  }
  if (bond != Bond::kNone) {
    if (Leader().viewer.IsInMpr()) return JoinVolumes();
    follower().Tell(kMprMode, 0, false);
    follower().Flush();
  }

  if (fusion_window_) {
    // Only a command of MPR mode switches fusion on. The next one leaves that mode again.
    first_.viewer.Tell(kMprFusionPartner, true, 0);
    first_.viewer.Tell(kSetFusionWindow, 0, fusion_window_->handle());
    first_.viewer.Flush();
  }
  Introduce();
  ShareGrid(Leader().viewer);
  AskForView();
}

bool Coupling::Approves(Bond bond) {
  Flush();  // they may not have told yet where their images lie
  for (Side* side : {&first_, &second_}) {
    if (PlanesOf(side->viewer).width > 0) continue;
    Warn("These images aren't coupled: " + side->viewer.series().name + " doesn't say where its images lie.");
    return false;
  }
  const std::string doubt = DoubtOf(bond, first_.viewer, second_.viewer);
  if (!doubt.empty()) Warn((bond == Bond::kFusion ? "fusion of " : "tandem of ") + doubt);
  return true;
}

void Coupling::ShowLines(bool on) {
  shows_lines_ = on;
  if (on) return AskForPlanes();
  for (Side* side : {&first_, &second_}) side->viewer.Tell(kSendPlanes, 0, 0);
}

void Coupling::Introduce() {
  const auto colours = [](Side& side) { return side.viewer.LastPosted(kSetPartner).value_or(0); };
  first_.viewer.Tell(kSetPartner, PartnersInbox(first_.viewer), colours(first_));
  first_.viewer.Tell(kRedraw);
  Flush();  // the second is to tell where its images lie once it has shifted them
  second_.viewer.Tell(kSetPartner, PartnersInbox(second_.viewer),
                      fusion_window_ ? secondary_.handle() : colours(second_));
  second_.viewer.Tell(kRedraw);
  Flush();  // only then each knows where the other's images lie, and whom to answer
}

void Coupling::ShareGrid(Viewer& viewer) {
  if (!fusion_window_) return;
  // To fill its cells, a new grid may go back. A subset goes to its first image.
  const std::int32_t image = viewer.window().LastNotice(Notice::kCurrentImage).wparam;
  viewer.Flush();
  NUV_image::IImageProcessing& engine = viewer.engine();
  const bool hides_images = engine.GetImageCount() < viewer.series().size();
  const LParam its_grid = PackWords(engine.GetSharedValue1(), engine.GetSharedValue2());
  const LParam grid = HaveSameSlices(first_.stack, second_.stack) ? its_grid : PackWords(1, 1);
  for (Side* side : {&first_, &second_}) {
    side->viewer.Tell(kSubsetOff);
    side->viewer.Tell(kClearOwnViews);
    side->viewer.Tell(kSetLayout, 0, grid);
  }
  if (hides_images || grid != its_grid) viewer.Tell(kShowImage, /*among all images*/ true, image);
  AskForPictures();
}

void Coupling::JoinVolumes() {
  AwaitSeries();
  Flush();
  if (const std::string why = WhyNotJoined(first_.viewer, second_.viewer); !why.empty()) {
    Warn("These volumes aren't joined: " + why + ".");
    return SetBond(Bond::kNone);
  }
  ShareSize();
  second_.viewer.Tell(kMprMode, 0, true);
  for (Side* side : {&first_, &second_}) {
    side->viewer.Tell(mpr_tool_);
    side->viewer.Tell(slab_mode_, 0, side->viewer.window().handle());
  }
  ShowBlend();
  first_.viewer.Tell(kMprFusionPartner, 0, second_.inbox.handle());
  Flush();  // each has to be in MPR mode before it hears of the other
  Introduce();
  AskForPoint();
}

bool Coupling::AreJoined() {
  return bond_ != Bond::kNone && first_.viewer.IsInMpr() && second_.viewer.IsInMpr();
}

void Coupling::ShowBlend() {
  first_.viewer.Tell(kMprFusionWindow, 0, fusion_window_ ? fusion_window_->handle() : 0);
}

void Coupling::AwaitSeries() {
  for (Side* side : {&first_, &second_}) side->viewer.AwaitProgress(side->viewer.series().size());
}

void Coupling::Flush() {
  for (Side* side : {&first_, &second_}) side->viewer.Flush();
}

// In a fused grid they share the double click.
bool Coupling::NeedsOneSize() { return fusion_window_ || AreJoined(); }

// That of the window with the keys, since it is the one that a user resizes; else the leader's. Were it the
// one that changed last, late answers would fight a drag.
void Coupling::ShareSize() {
  std::vector<HostWindow*> windows{&Leader().viewer.window(), &follower().window()};
  if (fusion_window_) windows.push_back(&*fusion_window_);
  const auto focused = std::ranges::find_if(windows, &HostWindow::HasFocus);
  const HostWindow* const resized = focused == windows.end() ? windows.front() : *focused;
  const Size size = resized->size();
  for (HostWindow* window : windows) {
    // That one may have gone on meanwhile.
    if (window != resized && window->size() != size) window->Resize(size);
  }
}

void Coupling::AskForPoint() {
  Viewer& leader = Leader().viewer;
  leader.Tell(kTriangulationPoint, ++last_question_, PartnerOf(leader).inbox.handle());
}

// The question would end MPR mode.
void Coupling::AskForView() {
  Viewer& leader = Leader().viewer;
  if (bond_ != Bond::kNone && !leader.IsInMpr()) leader.Tell(kSendView, 0, PartnerOf(leader).inbox.handle());
}

// The second may have sent them before the first had the cells for them.
void Coupling::AskForPictures() {
  if (!fusion_window_) return;
  first_.viewer.Flush();
  second_.viewer.Tell(kRedraw);
}

void Coupling::AskForPlanes() {
  Viewer& leader = Leader().viewer;
  leader.Tell(kSendPlanes, 0, PartnerOf(leader).inbox.handle());
  leader.Tell(kRedraw);
}

void Coupling::Observe(Viewer& viewer, const Message& message) {
  if (message.Is(WM_SIZE) && NeedsOneSize()) ShareSize();
  if (&viewer != &Leader().viewer) return;

  if (IsOneOf(message, kViewChanges)) AskForView();

  if (!shows_lines_) return;
  // MPR mode passes over the question, and ends with a new layout.
  if (message.Is(Notice::kLayout)) AskForPlanes();
  if (message.Is(Notice::kShownRange)) follower().Tell(kLinkedPlane, message.wparam, message.lparam);
  if (message.Is(WM_COPYDATA) && Record{LowWord(CopyData::Of(message).kind)} == Record::kPlanes)
    follower().Hand(Record::kPlanes, CopyData::Of(message).bytes);
}

// In MPR mode the two keep step by getting the same input. Where ends, spacings or rounding would part them,
// the follower then goes to the leader's point.
void Coupling::Echo(Viewer& viewer, const Message& posted) {
  if (IsOneOf(posted, kMprTools)) mpr_tool_ = Command{posted.number};
  if (IsOneOf(posted, kSlabModes)) slab_mode_ = Command{posted.number};
  if (bond_ == Bond::kNone) return;
  Viewer& partner = PartnerOf(viewer).viewer;
  if (posted.Is(kMprMode) && posted.lparam && !partner.IsInMpr()) return JoinVolumes();
  if (posted.Is(kNavigationPick)) return AskForPoint();
  if (posted.Is(kSetPartner)) return Introduce();  // the colours of a fused viewer belong elsewhere
  // What ends the mode of one ends the other's, which then has a zoom of its own.
  if (partner.IsInMpr() && ChoosesMpr(Command{posted.number}, posted.lparam) == false) {
    partner.Tell(kMprMode, 0, false);
    partner.Flush();
    ShareGrid(viewer);
    return AskForView();
  }

  if (IsOneOf(posted, kCellChanges)) return ShareGrid(viewer);
  if (posted.Is(kToggleOwnView) && fusion_window_) viewer.Tell(kClearOwnViews);
  if (!partner.IsInMpr() && !(posted.Is(WM_LBUTTONDBLCLK) && fusion_window_)) return;

  if (IsOneOf(posted, kSlabModes)) {
    partner.Tell(posted.number, 0, partner.window().handle());
  } else if (IsOneOf(posted, kMprTools) || IsOneOf(posted, kMprLayouts) || IsSharedMouse(viewer, posted)) {
    if (posted.wparam & kLeftButton) partner.GiveMouseToView();
    partner.Tell(posted.number, posted.wparam, posted.lparam);
    if (!posted.Is(WM_MOUSEMOVE)) AskForPoint();
  }
}

// All but what a lens or a measurement takes, and what changes the window of greys. The engines tell each
// other where the mouse hovers.
bool Coupling::IsSharedMouse(const Viewer& viewer, const Message& message) const {
  if (message.number < WM_MOUSEMOVE || message.number > WM_MOUSEWHEEL) return false;
  if (message.Is(WM_LBUTTONDBLCLK)) return !viewer.IsOn(kMeasurementMode);
  const WParam buttons = message.wparam & (kLeftButton | kRightButton | kMiddleButton);
  if (buttons == kLeftButton)
    return mpr_tool_ != kMprWindowTool && !viewer.IsOn(kMeasurementMode) && !viewer.IsOn(kMagnifierMode);
  return buttons != kMiddleButton && (buttons || !message.Is(WM_MOUSEMOVE));
}

LParam Coupling::Deliver(Viewer& receiver, const Message& message) {
  if (message.Is(WM_COPYDATA)) return DeliverRecord(receiver, CopyData::Of(message), message.wparam);
  if (!message.Is(Notice::kShowImage) && !receiver.IsInMpr()) return 0;
  return receiver.Tell(message.number, message.wparam, message.lparam);
}

bool Coupling::DeliverRecord(Viewer& receiver, const CopyData& data, WParam wparam) {
  const Record kind{LowWord(data.kind)};
  if (auto view = ByteCursor(data.bytes).Read<NUV_image::ViewStateRecord>();
      view && kind == Record::kViewState) {
    // Each keeps its own inversion: a PET is usually read dark on white, and a CT never.
    if (fusion_window_) view->inverted = receiver.window().LastNotice(Notice::kInverted).lparam;
    // A zoom and a pan lead to one place only where a millimetre is as long in both.
    Viewer& sender = PartnerOf(receiver).viewer;
    view->zoom *= RowSpacingOf(receiver) / RowSpacingOf(sender);
    // The engine tells the pan as the window sees it, where a turned image has its rows upright.
    auto& along_rows = std::remainder(view->rotation, 180) == 0 ? view->pan_x : view->pan_y;
    along_rows = std::lround(along_rows * PixelShapeOf(sender) / PixelShapeOf(receiver));
    return receiver.Hand(kind, BytesOf(*view));
  }
  if (auto tandem = ByteCursor(data.bytes).Read<NUV_image::TandemRecord>();
      tandem && kind == Record::kTandem) {
    PartnerOf(receiver).stack = tandem->stack;
    // Only the second shifts its images to meet the other's. The first just learns where those lie.
    if (&receiver == &first_.viewer) {
      tandem->stack.width = -tandem->stack.width;
      tandem->hybrid_value[0] = '\0';
    }
    return receiver.Hand(kind, BytesOf(*tandem)) && receiver.Tell(kRedraw);
  }
  // A late answer would take the follower back.
  if (kind == Record::kTriangulationPoint && wparam && wparam != last_question_) return true;
  return receiver.Hand(data.kind, data.bytes, wparam);
}

}  // namespace host
