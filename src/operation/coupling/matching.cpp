#include "operation/coupling/matching.h"

#include <algorithm>
#include <vector>

#include "operation/coupling/linked_set.h"

namespace NUV_image {
namespace {

constexpr double kUnshiftedPixels = 0.5;
// In mm: so that images don't waver for what rounding does to their places.
constexpr double kShiftStep = 0.001;
// In slices: so that a place exactly at an end isn't taken for one beyond it.
constexpr double kSliceTolerance = 0.02;
// In mm: what rounding does to the place that several images share.
constexpr double kSamePlace = 0.001;
// As seen from the image on show, one that lies beyond the place counts as so much farther from it. Otherwise
// rounding would decide half way between two images: partners would page each other on, and leave images out.
// No usual distance of slices is divided in this ratio.
constexpr double kFarSide = 1.09;
// In mm. An image that is farther away, across a gap or beyond the end of the stack, doesn't show the place.
constexpr double kFarthestImage = 10;

ImageRectangle FirstImageOf(const IMAGE_PLANE_DATA& partner) {
  ImageRectangle image = ImageRectangle::Of(partner);
  image.width = std::abs(image.width);
  return image;
}

// The host gives a negative width to the one that shifts its images. That has learnt only how our first image
// is turned.
bool HasShiftedToMeet(const ImageRectangle& first, const IMAGE_PLANE_DATA& partner) {
  return partner.width < 0 && first.IsParallelTo(FirstImageOf(partner));
}

// A stack as its records tell it.
struct Course {
  // Where the line through the middles of its images meets the plane through `point`. The images of a tilted
  // gantry don't follow each other along their normal.
  PatientVector MiddleIn(PatientVector point, PatientVector normal) const {
    const double height = Dot(point - first.Centre(), normal), rise = Dot(step, normal);
    return first.Centre() + (rise == 0 ? normal * height : step * (height / rise));
  }

  PatientVector MiddleOf(const ViewStateRecord& view) const {
    const PatientVector normal = first.Normal();
    const double way = view.extent * (1.0 * view.image_index / view.image_count - 0.5);
    return MiddleIn(normal * (view.centre + (Dot(step, normal) < 0 ? -way : way)), normal);
  }

  // In steps from the first image.
  double SliceAt(PatientVector point) const {
    const PatientVector normal = first.Normal();
    const double rise = Dot(step, normal);
    return rise == 0 ? 0 : Dot(point - first.Centre(), normal) / rise;
  }

  ImageRectangle first;
  PatientVector step;
};

ViewOrientation OrientationOf(const ViewStateRecord& view) {
  return {view.rotation, view.flip_horizontal != 0, view.flip_vertical != 0};
}

// How much farther a pixel of the screen goes along a row than down a column: pixels are shown square,
// whatever their spacings.
double StretchOf(const TgbImageInstanceModule& images) {
  const double width = images.GetColumnSpacing() * images.GetPixelAspect(), height = images.GetRowSpacing();
  return width > 0 && height > 0 ? width / height : 1;
}

// In pixels down the screen.
PatientVector PanOf(const ViewStateRecord& view, const ImageRectangle& image, double stretch) {
  const platform::RealPoint pan = OrientationOf(view).ToImage({1.0 * view.pan_x, 1.0 * view.pan_y});
  return image.row * (pan.x * stretch) + image.column * pan.y;
}

using Rectangles = std::vector<std::optional<ImageRectangle>>;

struct Neighbour {
  std::int32_t index;
  double ahead;  // the way from that image to the place, in mm, as the stack runs
  PatientVector normal;
  double aside = 0;  // how far the place lies beside that way
};

// Those of the images that are parallel to the partner's. `sense` is -1 for a stack that runs against its
// normal.
std::vector<Neighbour> NeighboursOf(PatientVector place, const ImageRectangle& partner,
                                    const Rectangles& stack, std::span<const std::int32_t> images,
                                    double sense) {
  std::vector<Neighbour> neighbours;
  for (const std::int32_t index : images) {
    const auto& image = stack[index];
    if (image && image->IsParallelTo(partner))
      neighbours.push_back({index, Dot(place - image->Centre(), image->Normal()) * sense, image->Normal()});
  }
  return neighbours;
}

bool LiesOutside(const std::vector<Neighbour>& neighbours) {
  const auto is_ahead = [](const Neighbour& one) { return one.ahead > 0; };
  return std::ranges::all_of(neighbours, is_ahead) || std::ranges::none_of(neighbours, is_ahead);
}

bool AreLevel(const std::optional<ImageRectangle>& a, const std::optional<ImageRectangle>& b) {
  return a && b && a->IsTurnedLike(*b) && std::abs(Dot(a->Centre() - b->Centre(), a->Normal())) < kSamePlace;
}

// Several images may lie at one height, such as one for each b-value of a diffusion. Answers how many of them
// come before that one.
std::int32_t RankOf(std::int32_t index, const Rectangles& stack) {
  return std::count_if(stack.begin(), stack.begin() + std::max(index, 0),
                       [&](const auto& other) { return AreLevel(stack[index], other); });
}

// Half way between two images it is the one that comes first from the image `shown`, unless only the other
// one is within `reach`. Of several at one place it is the one with the rank of `model`.
Neighbour FindNearest(const std::vector<Neighbour>& neighbours, const Rectangles& stack, std::int32_t model,
                      std::int32_t shown, double reach = std::numeric_limits<double>::infinity()) {
  const auto start = std::ranges::find(neighbours, shown, &Neighbour::index);
  const auto distance = [&](const Neighbour& one) {
    const bool lies_beyond = start != neighbours.end() && (one.ahead < 0) != (start->ahead < 0);
    const double way = std::abs(one.ahead);
    return std::hypot(one.aside, lies_beyond ? std::min(way * kFarSide, std::max(way, reach)) : way);
  };
  const Neighbour nearest = *std::ranges::min_element(neighbours, {}, distance);
  // Infinity minus itself is no number: nothing would be there.
  if (!std::isfinite(nearest.ahead)) return nearest;
  std::vector<Neighbour> there;  // their ranks rise
  std::ranges::copy_if(neighbours, std::back_inserter(there), [&](const Neighbour& one) {
    return std::abs(one.ahead - nearest.ahead) < kSamePlace &&
           AreLevel(stack[one.index], stack[nearest.index]);
  });
  const auto rank_of = [&](const Neighbour& one) { return RankOf(one.index, stack); };
  const auto found = std::ranges::lower_bound(there, RankOf(model, stack), {}, rank_of);
  return found == there.end() ? there.back() : *found;
}

// The image that tells which of several at one place is wanted: that with the partner's number, when both
// stacks seem to be in one order, or else the one on show.
std::int32_t ModelFor(const ViewStateRecord& partner, const Course& theirs, const Course& ours,
                      const StackGeometry& own, std::int32_t shown) {
  constexpr double kSameSlice = 0.5;
  const auto image = own.RectangleOf(partner.image_index);
  const bool have_one_order =
      image && partner.image_count == own.image_set().Count() &&
      std::abs(theirs.SliceAt(theirs.MiddleOf(partner)) - ours.SliceAt(image->Centre())) < kSameSlice;
  return have_one_order ? partner.image_index : shown;
}

// What the partner has in the middle of its window.
PatientVector PlaceOf(const PartnersPlace& partner, const Course& theirs, const Course& ours,
                      const StackGeometry& own) {
  PatientVector place = theirs.MiddleOf(partner.view);
  if (partner.stack && HasShiftedToMeet(ours.first, *partner.stack))
    place = ours.MiddleIn(place, theirs.first.Normal());
  if (partner.view.zoom > 0)
    place = place - PanOf(partner.view, theirs.first, StretchOf(own.module())) *
                        (own.module().GetRowSpacing() / partner.view.zoom);
  return place;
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

platform::RealPoint TgbTwoStacksGeometryChecker::ShiftOfImage(const IMAGE_PLANE_DATA& partner,
                                                              std::int32_t stack_index) const {
  const auto first = RectangleOf(0), ours = RectangleOf(stack_index);
  const ImageRectangle theirs = FirstImageOf(partner);
  if (!first || !ours || !ours->IsParallelTo(theirs) || HasShiftedToMeet(*first, partner)) return {};
  const PatientVector middle = Course{theirs, partner.step}.MiddleIn(ours->Centre(), ours->Normal());
  return VisibleShift(ours->Centre() - middle, *ours);
}

platform::RealPoint TgbTwoStacksGeometryChecker::ShiftOfVolume(const IMAGE_PLANE_DATA& partner) const {
  const auto ours = RectangleOf(0);
  const ImageRectangle theirs = FirstImageOf(partner);
  if (!ours || !ours->IsParallelTo(theirs) || HasShiftedToMeet(*ours, partner)) return {};
  TgbLinkedStackImagePlaneData stack;
  stack.SetPlaneData(partner);
  return VisibleShift(ours->Centre() + Step() * ((image_set().Count() - 1) / 2.0) - theirs.Centre() -
                          partner.step * ((stack.GetSliceCount() - 1) / 2.0),
                      *ours);
}

platform::RealPoint TgbTwoStacksGeometryChecker::VisibleShift(PatientVector gap,
                                                              const ImageRectangle& image) const {
  const auto along = [&](PatientVector direction, double spacing) {
    const double way = Dot(gap, direction);
    return std::abs(way) > kUnshiftedPixels * spacing ? std::round(way / kShiftStep) * kShiftStep : 0;
  };
  return {along(image.row, module().GetColumnSpacing()), along(image.column, module().GetRowSpacing())};
}

std::int32_t TgbLinkedStackParallelPlane::FindNearestImage(const IMAGE_PLANE_DATA& run, std::int32_t slice,
                                                           std::span<const std::int32_t> on_show,
                                                           std::int32_t shown) const {
  const ImageRectangle wanted = ImageRectangle::Of(run, slice);
  const Rectangles stack = SupposedRectangles();
  std::vector<Neighbour> neighbours;
  for (const std::int32_t index : on_show) {
    const auto& image = stack[index];
    if (!image || !image->IsParallelTo(wanted)) continue;
    const PatientVector way = wanted.Centre() - image->Centre(), normal = image->Normal();
    const double ahead = Dot(way, normal);
    neighbours.push_back({index, ahead, normal, Length(way - normal * ahead)});
  }
  if (neighbours.empty()) return -1;
  const Neighbour nearest = FindNearest(neighbours, stack, shown, shown);
  const double distance = std::hypot(nearest.ahead, nearest.aside);
  return distance < module().GetWidthMm() - module().GetColumnSpacing() ? nearest.index : -1;
}

ViewStateRecord ViewForOwn(ViewStateRecord view, const IMAGE_PLANE_DATA& partner, const StackGeometry& own) {
  const auto first = own.RectangleOf(0);
  const ImageRectangle theirs = FirstImageOf(partner);
  if (!first || !first->IsParallelTo(theirs)) return view;
  const double stretch = StretchOf(own.module());
  // Paging goes a part of the way, along the line of the middles that both show. It may lean.
  const Course course =
      HasShiftedToMeet(*first, partner) ? Course{*first, own.Step()} : Course{theirs, partner.step};
  const PatientVector place = course.first.Centre() + PanOf(view, theirs, stretch);
  const PatientVector rest = place - course.MiddleIn(place, first->Normal());
  const auto [x, y] =
      OrientationOf(view).ToScreen({Dot(rest, first->row) / stretch, Dot(rest, first->column)});
  view.pan_x = platform::Truncate(std::round(x));
  view.pan_y = platform::Truncate(std::round(y));
  return view;
}

std::optional<TandemScroll> FindPartner(const PartnersPlace& partners_place, const StackGeometry& own,
                                        std::span<const std::int32_t> on_show, std::int32_t shown) {
  const auto& [partner, partners_stack] = partners_place;
  const auto first = own.RectangleOf(0);
  if (!first || partner.image_count < 1) return std::nullopt;
  const Course ours{*first, own.Step()},
      theirs = partners_stack ? Course{FirstImageOf(*partners_stack), partners_stack->step} : ours;
  const PatientVector place = PlaceOf(partners_place, theirs, ours, own);
  if (!std::isfinite(Length(place))) return std::nullopt;

  const double rise = Dot(ours.step, first->Normal()), sense = rise < 0 ? -1 : 1;
  const Rectangles stack = own.SupposedRectangles();
  const std::vector<Neighbour> neighbours = NeighboursOf(place, theirs.first, stack, on_show, sense);
  if (neighbours.empty()) return std::nullopt;
  const bool shows_all = std::ssize(on_show) == own.image_set().Count();
  const double spacing = shows_all && own.IsEven() ? std::abs(rise) : 0;
  const Neighbour nearest =
      FindNearest(neighbours, stack, ModelFor(partner, theirs, ours, own, shown), shown,
                  spacing > 0 ? std::numeric_limits<double>::infinity() : kFarthestImage);
  const bool is_outside = LiesOutside(neighbours);
  const double stride = Dot(theirs.step, nearest.normal) * sense;
  // Beyond the ends, half a step still belongs to the last image: of the stack that has the longer steps. An
  // uneven partner has none that its other images share, and doesn't tell where those are.
  const double reach = std::max(spacing, partner.extent > 0 ? std::abs(stride) : 0) / 2;
  // By how many images the partner has to come back.
  const double surplus = std::ceil((std::abs(nearest.ahead) - reach) / std::abs(stride) - kSliceTolerance);
  const std::int32_t back =
      platform::Truncate(partner.image_index - std::copysign(surplus, nearest.ahead / stride));

  const bool has_place = spacing > 0 && (!is_outside || surplus <= 0);
  const bool knows_ends =
      !own.IsLoading() || (spacing > 0 && own.RectangleOf(own.image_set().Count() - 1).has_value());
  const bool can_send_back =
      is_outside && knows_ends && shows_all && partner.extent > 0 && back >= 0 && back < partner.image_count;
  const bool is_near = std::abs(nearest.ahead) <= kFarthestImage && (spacing == 0 || !can_send_back);
  const bool may_be_near = !own.RectangleOf(nearest.index);  // not read yet
  if (has_place || is_near || may_be_near) return TandemScroll{nearest.index, {}};
  return can_send_back ? std::optional(TandemScroll{nearest.index, back}) : std::nullopt;
}

}  // namespace NUV_image
