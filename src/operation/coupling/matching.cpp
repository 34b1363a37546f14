#include "operation/coupling/matching.h"

#include "operation/coupling/linked_set.h"

namespace NUV_image {
namespace {

constexpr double kUnshiftedPixels = 2;
// So that a place exactly on an image isn't taken for the one before it. Distances are cut to five decimals,
// which adds up along a stack.
constexpr double kSliceTolerance = 0.02;

constexpr ImageRectangle kAxial{.corner = {}, .row = {1, 0, 0}, .column = {0, 1, 0}};

// A stack along an axis, which is z at first. Ways count in mm from its first image.
struct Track {
  void LayAlong(PatientVector axis, PatientVector first_image, PatientVector step) {
    descends = Dot(step, axis) < 0;
    centre = Dot(first_image, axis) + extent / 2 * Sense();
  }

  double PlaceOf(double way) const { return centre + (way - extent / 2) * Sense(); }
  double WayTo(double place) const { return extent / 2 + (place - centre) * Sense(); }
  // Toward zero: also a way just before the first image gives 0.
  std::int32_t ImageAt(double way) const { return platform::Truncate(way / spacing + kSliceTolerance); }
  double Sense() const { return descends ? -1 : 1; }
  bool IsSound() const { return std::isfinite(centre) && std::isfinite(spacing) && spacing > 0; }

  double centre;
  double extent;
  double spacing;
  bool descends;
};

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

std::optional<platform::RealPoint> TgbTwoStacksGeometryChecker::ComputeShift(
    const IMAGE_PLANE_DATA& partner) const {
  const auto ours = RectangleOf(0);
  const ImageRectangle theirs = ImageRectangle::Of(partner);
  if (!ours || !(theirs.width > 0 && theirs.height > 0) || !ours->IsParallelTo(theirs)) return std::nullopt;

  // What paging makes up for is no shift.
  PatientVector gap = ours->Centre() - theirs.Centre();
  if (const double rise = Dot(VolumeStep(), ours->Normal()); rise != 0)
    gap = gap - VolumeStep() * (Dot(gap, ours->Normal()) / rise);

  const auto along = [&](PatientVector direction, double spacing) {
    const double way = Dot(gap, direction);
    return std::abs(way) > kUnshiftedPixels * spacing ? way : 0;
  };
  const platform::RealPoint shift{along(ours->row, module().GetColumnSpacing()),
                                  along(ours->column, module().GetRowSpacing())};
  return shift == platform::RealPoint() ? std::nullopt : std::optional(shift);
}

std::int32_t TgbLinkedStackParallelPlane::FindNearestImage(const IMAGE_PLANE_DATA& run,
                                                           std::int32_t slice) const {
  const ImageRectangle wanted = ImageRectangle::Of(run, slice);
  std::int32_t nearest = -1;
  double least = module().GetWidthMm() - module().GetColumnSpacing();
  for (std::int32_t index = 0; index < image_set().Count(); ++index) {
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
                                          const StackGeometry& own) {
  if (partner.image_count < 1) return std::nullopt;
  const TgbImageInstanceModule& module = own.module();
  Track ours{module.GetCentreZ(), module.GetDepthMm(), module.GetSliceDistance(),
             module.GetPositionStepZ() < 0};
  Track theirs{partner.centre, partner.extent, partner.extent / partner.image_count, ours.descends};
  if (const auto first = own.RectangleOf(0); first && partners_stack) {
    theirs.descends = partners_stack->step.z < 0;
    if (!first->IsParallelTo(kAxial) && first->IsParallelTo(ImageRectangle::Of(*partners_stack))) {
      ours.LayAlong(first->Normal(), first->corner, own.VolumeStep());
      theirs.LayAlong(first->Normal(), partners_stack->corner, partners_stack->step);
    }
  }
  if (!ours.IsSound() || !theirs.IsSound()) return std::nullopt;

  const double way = ours.WayTo(theirs.PlaceOf(partner.image_index * theirs.spacing));
  const bool is_before = way / ours.spacing < -kSliceTolerance;
  if (!is_before && ours.ImageAt(way) < module.GetImageCount()) return TandemScroll{ours.ImageAt(way), {}};
  const double end = is_before ? 0 : ours.extent - ours.spacing / 2;
  return TandemScroll{ours.ImageAt(end), theirs.ImageAt(theirs.WayTo(ours.PlaceOf(end)))};
}

}  // namespace NUV_image
