#pragma once

#include <cstddef>
#include <vector>

namespace NUV_image {

// Which images showed a VOI item before all of them were switched off. An index beyond the size has none.
class TgbExistedVOILutsInImageSet {
 public:
  void Resize(std::size_t count) { flags_.resize(count); }
  void Clear() { flags_.clear(); }

  bool GetAt(std::size_t image) const { return image < flags_.size() && flags_[image]; }
  void SetAt(std::size_t image, bool existed) {
    if (image < flags_.size()) flags_[image] = existed;
  }

 private:
  std::vector<bool> flags_;
};

using iEXISTED_VOI_LUTS_IN_IMAGE_SET = TgbExistedVOILutsInImageSet;

}  // namespace NUV_image
