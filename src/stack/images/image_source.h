#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "file/dicom_file.h"
#include "module/image/frame_groups.h"
#include "module/image/general_image.h"
#include "module/image/multi_frame.h"
#include "module/image/sop_common.h"
#include "stack/images/measurement_regions.h"
#include "stack/states/presentation_modules.h"

namespace ndl {

// A file, read up to its pixel data, and what it says about each of its frames. Frames count from 0.
class ImageSource {
 public:
  // Null for a file that can't be read, isn't an image, or has samples that we can't make a frame of.
  static std::unique_ptr<ImageSource> Read(const std::string& name);

  const NUV_dicom::TanDicomFileObject& file() const { return file_; }
  const TanDICOMImageViewImagePixelMacro& pixelMacro() const { return pixel_macro_; }
  const iSOP_COMMON& sopCommon() const { return sop_common_.Front(); }
  std::int32_t FrameCount() const { return pixel_data_.Front().Count(); }

  // Nothing for a frame that the file lacks.
  std::optional<TanDICOMImageView> ViewOf(std::int32_t frame) const;
  TanDICOMImageViewImagePlane PlaneOf(std::int32_t frame) const;
  // What its pixels measure. All frames of an ultrasound file share their regions.
  std::shared_ptr<const TanDICOMImageViewMeasurementRegions> RegionsOf(std::int32_t frame) const;
  // Those of the file, which its frames share; before them the rescale and the windows of an enhanced frame.
  // The overlays are the frame's own, where frames have some.
  ModuleSets PresentationModulesOf(std::int32_t frame) const;

 private:
  template <ModuleNumber N>
  using Set = ndl_impl::TanDICOMObjectModuleSet<N>;

  bool LoadModules();
  bool LoadFrameGroups();
  // Null unless the file is an enhanced one and has the frame.
  const iFUNCTIONAL_GROUP_MACRO* GroupsOf(std::int32_t frame) const;

  NUV_dicom::TanDicomFileObject file_;
  std::shared_ptr<ObjectIdentity> identity_;
  TanDICOMImageViewImagePixelMacro pixel_macro_;
  Set<ModuleNumber::kPixelData> pixel_data_;
  Set<ModuleNumber::kGeneralImage> general_image_;
  Set<ModuleNumber::kSOPCommon> sop_common_;
  Set<ModuleNumber::kImagePlane> planes_;
  Set<ModuleNumber::kMultiFrame> multi_frame_;
  std::shared_ptr<const TanDICOMImageViewMeasurementRegions> ultrasound_regions_;
  ModuleSets presentation_modules_;
  std::vector<iFUNCTIONAL_GROUP_MACRO> frame_groups_;  // they hold over what the file says as a whole
};

}  // namespace ndl
