/*
 * Records a value's new length and passes the old one to the element around it.
 */
#include "element/value.h"

#include <utility>

#include "element/element.h"

namespace NUV_dicom {

void TanValueBasis::SetLength(std::uint64_t length) {
  const std::uint64_t old_length = std::exchange(length_, length);
  if (element_) element_->OnValueLengthChanged(old_length);
}

}  // namespace NUV_dicom
