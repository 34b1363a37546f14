/*
 * Derives the image where subtraction begins from an image's mask module, and lowers a rescale
 * slope that is too steep. The latter never edits a set in place: it puts changed copies at the
 * front of the list.
 */
#include "stack/images/own_modules.h"

#include "module/presentation/mask.h"

namespace ndl {
namespace {

constexpr std::int32_t kLowestSlopeLimit = 16;

template <typename Set>
Set& PutCopyInFront(const Set& set, ModuleSets& modules) {
  const auto copy = std::make_shared<Set>(set);
  // Thrown before the insertion, so `modules` is unchanged when a copy falls short.
  if (copy->Count() != set.Count()) throw std::bad_alloc();
  modules.insert(modules.begin(), copy);
  return *copy;
}

}  // namespace

std::optional<std::int32_t> SelectStartImage(const ModuleSets& modules) {
  const auto* masks = FindModuleSet<ModuleNumber::kMask>(modules);
  if (!masks || masks->Front().IsEmpty()) return std::nullopt;
  const iMASK& mask = masks->Front();
  // Frame numbers count from 1, indices from 0.
  if (const auto& ranges = mask.ApplicableFrameRanges(); !ranges.IsEmpty())
    return ranges.Front().GetFirstFrame() - 1;
  if (const auto& numbers = mask.MaskFrameNumbers(); !numbers.IsEmpty()) {
    const auto is_first = [](const iFRAME_NUMBER& number) { return number.GetFrameNumber() == 1; };
    return std::ranges::all_of(numbers, is_first) ? 1 : 0;
  }
  return std::max<std::int32_t>(mask.GetTIDOffset(), 0);
}

void LimitRescaleSlope(ModuleSets& modules, const TanDICOMImageViewImagePixelMacro& pixels) {
  const auto* modality = FindModuleSet<ModuleNumber::kModalityLUT>(modules);
  const auto* stated = modality ? modality->Front().GetFormula() : nullptr;
  const std::int32_t spare_bits = pixels.IsSigned() ? 0 : pixels.bitsAllocated - pixels.bitsStored;
  // 12 bits stored of 16 allow a slope of 16, and 10 of 16 allow 64. Without spare bits the shift
  // gives 1, which is raised to 16.
  const double limit = std::max(1 << spare_bits, kLowestSlopeLimit);
  if (!stated || !(stated->slope > limit)) return;

  iDICOM_MODALITY_LUT& lowered = PutCopyInFront(*modality, modules).Front();
  lowered.SetRescale(lowered.GetModalityLUTType(), limit, stated->intercept);
  if (const auto* windows = FindModuleSet<ModuleNumber::kVOILUT>(modules)) {
    // Windows are stated in rescaled values, so they need both the old formula and the new one.
    ReexpressWindows(PutCopyInFront(*windows, modules), *stated, {limit, stated->intercept});
  }
}

}  // namespace ndl
