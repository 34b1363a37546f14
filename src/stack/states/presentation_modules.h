// The module sets that say how an image is to be shown, from its own file or from a presentation-state file.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "module/presentation/identification.h"
#include "module/presentation/modality_lut.h"
#include "module/presentation/relationship.h"
#include "module/presentation/voi_lut.h"

namespace ndl {

// The frames of a file share its sets. Of several sets of one module, the first counts.
using ModuleSets = std::vector<std::shared_ptr<iDICOM_OBJECT_MODULE_SET_GENERAL>>;

// The first set of that module that has items; null when there is none.
template <ModuleNumber N>
ndl_impl::TanDICOMObjectModuleSet<N>* FindModuleSet(const ModuleSets& sets) {
  for (const auto& set : sets) {
    if (set && set->GetModuleNumber() == N && !set->IsEmpty()) {
      return static_cast<ndl_impl::TanDICOMObjectModuleSet<N>*>(set.get());
    }
  }
  return nullptr;
}

// Appends a set for each presentation module that the file has; false when there is none. CT images of three
// camera models get the rescale that holds for them, whatever they say, and their windows follow.
bool ReadPresentationModuleSets(ModuleSets& sets, const NUV_dicom::TanDicomFileObject& file);

// Whether each of so many images can have a list of all these items. Otherwise a small file could ask for
// gigabytes: no real one has thousands of windows for thousands of frames.
bool CanBeListedBy(std::int64_t image_count, const ModuleSets& sets);

// The sets of each file: identification, relationship and at least one presentation module. A file that
// can't be read or lacks one of these is left out, and one that is named twice is read once.
std::vector<ModuleSets> ReadPresentationStates(std::span<const std::string> file_names);

}  // namespace ndl
