// The module's pixel values: their range, and their windows.
#include "display/instance/image_module.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using ndl::LUTKind;
using platform::Truncate;

constexpr std::string_view kPetImageStorage = "1.2.840.10008.5.1.4.1.1.128";
constexpr std::string_view kNuclearMedicineImageStorage = "1.2.840.10008.5.1.4.1.1.20";

ValueRange RangeOfBits(std::int32_t bits, bool is_signed) {
  const double count = std::exp2(bits), lowest = is_signed ? -count / 2 : 0;
  return {Truncate(lowest), Truncate(lowest + count - 1)};
}

ValueRange Union(ValueRange a, ValueRange b) {
  return {std::min(a.minimum, b.minimum), std::max(a.maximum, b.maximum)};
}

bool IsTable(const ndl::iDICOM_VOI_LUT* voi) { return voi && voi->GetKind() == LUTKind::kTable; }

// Colour has none.
const ndl::iDICOM_MODALITY_LUT* ModalityLUTOf(const CurrentState& state, PhotometricCode photometric) {
  if (!state || photometric == PhotometricCode::kRgb) return nullptr;
  const auto& items = state->LookupTables.ModalityLUT;
  return items.IsEmpty() ? nullptr : &items.GetActive();
}

}  // namespace

void TgbImageInstanceModule::AttachImageSet(ndl::TanDICOMInstanceStack& image_set) {
  Describe(image_set);
  measured_pixels_ = {};
  ResetOptionsOfImageSet();
  palettes_.ResetFrameIndexes(GetImageCount());
  if (GetColumnSpacing() == 0 || GetRowSpacing() == 0) calibration_.Invalidate();
  calibration_.SetLastSourceIndex(std::ssize(image_set.imageSet().measurementRegions()) - 1);
  const std::string sop_class = GetSOPClassUID();
  if (sop_class == kPetImageStorage || sop_class == kNuclearMedicineImageStorage)
    statistics_.SetSUVEnabled(true);

  // Decoding may still correct the first image's rescale. The range holds also when that decoding fails.
  CurrentState first;
  if (GetImageCount() > 0) {
    image_set.WaitWhileQueued(0);
    if (image_set.GetImage(0).IsComplete()) first = CurrentState(image_set.GetImage(0));
  }
  ResetValueRange(first);
  const ValueRange window = BoundsOf(first.ShownVOI());
  if (IsTable(first.ShownVOI())) SetValueRange(RangeOfBits(GetBitsStored(), false));
  default_window_low_ = std::max(window.minimum, GetMinValue());
  default_window_high_ = std::min(window.maximum, GetMaxValue());
}

void TgbImageInstanceModule::SetNotificationWindow(platform::WindowHandle window) {
  if (image_set()) image_set()->SetOwnerWindow(window);
}

void TgbImageInstanceModule::ResetValueRange(const CurrentState& state) {
  ValueRange range = RangeOfBits(GetBitsStored(), IsSigned());
  Rescale rescale;
  const ndl::iDICOM_MODALITY_LUT* item = ModalityLUTOf(state, GetPhotometricCode());
  if (item && item->GetKind() == LUTKind::kTable) {
    range = {Truncate(item->GetMinValue()), Truncate(item->GetMaxValue())};
  } else if (item && item->GetFormula()) {
    rescale = {item->GetFormula()->slope, item->GetFormula()->intercept};
    if (!(std::exp2(GetBitsStored()) * rescale.slope > 1)) rescale.slope = 1;
    const ValueRange limits = RangeOfBits(GetBitsAllocated(), IsSigned() || item->IsOutputSigned());
    range = {std::max(limits.minimum, Truncate(range.minimum * rescale.slope + rescale.intercept)),
             std::min(limits.maximum, Truncate(range.maximum * rescale.slope + rescale.intercept))};
  }
  SetValueRange(range);
  rescale_slope_.Set(rescale.slope);
  rescale_intercept_.Set(rescale.intercept);
}

const ndl::ValueScale& TgbImageInstanceModule::GetValueScale() const {
  return image_set()->imageSet().valueScale();
}

void TgbImageInstanceModule::SetValueRange(ValueRange range) {
  min_value_ = range.minimum;
  max_value_ = range.maximum;
}

bool TgbImageInstanceModule::IsOutputSigned(std::int32_t image) const {
  const CurrentState state = StateOf(image);
  // Where it makes a difference the pixels tell, whatever tables they have been through.
  if (const auto range = state ? state.image().valueRange() : std::nullopt) {
    if (range->minimum < 0 || range->maximum > std::numeric_limits<std::int16_t>::max())
      return range->minimum < 0;
  }
  if (IsTable(state.ShownVOI())) return false;
  if (IsSigned()) return true;
  const ndl::iDICOM_MODALITY_LUT* item = ModalityLUTOf(state, GetPhotometricCode());
  return item ? item->IsOutputSigned() : GetRescaleSlope() < 0 || GetRescaleIntercept() < 0;
}

FrameLayout TgbImageInstanceModule::LayoutOf(std::int32_t image) const {
  FrameLayout frame = layout();
  frame.is_signed = IsOutputSigned(image);
  return frame;
}

const ndl::MeasuredPixels& TgbImageInstanceModule::GetMeasuredPixels(std::int32_t image,
                                                                     std::uint64_t decoding) {
  if (!measured_pixels_.samples || measured_ != std::pair(image, decoding))
    measured_pixels_ = image_set()->ReadMeasuredPixels(image);
  measured_ = {image, decoding};
  return measured_pixels_;
}

std::optional<ValueRange> TgbImageInstanceModule::PixelRange(std::int32_t image) const {
  if (!Exists(image)) return std::nullopt;
  const ndl::TanDICOMInstanceStackImage& record = image_set()->GetImage(image);
  if (const auto range = record.valueRange()) return range;
  return image_set()->AcquireFrame(image) ? record.valueRange() : std::nullopt;
}

std::int32_t TgbImageInstanceModule::GetImageValueSpan(std::int32_t image) const {
  ValueRange range = PixelRange(image).value_or(GetValueRange());
  if (const CurrentState state = StateOf(image); IsTable(state.ShownVOI()))
    range = BoundsOf(state.ShownVOI());
  return platform::Saturate(std::int64_t{range.maximum} - range.minimum);
}

ValueRange TgbImageInstanceModule::StackRange() const {
  ValueRange range{.minimum = GetMaxValue(), .maximum = GetMinValue()};
  for (std::int32_t image = 0; image < GetImageCount(); ++image) {
    range = Union(range, PixelRange(image).value_or(range));
  }
  return range;
}

void TgbImageInstanceModule::SetDefaultWindow(const GreyWindow& window) {
  default_window_low_ = Truncate(window.low());
  default_window_high_ = Truncate(window.high());
}

ValueRange TgbImageInstanceModule::BoundsOf(const ndl::iDICOM_VOI_LUT* voi) const {
  if (!voi) return GetValueRange();
  // The loader has stretched entries that are wider than a sample over the whole range.
  if (8 * voi->GetBytesPerEntry() > GetBitsAllocated()) return RangeOfBits(GetBitsStored(), false);
  return {Truncate(voi->GetMinValue()), Truncate(voi->GetMaxValue())};
}

ValueRange TgbImageInstanceModule::VOIBounds(std::int32_t image) const {
  return BoundsOf(StateOf(image).ShownVOI());
}

GreyWindow TgbImageInstanceModule::GetVOIWindow(std::int32_t image) const {
  const ValueRange bounds = VOIBounds(image);
  return GreyWindow::Between(bounds.minimum, bounds.maximum);
}

ValueRange TgbImageInstanceModule::WindowBounds(std::int32_t image) const {
  const CurrentState state = StateOf(image);
  const ValueRange bounds = BoundsOf(state.ShownVOI());
  if (!state.ShownVOI() || state.image().ActiveIndex > 0) return bounds;
  return Union(bounds, state.image().valueRange().value_or(GetValueRange()));
}

GreyWindow TgbImageInstanceModule::LimitWindow(std::int32_t image, GreyWindow window) const {
  ValueRange range = GetValueRange();
  if (const CurrentState state = StateOf(image)) {
    range = Union(range, state.image().valueRange().value_or(range));
    if (IsTable(state.ShownVOI())) range = Union(range, BoundsOf(state.ShownVOI()));
  }
  const double low = range.minimum, high = range.maximum;
  return {.width = std::max(std::min(window.width, high - low), GreyWindow::kNarrowest),
          .centre = std::min(std::max(window.centre, low), high)};
}

}  // namespace NUV_image
