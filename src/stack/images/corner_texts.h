#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "stack/info/visual_info_sets.h"

namespace ndl {

// The information objects of a set's images: one for the program's settings file, and one for each extra one.
class CornerTexts {
 public:
  // New, empty objects, for the settings files that are in the folder now.
  void Reset(const std::string& program_folder, std::int32_t image_count);
  void Load(std::int32_t index, const NUV_dicom::TanDicomFileObject& file, std::int32_t frame) const {
    NUV_image::LoadVisualInfo(set_, settings_file_, extra_sets_, extra_settings_files_, index, file, frame);
  }

  const NUV_image::iVISUAL_DICOM_INFO_OBJECT_SET& set() const { return set_; }
  // In the order of their files' names.
  const NUV_image::iVISUAL_DICOM_INFO_OBJECT_SET_COLLECTION& extraSets() const { return extra_sets_; }

 private:
  std::string settings_file_;
  std::vector<std::string> extra_settings_files_;
  NUV_image::iVISUAL_DICOM_INFO_OBJECT_SET set_;
  NUV_image::iVISUAL_DICOM_INFO_OBJECT_SET_COLLECTION extra_sets_;
};

}  // namespace ndl
