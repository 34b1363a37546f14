#include "module/presentation/softcopy_voi_lut.h"

#include "file/dicom_file.h"

namespace ndl_impl {

void ReadSoftcopyVOILUTSequenceItem(const AttributeReader& data, Items<ndl::VOILUTSet>& items) {
  auto set = std::make_unique<TanDICOMObjectModuleSet<ndl::ModuleNumber::kVOILUT>>();
  if (set->LoadFromDataSet(NUV_dicom::TanDicomFileObject(), data) &&
      ReadReferencedImageSequence(data, set->ReferencedImages())) {
    items.push_back(std::move(set));
  }
}

bool WriteSoftcopyVOILUTSequenceItem(AttributeWriter& target, const ndl::VOILUTSet& item) {
  if (!item.WriteItems(target)) return false;
  // A set writes its references only beside tables. Windows without them would apply to every image.
  return target.Written().Has(tags::kReferencedImageSequence) ||
         WriteReferencedImageSequence(target, item.ReferencedImages());
}

}  // namespace ndl_impl
