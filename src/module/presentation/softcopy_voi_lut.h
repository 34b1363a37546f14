// The Softcopy VOI LUT module of a presentation state. Each item is a whole VOI LUT set, whose referenced
// images are those to which its windows and tables apply.
#pragma once

#include "module/presentation/voi_lut.h"

namespace ndl_impl {

// No item when one of its references can't be read.
void ReadSoftcopyVOILUTSequenceItem(const AttributeReader& data, Items<ndl::VOILUTSet>& items);
bool WriteSoftcopyVOILUTSequenceItem(AttributeWriter& target, const ndl::VOILUTSet& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kSoftcopyVOILUT>
    : TanDICOMObjectModuleSetFromSQ<tags::kSoftcopyVOILUTSequence, ReadSoftcopyVOILUTSequenceItem,
                                    WriteSoftcopyVOILUTSequenceItem> {
  using Factory = ndl::TanDICOMObjectModuleFactory<ndl::ModuleNumber::kVOILUT>;
  static constexpr char kTagText[] = "DICOM-SOFTCOPY-VOI-LUT-MODULE";
};

}  // namespace ndl_impl
