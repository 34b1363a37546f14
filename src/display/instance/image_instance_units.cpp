// What the pixels of an image measure.
#include <algorithm>
#include <cmath>

#include "display/instance/image_instance.h"
#include "platform/decimals.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using platform::RealPoint;
using platform::RealRect;
using Region = ndl::TanDICOMImageViewMeasurementRegion;

constexpr double kMillimetresPerInch = 25.4;

// Borders included.
bool Overlap(const Region& a, const Region& b) {
  return a.minX <= b.maxX && b.minX <= a.maxX && a.minY <= b.maxY && b.minY <= a.maxY;
}

bool HasSameScale(const Region& a, const Region& b) {
  constexpr double kRounding = 0.001;
  // The tolerance is relative: 0.5 and 0.5004 count as equal, 0.5 and 0.501 don't. A scale of 0
  // equals only 0.
  const auto same = [](double x, double y) { return std::abs(x - y) <= kRounding * std::abs(x); };
  return a.unitX == b.unitX && a.unitY == b.unitY && same(a.deltaX, b.deltaX) && same(a.deltaY, b.deltaY);
}

// Of several, the one inside all others: an inset has a scale of its own. Where two have the same borders,
// that of high priority lies on top. Nothing for a box that reaches into an inset of another scale.
const Region* SelectMeasurementRegion(const ndl::TanDICOMImageViewMeasurementRegions& regions,
                                      const Region& box) {
  std::vector<const Region*> around, touched;
  for (const Region& region : regions) {
    const bool has_unit = region.unitX != u"pixels" || region.unitY != u"pixels";
    // A region in pixels on both axes says nothing about size and is passed over. The others
    // either hold the whole box or merely touch it.
    if (has_unit && Overlap(region, box)) (region.Contains(box) ? around : touched).push_back(&region);
  }
  // Regions with equal borders contain each other, so the search below would accept either. The
  // sort puts the one with the smaller flags first, and equal flags keep the order of the list.
  std::ranges::stable_sort(around, {}, &Region::flags);
  const auto innermost = std::ranges::find_if(around, [&](const Region* inner) {
    return std::ranges::all_of(around, [&](const Region* outer) { return outer->Contains(*inner); });
  });
  // Reached when no region holds the box, and also when two hold it but neither lies inside the
  // other.
  if (innermost == around.end()) return nullptr;
  const bool is_mixed = std::ranges::any_of(touched, [&](const Region* inset) {
    return (*innermost)->Contains(*inset) && !HasSameScale(**innermost, *inset);
  });
  return is_mixed ? nullptr : *innermost;
}

RealRect HeldInside(const RealRect& box, platform::Size size) {
  const auto x = [&](double value) { return std::clamp<double>(value, 0, size.width); };
  const auto y = [&](double value) { return std::clamp<double>(value, 0, size.height); };
  return {x(box.left), y(box.top), x(box.right), y(box.bottom)};
}

// A Doppler strip counts its velocities upwards, and so has a negative scale.
std::u16string AxisText(std::u16string_view axis, double difference, const std::u16string& unit) {
  return u'Δ' + std::u16string(axis) + platform::WithDecimals(std::abs(difference), 2) + u' ' + unit + u"; ";
}

}  // namespace

const Region* TgbImageInstance::FindMeasurementRegion(const RealRect& box) const {
  // A box that sticks out of the picture is changed by the clamping and so gets no region. This
  // also keeps negative coordinates away from the unsigned conversion below.
  if (HeldInside(box, module_->layout().size) != box) return nullptr;
  const auto pixel = platform::Truncate<std::uint32_t>;
  Region under;
  under.minX = pixel(box.left);
  under.minY = pixel(box.top);
  under.maxX = pixel(box.right);
  under.maxY = pixel(box.bottom);
  return SelectMeasurementRegion(image_set_.GetImage(image_index_).measurementRegions(), under);
}

bool TgbImageInstance::HasSpacing() const {
  return image_set_.GetImage(image_index_).imagePlane().pixelSpacing[0] > 0;
}

bool TgbImageInstance::NeedsCalibration(const Measurement& measurement) const {
  return measurement.GetKind() == MeasurementKind::kLine &&
         !FindMeasurementRegion(BoundsInPicture(measurement));
}

void TgbImageInstance::CalibrateFrom(const Measurement& line, double length,
                                     const std::u16string& unit) const {
  const RealRect box = BoundsInPicture(line);
  TgbImageCalibration& calibration = module_->GetCalibration(image_index_);
  calibration.SetReference(length, unit);
  // The aspect is height by width, so the division turns the width into pixel heights. With an
  // aspect of 2, a box of 60 by 40 becomes 30 by 40, a line of 50; a length of 10 mm then means
  // 0.2 mm per pixel height. The reference must be set before this.
  calibration.Calibrate(box.width() / GetPixelAspect(), box.height(), /*zoom=*/1);
}

auto TgbImageInstance::ScaleOf(MeasurementKind kind, const RealRect& box) const -> PixelScale {
  // An angle needs only the shape of a pixel, which doesn't end with the image.
  const bool is_angle = kind == MeasurementKind::kAngle || kind == MeasurementKind::kCobbAngle;
  const RealPoint shape{1 / GetPixelAspect(), 1};
  if (const Region* region =
          FindMeasurementRegion(is_angle ? HeldInside(box, module_->layout().size) : box)) {
    // Equal units give one scale for lengths in any direction. With seconds across and velocities
    // down the two differences can't be joined into a length, so the text lists them apart and is
    // finished here.
    if (region->unitX == region->unitY) return {{region->deltaX, region->deltaY}, u"%.2f " + region->unitX};
    return {.format = AxisText(u"x: ", box.width() * region->deltaX, region->unitX) +
                      AxisText(u"y: ", box.height() * region->deltaY, region->unitY),
            .is_finished = true};
  }

  using Option = TgbImageCalibration::Option;
  const TgbImageCalibration& calibration = module_->GetCalibration(image_index_);
  // DICOM puts the spacing between rows first. That one belongs to y, so the pair is turned round
  // for the point.
  const auto [between_rows, between_columns] = image_set_.GetImage(image_index_).imagePlane().pixelSpacing;
  const RealPoint spacing{between_columns, between_rows};
  if (calibration.GetCalibrationOption() == Option::kMillimetres) return {spacing, u"%.2fmm"};
  if (calibration.GetCalibrationOption() == Option::kInches)
    return {spacing * (1 / kMillimetresPerInch), u"%.2f\""};
  // The calibrated size is that of a pixel's height. `shape` derives the width from it: 0.2 mm
  // becomes 0.1 with an aspect of 2.
  if (calibration.IsCalibrated())
    return {shape * calibration.GetPixelSizeY(), u"%.2f" + calibration.GetUnit()};
  // With no unit to be had, an angle still needs the aspect, or it would come out wrong on pixels
  // that aren't square.
  return is_angle ? PixelScale{shape} : PixelScale{};
}

auto TgbImageInstance::LendSamples() const -> Samples {
  const ndl::FrameHandle frame = GetStackImage();
  // Without a frame the caller still learns the layout, but gets neither statistics nor samples.
  if (!frame) return {.layout = module_->layout()};
  // The decoding number lets the module notice that the frame has been decoded anew since it last
  // read the samples. The names refer to its cache, where the next image measured takes their
  // place.
  const auto& [layout, is_signed, scale, samples] =
      module_->GetMeasuredPixels(image_index_, frame->GetDecoding());
  return {&module_->GetStatistics(),
          {{layout.columns, layout.rows},
           layout.samples_per_pixel,
           layout.bits_allocated,
           is_signed,
           layout.planar},
          samples ? samples->bytes() : platform::Bytes(),
          {scale}};
}

}  // namespace NUV_image
