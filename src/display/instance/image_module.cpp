// The module's pixel values: their range, and their windows.
#include "display/instance/image_module.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "include/engine/fixed_point.h"
#include "stack/instance_stack.h"
#include "stack/pixels/drawn_pixels.h"
#include "stack/pixels/table_steps.h"

namespace NUV_image {
namespace {

using ndl::LUTKind;
using platform::Truncate;

constexpr std::string_view kPetImageStorage = "1.2.840.10008.5.1.4.1.1.128";
constexpr std::string_view kNuclearMedicineImageStorage = "1.2.840.10008.5.1.4.1.1.20";

ValueRange RangeOfBits(std::int32_t bits, bool is_signed) {
  // 12 bits give 0 to 4095, or -2048 to 2047 if signed.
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

ndl::ValueScale ScaleOf(const CurrentState& state) {
  return state ? ndl::DrawnModality::Of(state.image()).scale : ndl::ValueScale();
}

// A host gets four decimals, cut off: what is 400 there mustn't become 399.9999 on its way to another scale
// and back.
double WithoutRoundingError(double number) {
  const double told = std::round(number * kFixedPointOne) / kFixedPointOne;
  // Only a difference below 1e-9 passes for a rounding error: 399.9999999999 becomes 400, while
  // 399.99995 stays as it is.
  return std::abs(number - told) < 1e-9 ? told : number;
}

}  // namespace

void TgbImageInstanceModule::AttachImageSet(ndl::TanDICOMInstanceStack& image_set) {
  // Has to come first: the image count and the SOP class used below are those of the new set only
  // after this.
  Describe(image_set);
  // `measured_` keeps its old pair, which an image of the new set could match. The missing samples
  // are what makes GetMeasuredPixels read again.
  measured_pixels_ = {};
  ForgetChosenWindows();
  ResetOptionsOfImageSet();
  palettes_.ResetFrameIndexes(GetImageCount());
  // They are kept by object name, so a later set with the same names would otherwise inherit them.
  calibrations_.clear();
  const std::string sop_class = GetSOPClassUID();
  if (sop_class == kPetImageStorage || sop_class == kNuclearMedicineImageStorage)
    statistics_.SetSUVEnabled(true);

  // Decoding may still correct the first image's rescale. The range holds also when that decoding fails.
  CurrentState first;
  if (GetImageCount() > 0) {
    image_set.WaitWhileQueued(0);
    // If the first image isn't complete, `first` stays empty, and the calls below fall back on the
    // bits that the module has been told of.
    if (image_set.GetImage(0).IsComplete()) first = CurrentState(image_set.GetImage(0));
  }
  ResetValueRange(first);
  const ValueRange window = BoundsOf(first);
  // Under a shown table the range is that of the unsigned stored bits. This must follow
  // ResetValueRange, which sets the same two limits.
  if (IsTable(first.ShownVOI())) SetValueRange(RangeOfBits(GetBitsStored(), false));
  // A VOI window may reach past the values: -500 to 5000 over a range of 0 to 4095 is cut to 0 to
  // 4095.
  default_window_low_ = std::max(window.minimum, GetMinValue());
  default_window_high_ = std::min(window.maximum, GetMaxValue());
}

void TgbImageInstanceModule::SetNotificationWindow(platform::WindowHandle window) {
  if (image_set()) image_set()->SetOwnerWindow(window);
}

void TgbImageInstanceModule::ResetValueRange(const CurrentState& state) {
  const ndl::iDICOM_MODALITY_LUT* item = ModalityLUTOf(state, GetPhotometricCode());
  const auto* formula = item ? item->GetFormula() : nullptr;
  SetValueRange(ModalityRange(state));
  // Without a formula slope 1 and intercept 0 are written, so that those of the state shown before
  // don't linger.
  rescale_slope_.Set(formula ? formula->slope : 1);
  rescale_intercept_.Set(formula ? formula->intercept : 0);
}

ValueRange TgbImageInstanceModule::GetValueRangeOf(std::int32_t image) const {
  const CurrentState state = StateOf(image);
  return IsTable(state.ShownVOI()) ? RangeOfBits(GetBitsStored(), false) : ModalityRange(state);
}

ValueRange TgbImageInstanceModule::ModalityRange(const CurrentState& state) const {
  SampleFormat format{.bits_stored = GetBitsStored(), .is_signed = IsSigned()};
  // The image's own sample format replaces the module's only when there is a state and the picture
  // is monochrome.
  if (state && IsMonochrome()) format = NormalizedFormat(ndl::StoredFormat(state.image().pixelData().format));
  const ValueRange stored = RangeOfBits(format.bits_stored, format.is_signed);
  double low = stored.minimum, high = stored.maximum;
  if (const ndl::iDICOM_MODALITY_LUT* item = ModalityLUTOf(state, GetPhotometricCode())) {
    // A negative slope turns the ends round: -1 makes 0 to 4095 into -4095 to 0, hence the minmax.
    // A table tells its own ends.
    std::tie(low, high) = item->GetFormula() ? std::minmax({item->ValueOf(low), item->ValueOf(high)})
                                             : std::pair(item->GetMinValue(), item->GetMaxValue());
  }
  // Where the samples don't hold the values themselves, the range is converted to samples. This
  // has to precede the limits below, which are those of a sample.
  if (const ndl::ValueScale scale = ScaleOf(state); !scale.IsIdentity()) {
    low = std::round(scale.ToSample(low));
    high = std::round(scale.ToSample(high));
  }
  // A negative low end makes the limits signed. With 16 bits allocated, 0 to 70000 is cut to 0 to
  // 65535, and -1024 to 3071 passes whole.
  const ValueRange limits = RangeOfBits(GetBitsAllocated(), low < 0);
  return {std::max(limits.minimum, Truncate(low)), std::min(limits.maximum, Truncate(high))};
}

TgbImageCalibration& TgbImageInstanceModule::GetCalibration(std::int32_t image) {
  // Images whose pixel data have the same object name share one calibration, and the first request
  // creates it.
  return calibrations_[image_set()->GetImage(image).pixelData().objectName];
}

void TgbImageInstanceModule::SetValueRange(ValueRange range) {
  min_value_ = range.minimum;
  max_value_ = range.maximum;
}

bool TgbImageInstanceModule::IsOutputSigned(std::int32_t image) const {
  const CurrentState state = StateOf(image);
  // Where it makes a difference the pixels tell, whatever tables they have been through.
  if (const auto range = state ? state.image().valueRange() : std::nullopt) {
    // With 16 bits allocated, 0 to 32767 reads the same signed or unsigned, so such a range
    // decides nothing here. A minimum of -5 or a maximum of 40000 does.
    if (range->minimum < 0 || range->maximum > RangeOfBits(GetBitsAllocated(), /*is_signed=*/true).maximum)
      return range->minimum < 0;
  }
  // Must come before the question about the stored sign: under a table the output counts as
  // unsigned even if the pixels are signed.
  if (IsTable(state.ShownVOI())) return false;
  if (IsSigned()) return true;
  const ndl::iDICOM_MODALITY_LUT* item = ModalityLUTOf(state, GetPhotometricCode());
  return item && item->IsOutputSigned();
}

FrameLayout TgbImageInstanceModule::LayoutOf(std::int32_t image) const {
  FrameLayout frame = layout();
  frame.is_signed = IsOutputSigned(image);
  return frame;
}

const ndl::MeasuredPixels& TgbImageInstanceModule::GetMeasuredPixels(std::int32_t image,
                                                                     std::uint64_t decoding) {
  // Holds the samples of one image. The decoding is part of the key, as the same image may be
  // decoded again. While the samples are missing, each call tries to read them anew.
  if (!measured_pixels_.samples || measured_ != std::pair(image, decoding))
    measured_pixels_ = image_set()->ReadMeasuredPixels(image);
  measured_ = {image, decoding};
  return measured_pixels_;
}

std::optional<ValueRange> TgbImageInstanceModule::PixelRange(std::int32_t image) const {
  if (!Exists(image)) return std::nullopt;
  const ndl::TanDICOMInstanceStackImage& record = image_set()->GetImage(image);
  // A range already known spares the wait for a frame. Otherwise the same record is asked again
  // once the frame has been acquired. An image outside the set, or one without a frame, gives
  // nothing.
  if (const auto range = record.valueRange()) return range;
  return image_set()->AcquireFrame(image) ? record.valueRange() : std::nullopt;
}

std::int32_t TgbImageInstanceModule::GetImageValueSpan(std::int32_t image) const {
  ValueRange range = PixelRange(image).value_or(GetValueRangeOf(image));
  // Under a table the pixels' own range says nothing about what is shown, so the table's bounds
  // replace it.
  if (const CurrentState state = StateOf(image); IsTable(state.ShownVOI())) range = BoundsOf(state);
  // Subtracted in 64 bits, because the distance between two 32-bit ends needn't fit in 32.
  return platform::Saturate(std::int64_t{range.maximum} - range.minimum);
}

ValueRange TgbImageInstanceModule::StackRange() const {
  // Starts upside down so that the first known range replaces both ends: 4095 and 0 become 10 and
  // 40, and an image of 8 to 90 then widens that to 8 to 90. An image without a range is joined
  // with what is there and changes nothing.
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

GreyWindow TgbImageInstanceModule::WindowOf(const CurrentState& state) const {
  const ndl::iDICOM_VOI_LUT* voi = state.ShownVOI();
  if (!voi) {
    const auto [lowest, highest] = ModalityRange(state);
    return GreyWindow::Between(lowest, highest);
  }
  // The loader has spread a table that bytes can't hold over all of their range.
  if (IsTable(voi) && GetBitsAllocated() == 8 && voi->GetMaxValue() > 255) return GreyWindow::Between(0, 255);
  const auto [modality, scale] = ndl::DrawnModality::Of(state.image());
  if (IsTable(voi) || scale.IsIdentity()) return GreyWindow::Between(voi->GetMinValue(), voi->GetMaxValue());

  // A state without a modality LUT means stored values, though its frames are made with the image's own.
  const bool means_stored = state->LookupTables.ModalityLUT.IsEmpty() && modality;
  // Takes a bound to the samples, by way of the modality LUT if it is meant for stored values:
  // under slope 2 and intercept 5 a stored 100 is the value 205, and ToSample starts from that.
  const auto sample = [&, lut = modality, scale = scale](double value) {
    return scale.ToSample(means_stored ? lut->ValueOf(value) : value);
  };
  // A modality LUT with a negative slope swaps the two bounds, so they are put in order again.
  const auto [low, high] = std::minmax({sample(voi->GetMinValue()), sample(voi->GetMaxValue())});
  return GreyWindow::Between(low, high);
}

ValueRange TgbImageInstanceModule::BoundsOf(const CurrentState& state) const {
  const GreyWindow window = WindowOf(state);
  return {Truncate(window.low()), Truncate(window.high())};
}

ValueRange TgbImageInstanceModule::VOIBounds(std::int32_t image) const { return BoundsOf(StateOf(image)); }

GreyWindow TgbImageInstanceModule::GetVOIWindow(std::int32_t image) const { return WindowOf(StateOf(image)); }

ValueRange TgbImageInstanceModule::WindowBounds(std::int32_t image) const {
  const CurrentState state = StateOf(image);
  const ValueRange bounds = BoundsOf(state);
  if (!state.ShownVOI() || state.image().ActiveIndex > 0) return bounds;
  // For active index 0 the bounds widen to take in the pixels: an item from 100 to 300 over pixels
  // from 10 to 40 gives 10 to 300.
  return Union(bounds, state.image().valueRange().value_or(ModalityRange(state)));
}

GreyWindow TgbImageInstanceModule::ToValues(std::int32_t image, const GreyWindow& window) const {
  const CurrentState state = StateOf(image);
  if (IsTable(state.ShownVOI())) return window;
  const ndl::ValueScale scale = ScaleOf(state);
  // As many decimals as the step calls for: a step of 0.25 gives one, so a width of 11 samples,
  // 2.75, is told as 2.8. Steps of 1 and more give whole numbers.
  const double parts = std::pow(10, std::max(0.0, std::ceil(-std::log10(scale.step))));
  const auto cut = [=](double value) { return std::round(value * parts) / parts; };
  return {cut(window.width * scale.step), cut(scale.ToValue(window.centre))};
}

std::optional<GreyWindow> TgbImageInstanceModule::CarryWindow(const GreyWindow& window, std::int32_t from,
                                                              std::int32_t to) const {
  if (from == to) return window;
  // Nothing under a table.
  const auto scale_of = [this](std::int32_t image) {
    const CurrentState state = StateOf(image);
    return IsTable(state.ShownVOI()) ? std::nullopt : std::optional(ScaleOf(state));
  };
  const auto old = scale_of(from), own = scale_of(to);
  // Two images under tables are equal here too, both being empty, and the window passes unchanged.
  // If just one has a table, there is no common scale and the result is empty.
  if (old == own) return window;
  if (!old || !own) return std::nullopt;
  // The width needs only the steps: 400 at step 1 is 800 at step 0.5. The centre goes through the
  // real value, because the scales may also start at different points.
  return GreyWindow{WithoutRoundingError(window.width * old->step / own->step),
                    WithoutRoundingError(own->ToSample(old->ToValue(window.centre)))};
}

void TgbImageInstanceModule::ChooseWindow(const ChosenWindow& chosen) {
  // The bool picks the slot: 0 for images without a table, 1 for those under one. A choice in one
  // slot leaves the other alone.
  chosen_windows_[IsTable(StateOf(chosen.image).ShownVOI())] = chosen;
}

std::optional<GreyWindow> TgbImageInstanceModule::GetChosenWindow(std::int32_t image) const {
  const auto& chosen = chosen_windows_[IsTable(StateOf(image).ShownVOI())];
  // The states are read now, not when the window was chosen. If the chosen image has gained or
  // lost a table since, its window isn't carried to another image.
  return chosen ? CarryWindow(chosen->window, chosen->image, image) : std::nullopt;
}

}  // namespace NUV_image
