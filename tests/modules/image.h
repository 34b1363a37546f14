// The items of the image modules as text.
#pragma once

#include "module/image/sop_common.h"
#include "tests/modules/fields.h"

inline std::string Describe(const ndl::iSOP_COMMON& item) {
  const ndl::iINSTANCE& instance = item.Instance();
  return Field("class", item.GetSOPClassUID()) + Field("instance", item.GetSOPInstanceUID()) +
         Field("number", instance.GetInstanceNumber()) +
         Field("created", instance.GetInstanceCreationDate(), instance.GetInstanceCreationTime()) +
         Field("creator", instance.GetInstanceCreatorUID()) +
         Field("charset", item.GetSpecificCharacterSet()) +
         Field("frame_of_reference", item.GetFrameOfReferenceUID());
}
