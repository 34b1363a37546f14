// The module's way to the presentation states of each image, and to their VOI items.
#include <algorithm>

#include "display/instance/image_module.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using State = ndl::TanStackViewPresentationState;

// Whatever is neither a table nor a sigmoid window counts as a plain window.
char16_t KindCharacter(const ndl::iDICOM_VOI_LUT& item) {
  if (item.GetKind() == ndl::LUTKind::kTable) return u'1';
  return item.GetKind() == ndl::LUTKind::kSigmoidWindow ? u'2' : u'0';
}

// From the range 0 to `from` into the range 0 to `to`.
std::int32_t Rescaled(std::int64_t value, std::int32_t from, std::int32_t to) {
  // Half of `from` is added first, so a value that isn't negative is rounded to the nearest: 128
  // of 255 into 0 to 4095 is (524160 + 127) / 255 = 2056. The 64-bit `value` keeps a product such
  // as 65535 * 65535 from overflowing. `from` mustn't be 0.
  return (value * to + from / 2) / from;
}

// Reads both states directly, so the caller must hold the locks of both images. A new part of a
// state that changes the picture has to be compared here too, or differing states would count as
// equal.
bool ShowTheSame(const State& a, const State& b) {
  const auto& [a_tables, b_tables] = std::tie(a.LookupTables, b.LookupTables);
  return a.Label == b.Label && a.Settings.DisplayedArea.Equals(b.Settings.DisplayedArea) &&
         a.Settings.SpatialTransformation.Equals(b.Settings.SpatialTransformation) &&
         a_tables.VOILUT.Equals(b_tables.VOILUT) && a_tables.ModalityLUT.Equals(b_tables.ModalityLUT) &&
         a_tables.PresentationLUT.Equals(b_tables.PresentationLUT) &&
         a_tables.PaletteColorLUT.Equals(b_tables.PaletteColorLUT) &&
         a.Objects.Overlay.Equals(b.Objects.Overlay) &&
         a.Objects.GraphicAnnotation.Equals(b.Objects.GraphicAnnotation) &&
         a.Objects.Shutter.Equals(b.Objects.Shutter) &&
         a.Operations.MaskOperations.Equals(b.Operations.MaskOperations);
}

}  // namespace

// An image that is being decoded anew, as after a change of its tables, is waited for: its states mustn't
// seem to vanish meanwhile.
bool TgbImageInstanceModule::IsImageReady(std::int32_t image) const {
  // The index is checked before the image set is asked for the image. One that isn't complete is
  // answered at once; only a queued one is waited for, and its state is then read again, since
  // decoding may have ended without a frame.
  if (!Exists(image)) return false;
  const ndl::TanDICOMInstanceStackImage& record = image_set()->GetImage(image);
  if (!record.IsComplete()) return false;
  if (record.state() == ndl::ImageState::kQueued) image_set()->WaitWhileQueued(image);
  return record.state() != ndl::ImageState::kNotLoaded;
}

// The result holds the image's lock for as long as it lives. It tests false for an image that
// isn't ready, so callers test it before they reach through it.
CurrentState TgbImageInstanceModule::StateOf(std::int32_t image) const {
  return IsImageReady(image) ? CurrentState(image_set()->GetImage(image)) : CurrentState();
}

CurrentState TgbImageInstanceModule::AwaitStateWithVOI(std::int32_t image) const {
  // `StateOf` alone would answer at once for an image that was never complete. The wait comes
  // before the lock is taken.
  if (Exists(image)) image_set()->WaitWhileQueued(image);
  CurrentState state = StateOf(image);
  // A state without VOI items is given back as an empty one, so that one test tells callers both
  // that the image is ready and that `VOILUT` has an item to work on.
  return state && !state->LookupTables.VOILUT.IsEmpty() ? std::move(state) : CurrentState();
}

std::int32_t TgbImageInstanceModule::GetPresentationStateIndex(std::int32_t image) const {
  return IsImageReady(image) ? image_set()->GetImage(image).ActiveIndex.load() : -1;
}

void TgbImageInstanceModule::SelectPresentationState(std::int32_t image, std::int32_t index) {
  {
    const CurrentState state = StateOf(image);
    if (!state || index < 0) return;
    if (index >= std::ssize(state.image().Records)) index = 0;
    state.image().SelectPresentationState(index);
    // This takes the state already held, not the image's number: `StateOf` would ask for a lock
    // that this thread still has.
    ResetValueRange(state);
  }
  // Reached only after a selection, and with the corrected index: of 3 states, index 7 is
  // remembered as 0. A refused call leaves the last selection as it was.
  last_selected_image_ = image;
  last_selected_state_ = index;
}

std::string TgbImageInstanceModule::GetPresentationStateLabels(std::int32_t image) const {
  std::string labels;
  if (const CurrentState state = StateOf(image)) {
    for (const State& record : state.image().Records) labels += record.Label + '\n';
  }
  return labels;
}

bool TgbImageInstanceModule::HaveEqualPresentationStates(std::int32_t image_a, std::int32_t image_b) const {
  // Both checks come before the first lock, because `IsImageReady` may wait for the loader.
  if (!IsImageReady(image_a) || !IsImageReady(image_b)) return false;
  // Two locks are always taken in the order of their images.
  const CurrentState first(image_set()->GetImage(std::min(image_a, image_b)));
  // Calls with (5, 2) and (2, 5) both lock image 2 first, so two threads can't each hold one image
  // and wait for the other.
  const CurrentState second(image_set()->GetImage(std::max(image_a, image_b)));
  return ShowTheSame(*first, *second);
}

std::int32_t TgbImageInstanceModule::FindImageWithMaskOperations() const {
  for (std::int32_t image = 0; image < GetImageCount(); ++image) {
    ndl::TanDICOMInstanceStackImage& record = image_set()->GetImage(image);
    // Unlike `StateOf`, this doesn't wait for queued images; those not complete are passed over,
    // so the answer can change while images load. The temporary state gives up its lock before the
    // next image is looked at.
    if (record.IsComplete() && !CurrentState(record)->Operations.MaskOperations.IsEmpty()) return image;
  }
  return -1;
}

std::vector<std::uint16_t> TgbImageInstanceModule::GetPresentationLevels(std::int32_t image,
                                                                         std::int32_t bits) const {
  const CurrentState state = StateOf(image);
  const auto* item = state && IsMonochrome() ? state->LookupTables.PresentationLUT.GetTableInUse() : nullptr;
  if (!item) return {};
  const ndl_impl::TanLUTData& table = *item->GetTable();
  // `bits` must be from 1 to 16: 0 would make `white` a zero divisor, and a level of more than 16
  // bits doesn't fit the result.
  const std::int32_t white = (1 << bits) - 1;
  // The largest output of the table. At least one bit is counted, so `top` is never 0 when it
  // divides below.
  const std::int32_t top = (1 << std::clamp(table.GetOutputBits(), 1, table.GetBitsPerEntry())) - 1;
  std::vector<std::uint16_t> levels(white + 1);
  for (std::int32_t level = 0; level <= white; ++level) {
    // Levels are spread over the table's entries, and the entry is scaled back. With 8 bits and
    // 1024 entries of 10 bits, level 128 reads entry 514; if that holds 514, the result is (514 *
    // 255 + 511) / 1023 = 128. Level 255 reads the last entry, 1023.
    const std::int32_t input = table.GetFirstMapped() + Rescaled(level, white, table.GetCount() - 1);
    levels[level] = Rescaled(std::min(table.GetValue(input), top), top, white);
  }
  return levels;
}

bool TgbImageInstanceModule::IsNegative(std::int32_t image) const {
  const CurrentState state = StateOf(image);
  const auto* items = state && IsMonochrome() ? &state->LookupTables.PresentationLUT : nullptr;
  if (items && items->GetTableInUse()) return false;  // it alone says what is dark
  // A shape counts only in a state other than 0, the image as it was acquired. Otherwise, and
  // without a state, the photometric code decides, which for colour gives false.
  if (items && state.image().ActiveIndex > 0 && !items->IsEmpty())
    return items->GetActive().GetShape() == ndl::PresentationLUTShape::kInverse;
  return GetPhotometricCode() == PhotometricCode::kMonochrome1;
}

// Doesn't wait for an image that hasn't been read yet, as `IsVOIShown` does.
bool TgbImageInstanceModule::HasShownVOI(std::int32_t image) const { return StateOf(image).ShownVOI(); }

std::u16string TgbImageInstanceModule::GetVOILutList(std::int32_t image) const {
  std::u16string list;
  const CurrentState state = StateOf(image);
  // The lines follow the order of the items, so a line's position, counted from 0, is the index
  // that `SelectVOI` takes.
  for (std::int32_t i = 0; state && i < state->LookupTables.VOILUT.Count(); ++i) {
    const ndl::iDICOM_VOI_LUT& item = state->LookupTables.VOILUT.At(i);
    list += KindCharacter(item) + std::u16string(item.GetExplanation()) + u'\n';
  }
  return list;
}

std::int32_t TgbImageInstanceModule::GetVOIIndex(std::int32_t image) const {
  const CurrentState state = AwaitStateWithVOI(image);
  return state ? state->LookupTables.VOILUT.GetActiveIndex() : -1;
}

bool TgbImageInstanceModule::IsVOIShown(std::int32_t image) const {
  return AwaitStateWithVOI(image).ShownVOI();
}

void TgbImageInstanceModule::SelectVOI(std::int32_t image, std::int32_t index) {
  const CurrentState state = AwaitStateWithVOI(image);
  if (!state) return;
  auto& items = state->LookupTables.VOILUT;
  // An index out of range keeps the active item but still shows it: with 2 items, index 5 only
  // switches the VOI on.
  if (index >= 0 && index < items.Count()) items.SetActiveIndex(index);
  items.SetEnabled(true);
}

void TgbImageInstanceModule::EnableVOI(std::int32_t image) {
  if (const CurrentState state = AwaitStateWithVOI(image)) state->LookupTables.VOILUT.SetEnabled(true);
}

void TgbImageInstanceModule::DisableVOI(std::int32_t image) {
  // The active index isn't touched here, nor in `EnableVOI`.
  if (const CurrentState state = AwaitStateWithVOI(image)) state->LookupTables.VOILUT.SetEnabled(false);
}

}  // namespace NUV_image
