// What the image view tells a partner, and how it follows one.
#include <cstdlib>

#include "listener/image/image_listener.h"
#include "operation/coupling/matching.h"
#include "operation/coupling/senders.h"

namespace NUV_image {
namespace {

// Of the lParam of `Command::kLinkedPlane`.
constexpr std::uint32_t kIndexBits = 0x00FF'FFFF;

}  // namespace

bool TgbImageOperationListener::HandleCouplingCommand(const Input& input) {
  switch (input.command()) {
    case Command::kSendView:
      SendView(input.window());
      return true;
    case Command::kSendPlanes:
      SendPlanes(input.window());
      return true;
    case Command::kLinkedImageSet:
      engine_.reference_lines().PostClearPlanes();
      return true;
    case Command::kLinkedPlane:
      FollowPlane(input);
      return true;
    case Command::kFollowPartner:
      FollowPartner(input);
      return true;
    case Command::kImageTried:
      FollowAgain();
      return true;
    default:
      return false;
  }
}

void TgbImageOperationListener::SendView(platform::WindowHandle partner) {
  ViewStateRecord record{};
  // First, since it waits until the image has been read.
  const ViewSettings view = engine_.draw().QueryView().value_or(ViewSettings{});
  if (!partner || !TgbTandemDataSender(engine_.images()).FillPlace(MappedIndex(current_index_), record))
    return;
  told_index_ = current_index_;
  following_.reset();  // now this viewer leads
  const platform::RealPoint pan =
      module_.GetLayersFollowImage() ? view.orientation.ToScreen(view.pan) : view.pan;
  record.zoom = view.zoom;
  record.rotation = view.orientation.rotation;
  record.pan_x = platform::Truncate(pan.x);
  record.pan_y = platform::Truncate(pan.y);
  record.flip_vertical = view.orientation.flip_vertical;
  record.flip_horizontal = view.orientation.flip_horizontal;
  record.inverted = view.inverted;
  platform::SendCopyData(partner, Record::kViewState, platform::BytesOf(record));
}

// Lines go one way: a viewer that tells its planes shows none of its partner's, and the reverse.
void TgbImageOperationListener::SendPlanes(platform::WindowHandle partner) {
  if (!partner || StackGeometry(engine_.images()).HasPlanes()) {
    module_.SetPlaneDataLinked(partner != 0);
    engine_.reference_lines().PostClearPlanes();
    engine_.cells().PostRefresh(true);
  }
  engine_.reference_lines().SetShownIn(partner);
  if (partner) module_.SetLinkedPlaneIndex(TgbImagePlaneDataSender(engine_.images()).SendPlaneData(partner));
}

void TgbImageOperationListener::FollowPlane(const Input& input) {
  module_.SetPlaneDataLinked(false);
  const TgbImageInstanceStack& images = engine_.images();
  const TgbLinkedImageSet& set = *module_.GetLinkedImageSet();
  if (!module_.GetReportShownImage() || set.GetCount() == 0 || !StackGeometry(images).HasPlanes() ||
      !TgbTwoStacksGeometryChecker(images).SharesFrameWith(*set.GetPlane(0))) {
    return;
  }
  const std::int32_t first = input.lparam & kIndexBits;
  const auto place = input.lparam & kPageToPlane ? set.Locate(first) : std::nullopt;
  if (place && Follow([this, run = *set.GetPlane(place->run), slice = place->slice](std::int32_t shown) {
        return TgbLinkedStackParallelPlane(engine_.images())
            .FindNearestImage(run, slice, stack_indexes_, shown);
      })) {
    // The planes before it may have made some.
    if (engine_.reference_lines().PostClearPlanes()) engine_.cells().PostRefresh(true);
    return;
  }
  engine_.reference_lines().ShowPlanes(first,
                                       platform::Saturate(std::abs(std::int64_t{input.first_value()})));
  engine_.cells().PostRefresh(true);
}

void TgbImageOperationListener::FollowPartner(const Input& input) {
  constexpr bool kAmongAllImages = true;
  const auto* place = dynamic_cast<const PartnersPlace*>(input.object);
  const platform::Message* next = platform::PeekMessage(Command::kFollowPartner);
  const bool is_overtaken = next && next->object;
  if (!place || is_overtaken) return;

  // A partner that comes back with the same view couldn't go where it was sent, or hasn't moved.
  if (!partners_view_ ||
      !std::ranges::equal(platform::BytesOf(partners_view_->view), platform::BytesOf(place->view)))
    partners_view_ = {place->view, false};
  Follow([this, place = *place](std::int32_t shown) {
    const auto scroll = FindPartner(place, StackGeometry(engine_.images()), stack_indexes_, shown);
    if (!scroll) return -1;
    if (scroll->partners_image && partners_view_ && !std::exchange(partners_view_->was_sent_back, true))
      platform::PostToWindow(module_.GetCellRecordsWindow(), Notice::kShowImage, kAmongAllImages,
                             *scroll->partners_image);
    return scroll->image;
  });
}

bool TgbImageOperationListener::Follow(FindImage find) {
  std::int32_t home = MappedIndex(current_index_);
  const std::int32_t model = following_ ? following_->model : home;
  // During a drag the place that came before may still wait to be found.
  if (following_) home = following_->shown < 0 ? following_->home : following_->shown;
  // At first it draws in any case: the blend waits for the view that came before.
  following_ = {std::move(find), home, model, /*shown=*/-1};
  return FollowAgain();
}

bool TgbImageOperationListener::FollowAgain() {
  if (!following_ || dragging_) return false;
  Following following = *std::exchange(following_, std::nullopt);       // to show an image would end it
  const bool is_loading = StackGeometry(engine_.images()).IsLoading();  // first, since the loader goes on
  const std::int32_t found = following.find(following.model), image = found < 0 ? following.home : found;
  if (!is_loading && found >= 0) following.model = found;
  if (image != std::exchange(following.shown, image)) ShowImage(NearestOnShow(image));
  following_ = std::move(following);
  return found >= 0;
}

void TgbImageOperationListener::RefreshReferenceLines(bool shown, bool draw) {
  TgbEngineReferenceLineObject& lines = engine_.reference_lines();
  if (shown ? lines.RepeatPlanes() : lines.HidePlanes()) engine_.cells().PostRefresh(draw);
}

}  // namespace NUV_image
