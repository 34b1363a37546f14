#include "stack/images/own_modules.h"

#include "module/presentation/mask.h"

namespace ndl {
namespace {

constexpr std::int32_t kLowestSlopeLimit = 16;

}  // namespace

std::optional<std::int32_t> SelectStartImage(const ModuleSets& modules) {
  const auto* masks = FindModuleSet<ModuleNumber::kMask>(modules);
  if (!masks || masks->Front().IsEmpty()) return std::nullopt;
  const iMASK& mask = masks->Front();
  if (const auto& ranges = mask.ApplicableFrameRanges(); !ranges.IsEmpty())
    return ranges.Front().GetFirstFrame() - 1;
  if (const auto& numbers = mask.MaskFrameNumbers(); !numbers.IsEmpty()) {
    const auto is_first = [](const iFRAME_NUMBER& number) { return number.GetFrameNumber() == 1; };
    return std::ranges::all_of(numbers, is_first) ? 1 : 0;
  }
  return std::max<std::int32_t>(mask.GetTIDOffset(), 0);
}

void LimitRescaleSlope(const ModuleSets& modules, const TanDICOMImageViewImagePixelMacro& pixels) {
  auto* modality = FindModuleSet<ModuleNumber::kModalityLUT>(modules);
  if (!modality || !modality->Front().GetFormula()) return;
  iDICOM_MODALITY_LUT& item = modality->Front();
  const double slope = item.GetFormula()->slope;
  const std::int32_t spare_bits = pixels.IsSigned() ? 0 : pixels.bitsAllocated - pixels.bitsStored;
  const double limit = std::max(1 << spare_bits, kLowestSlopeLimit);
  if (!(slope > limit)) return;

  item.SetRescale(item.GetModalityLUTType(), limit, item.GetFormula()->intercept);
  auto* windows = FindModuleSet<ModuleNumber::kVOILUT>(modules);
  for (std::int32_t i = 0; windows && i < windows->Count(); ++i) {
    ReexpressWindow(windows->At(i), {slope, 0}, {limit, 0});
  }
}

}  // namespace ndl
