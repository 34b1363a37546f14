#include "operation/coupling/matching.h"

#include <algorithm>
#include <vector>

#include "operation/coupling/linked_set.h"

namespace NUV_image {
namespace {

constexpr double kUnshiftedPixels = 0.5;
// In slices: so that a place exactly on an image isn't taken for the one before it.
constexpr double kSliceTolerance = 0.02;
// In mm. An image that is farther away, across a gap or beyond the end of the stack, doesn't show the place.
constexpr double kFarthestImage = 10;

// A stack as its records tell it.
struct Course {
  PatientVector PlaceShown(const ViewStateRecord& view) const {
    const PatientVector normal = first.Normal();
    const double rise = Dot(step, normal);
    const double way = view.extent * (1.0 * view.image_index / view.image_count - 0.5);
    const double height = view.centre + (rise < 0 ? -way : way) - Dot(first.Centre(), normal);
    // The images of a tilted gantry don't follow each other along their normal.
    return first.Centre() + (rise == 0 ? normal * height : step * (height / rise));
  }

  ImageRectangle first;
  PatientVector step;
};

struct Neighbour {
  std::int32_t index;
  double ahead;  // the way from that image to the place, in mm, as the stack runs
};

// Those of the images that are parallel to the partner's. `sense` is -1 for a stack that runs against its
// normal.
std::vector<Neighbour> NeighboursOf(PatientVector place, const ImageRectangle& partner,
                                    const StackGeometry& own, std::span<const std::int32_t> images,
                                    double sense) {
  std::vector<Neighbour> neighbours;
  for (const std::int32_t index : images) {
    const auto image = own.RectangleOf(index);
    if (image && image->IsParallelTo(partner))
      neighbours.push_back({index, Dot(place - image->Centre(), image->Normal()) * sense});
  }
  return neighbours;
}

// In an even stack an image stands for all that lies between it and the next one.
double UsualDistance(double spacing) { return spacing * (0.5 - kSliceTolerance); }

// Of several images at one place it is the one with that number.
Neighbour FindNearest(const std::vector<Neighbour>& neighbours, double usual, std::int32_t number) {
  return *std::ranges::min_element(neighbours, {}, [=](const Neighbour& one) {
    return std::pair(std::abs(one.ahead - usual), std::abs(std::int64_t{one.index} - number));
  });
}

}  // namespace

bool TgbTwoStacksGeometryChecker::SharesFrameWith(const IMAGE_PLANE_DATA& partner) const {
  const std::string_view ours = image_set().frameOfReferenceUID();
  const std::string_view theirs = TextOf(partner.frame_of_reference_uid);
  return ours.empty() || theirs.empty() || ours == theirs;
}

bool TgbTwoStacksGeometryChecker::IsOtherHalfOfHybrid(const TandemRecord& partner) const {
  const std::string& study = image_set().hybridInfo().hybridValue;
  return !SharesFrameWith(partner.stack) && !study.empty() && study == TextOf(partner.hybrid_value);
}

platform::RealPoint TgbTwoStacksGeometryChecker::ComputeShift(const IMAGE_PLANE_DATA& partner,
                                                              bool of_volumes) const {
  const auto ours = RectangleOf(0);
  const ImageRectangle theirs = ImageRectangle::Of(partner);
  if (!ours || !(theirs.width > 0 && theirs.height > 0) || !ours->IsParallelTo(theirs)) return {};

  // Stacks that are angled against each other can only meet in one place: in the middle of the partner's.
  TgbLinkedStackImagePlaneData stack;
  stack.SetPlaneData(partner);
  PatientVector gap = ours->Centre() - theirs.Centre() - partner.step * ((stack.GetSliceCount() - 1) / 2.0);
  const double rise = Dot(Step(), ours->Normal());
  if (of_volumes) {
    gap = gap + Step() * ((image_set().Count() - 1) / 2.0);
  } else if (rise != 0) {
    // What paging makes up for is no shift.
    gap = gap - Step() * (Dot(gap, ours->Normal()) / rise);
  }

  const auto along = [&](PatientVector direction, double spacing) {
    const double way = Dot(gap, direction);
    return std::abs(way) > kUnshiftedPixels * spacing ? way : 0;
  };
  return {along(ours->row, module().GetColumnSpacing()), along(ours->column, module().GetRowSpacing())};
}

std::int32_t TgbLinkedStackParallelPlane::FindNearestImage(const IMAGE_PLANE_DATA& run, std::int32_t slice,
                                                           std::span<const std::int32_t> on_show) const {
  const ImageRectangle wanted = ImageRectangle::Of(run, slice);
  std::int32_t nearest = -1;
  double least = module().GetWidthMm() - module().GetColumnSpacing();
  for (const std::int32_t index : on_show) {
    const auto image = RectangleOf(index);
    if (!image || !image->IsParallelTo(wanted)) continue;
    if (const double distance = Length(image->Centre() - wanted.Centre()); distance < least) {
      least = distance;
      nearest = index;
    }
  }
  return nearest;
}

std::optional<TandemScroll> FollowPartner(const ViewStateRecord& partner,
                                          const std::optional<IMAGE_PLANE_DATA>& partners_stack,
                                          const StackGeometry& own, std::span<const std::int32_t> on_show) {
  const auto first = own.RectangleOf(0);
  if (!first || partner.image_count < 1) return std::nullopt;
  const Course ours{*first, own.Step()},
      theirs = partners_stack ? Course{ImageRectangle::Of(*partners_stack), partners_stack->step} : ours;
  const PatientVector place = theirs.PlaceShown(partner);
  if (!std::isfinite(Length(place))) return std::nullopt;

  const double rise = Dot(ours.step, first->Normal()), sense = rise < 0 ? -1 : 1;
  const std::vector<Neighbour> neighbours = NeighboursOf(place, theirs.first, own, on_show, sense);
  if (neighbours.empty()) return std::nullopt;
  const bool shows_all = std::ssize(on_show) == own.image_set().Count();
  const double spacing = shows_all && own.IsEven() ? std::abs(rise) : 0, usual = UsualDistance(spacing);
  const Neighbour nearest = FindNearest(neighbours, usual, partner.image_index);
  const auto is_ahead = [](const Neighbour& one) { return one.ahead > 0; };
  const bool is_outside =
      std::ranges::all_of(neighbours, is_ahead) || std::ranges::none_of(neighbours, is_ahead);
  // An uneven partner doesn't tell where its other images are.
  const bool can_send_back = is_outside && shows_all && partner.extent > 0;
  const bool has_place = spacing > 0 && (!is_outside || std::abs(nearest.ahead - usual) <= spacing / 2);
  const bool is_near = std::abs(nearest.ahead) <= kFarthestImage && (spacing == 0 || !can_send_back);
  if (has_place || is_near) return TandemScroll{nearest.index, {}};

  const double end = nearest.ahead > 0 ? spacing / 2 : 0;
  const double stride = Dot(theirs.step, own.RectangleOf(nearest.index)->Normal()) * sense;
  const std::int32_t back =
      platform::Truncate(partner.image_index + (end - nearest.ahead) / stride + kSliceTolerance);
  if (!can_send_back || back < 0 || back >= partner.image_count) return std::nullopt;
  return TandemScroll{nearest.index, back};
}

}  // namespace NUV_image
