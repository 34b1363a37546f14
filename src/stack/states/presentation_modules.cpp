/*
 * Reads the module sets of images and presentation-state files, and replaces the rescale of
 * certain CT images. Both readers rest on `AppendSets`, which keeps only sets that have items.
 * Where the fixed rescale applies, the windows are recomputed with it, so that they still select
 * the same stored values. A separate check limits the number of items times images.
 */
#include "stack/states/presentation_modules.h"

#include <set>

#include "file/file_proxy.h"
#include "module/presentation/softcopy_voi_lut.h"
#include "stack/states/presentation_state.h"

namespace ndl {
namespace {

using enum ModuleNumber;
using ndl_impl::RescaleFormula;
using NUV_dicom::TanDicomFileObject;

constexpr NUV_dicom::TanTag kManufacturerModelName = 0x0008'1090;
constexpr std::string_view kModelsWithFixedRescale[] = {"VARICAM", "QUASAR", "INFINIA"};
constexpr double kFixedIntercept = -1000;

constexpr std::int64_t kMostListedItems = 1 << 23;  // of all images

// Answers how many of the modules the file has.
template <ModuleNumber... Modules>
std::size_t AppendSets(ModuleSets& sets, const TanDicomFileObject& file) {
  const auto append = [&](auto set) { return set && !set->IsEmpty() && sets.emplace_back(std::move(set)); };
  // The fold appends in the order of the template arguments and adds 1 for each set that is kept.
  std::size_t count = 0;
  ((count += append(TanDICOMObjectModuleFactory<Modules>::Create(file))), ...);
  return count;
}

bool HasFixedRescale(const TanDicomFileObject& file) {
  const std::string model = ndl_impl::AttributeReader(&file.GetContent()).Text(kManufacturerModelName);
  return std::ranges::count(kModelsWithFixedRescale, model) > 0 && file.GetModality() == "CT";
}

// Makes windows that are meant for the values of `from` show the same stored values after `to`.
void ReexpressWindows(DICOM_OBJECT_MODULE_SET_INTERFACE<iDICOM_VOI_LUT>& windows, const RescaleFormula& from,
                      const RescaleFormula& to) {
  for (std::int32_t i = 0; i < windows.Count(); ++i) {
    iDICOM_VOI_LUT& window = windows.At(i);
    const auto* old = window.GetFormula();
    // Only windows given by a formula depend on the rescale in this way; tables are left alone.
    if (!old) continue;
    // Goes back to the stored value, then forward. From slope 2 and intercept -1000 to slope 1 and
    // -1000, a center of 40 is stored value 520 and becomes -480; a width of 400 becomes 200.
    const double center = (old->center - from.intercept) / from.slope * to.slope + to.intercept;
    const double width = old->width / from.slope * to.slope;
    old->sigmoid_bits ? window.SetSigmoidWindow(*old->sigmoid_bits, center, width, old->explanation)
                      : window.SetLinearWindow(center, width, old->explanation);
  }
}

void ApplyFixedRescale(ModuleSets& sets) {
  const RescaleFormula identity(1, 0), fixed(1, kFixedIntercept);
  // Without a modality set the values are the stored ones, so an identity is added for the steps
  // below to replace.
  if (!FindModuleSet<kModalityLUT>(sets)) {
    auto added = std::make_unique<ndl_impl::TanDICOMObjectModuleSet<kModalityLUT>>();
    added->Insert(kAtEnd).SetRescale(ModalityLUTType::kNone, identity.slope, identity.intercept);
    sets.push_back(std::move(added));
  }
  iDICOM_MODALITY_LUT& modality = FindModuleSet<kModalityLUT>(sets)->Front();
  // With a modality table, neither it nor the windows change.
  if (!modality.GetFormula()) return;
  // Copied before `SetRescale` replaces it. The identity stands in for a slope of 0, by which
  // `ReexpressWindows` would divide.
  const RescaleFormula stated = modality.GetFormula()->slope == 0 ? identity : *modality.GetFormula();
  modality.SetRescale(modality.GetModalityLUTType(), fixed.slope, fixed.intercept);
  if (auto* windows = FindModuleSet<kVOILUT>(sets)) ReexpressWindows(*windows, stated, fixed);
}

}  // namespace

bool ReadPresentationModuleSets(ModuleSets& sets, const TanDicomFileObject& file) {
  ModuleSets read;
  AppendSets<kModalityLUT, kVOILUT, kSpatialTransformation, kDisplayedArea, kGraphicAnnotation,
             kSoftcopyVOILUT, kPresentationLUT, kPaletteColorLUT, kOverlay, kShutter, kMask>(read, file);
  // Works on `read` alone, so sets that the caller already had stay untouched.
  if (HasFixedRescale(file)) ApplyFixedRescale(read);
  std::ranges::move(read, std::back_inserter(sets));
  // Moving the elements out doesn't change their number, so this still tells whether there were
  // any.
  return !read.empty();
}

bool CanBeListedBy(std::int64_t image_count, const ModuleSets& sets) {
  std::int64_t items = 0;
  for (const auto& set : sets) items += set->Count();
  // A softcopy item counts once for itself and once for each of its windows.
  if (const auto* softcopy = FindModuleSet<kSoftcopyVOILUT>(sets)) {
    for (const VOILUTSet& windows : *softcopy) items += windows.Count();
  }
  // The limit is 8388608: 2000 items for 4000 images pass, 3000 for 3000 don't.
  return items * image_count <= kMostListedItems;
}

std::vector<ModuleSets> ReadPresentationStates(std::span<const std::string> file_names) {
  std::vector<ModuleSets> states;
  std::set<std::string_view> seen;
  for (const std::string& name : file_names) {
    TanDicomFileObject file;
    ModuleSets sets;
    // The order matters: a repeated name is dropped before its file is read, and the modules are
    // only looked for after a successful read. `sets` is kept only if every step succeeds.
    if (seen.insert(name).second &&
        NUV_dicom::GetDICOMFileObjectProxy()->ReadWhole(name, file) == NUV_dicom::kProxyOk &&
        AppendSets<kIdentification, kRelationship>(sets, file) == 2 &&
        ReadPresentationModuleSets(sets, file)) {
      states.push_back(std::move(sets));
    }
  }
  return states;
}

}  // namespace ndl
