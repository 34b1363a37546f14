/*
 * Derives the index at which subtraction begins from the mask module, trying the applicable
 * ranges, then the mask frames, then the TID offset.
 */
#include "stack/images/start_image.h"

#include "module/presentation/mask.h"

namespace ndl {

std::optional<std::int32_t> SelectStartImage(const ModuleSets& modules) {
  const auto* masks = FindModuleSet<ModuleNumber::kMask>(modules);
  if (!masks || masks->Front().IsEmpty()) return std::nullopt;
  const iMASK& mask = masks->Front();
  if (const auto& ranges = mask.ApplicableFrameRanges(); !ranges.IsEmpty())
    return ranges.Front().GetFirstFrame() - 1;
  if (const auto& numbers = mask.MaskFrameNumbers(); !numbers.IsEmpty()) {
    const auto is_first = [](const iFRAME_NUMBER& number) { return number.GetFrameNumber() == 1; };
    // When frame 1 is the only mask, subtraction begins behind it, at index 1.
    return std::ranges::all_of(numbers, is_first) ? 1 : 0;
  }
  // A negative offset becomes 0.
  return std::max<std::int32_t>(mask.GetTIDOffset(), 0);
}

}  // namespace ndl
