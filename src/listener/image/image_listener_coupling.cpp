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
    case Command::kSetFusionWindow:
      module_.SetFusionWindow(input.window());
      return true;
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
    default:
      return false;
  }
}

void TgbImageOperationListener::SendView(platform::WindowHandle partner) {
  ViewStateRecord record{};
  if (!partner || !TgbTandemDataSender(engine_.images()).FillPlace(MappedIndex(current_index_), record))
    return;
  told_index_ = current_index_;
  const ViewSettings view = engine_.draw().QueryView().value_or(ViewSettings{});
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
  if (const auto place = input.lparam & kPageToPlane ? set.Locate(first) : std::nullopt) {
    const std::int32_t nearest = TgbLinkedStackParallelPlane(images).FindNearestImage(
        *set.GetPlane(place->run), place->slice, stack_indexes_);
    if (nearest >= 0) return ShowImage(NearestOnShow(nearest));
  }
  engine_.reference_lines().ShowPlanes(first,
                                       platform::Saturate(std::abs(std::int64_t{input.first_value()})));
  engine_.cells().PostRefresh(true);
}

void TgbImageOperationListener::RefreshReferenceLines(bool shown, bool draw) {
  TgbEngineReferenceLineObject& lines = engine_.reference_lines();
  if (shown ? lines.RepeatPlanes() : lines.HidePlanes()) engine_.cells().PostRefresh(draw);
}

}  // namespace NUV_image
