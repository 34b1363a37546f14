// The functional groups of one frame of an enhanced image.
#pragma once

#include <string>
#include <string_view>

#include "module/image/image_plane.h"
#include "module/presentation/modality_lut.h"
#include "module/presentation/voi_lut.h"

namespace ndl_impl {

// A frame's place in its stack and in time.
class TanFrameContent : public ModuleItem<TanFrameContent> {
 public:
  static constexpr std::int32_t kUnset = -1;

  bool IsEmpty() const { return *this == TanFrameContent(); }
  const std::string& GetStackID() const { return stack_id_; }
  std::int32_t GetInStackPositionNumber() const { return in_stack_position_; }
  std::int32_t GetTemporalPositionIndex() const { return temporal_position_; }

  void SetStackID(std::string_view id) { stack_id_ = id; }
  void SetInStackPositionNumber(std::int32_t number) { in_stack_position_ = number; }
  void SetTemporalPositionIndex(std::int32_t index) { temporal_position_ = index; }

  friend bool operator==(const TanFrameContent&, const TanFrameContent&) = default;

 private:
  std::string stack_id_;
  std::int32_t in_stack_position_ = kUnset;
  std::int32_t temporal_position_ = kUnset;
};

class TanFunctionalGroupMacro : public ModuleItem<TanFunctionalGroupMacro> {
 public:
  // Unless it has a laterality, a type, a pixel value transformation and a frame content.
  bool IsEmpty() const;
  char GetFrameLaterality() const { return laterality_; }  // one of "RLUB", or 0
  const std::string& GetFrameType() const { return frame_type_; }
  std::int32_t GetFrameNumber() const { return frame_number_; }  // in the data set, from 1

  TanFrameContent& FrameContent() { return content_; }
  TanImagePlane& ImagePlane() { return plane_; }
  TanModalityObject& PixelValueTransformation() { return transformation_; }
  TanCollection<TanVOIObject>& FrameVOILUTs() { return voi_luts_; }
  const TanFrameContent& FrameContent() const { return content_; }
  const TanImagePlane& ImagePlane() const { return plane_; }
  const TanModalityObject& PixelValueTransformation() const { return transformation_; }
  const TanCollection<TanVOIObject>& FrameVOILUTs() const { return voi_luts_; }

  void SetFrameLaterality(char laterality) { laterality_ = laterality; }
  void SetFrameType(std::string_view type) { frame_type_ = type; }
  void SetFrameNumber(std::int32_t number) { frame_number_ = number; }

  // Both pass over a list of nothing but empty VOI LUTs in `other`.
  void Assign(const TanFunctionalGroupMacro& other);
  bool Equals(const TanFunctionalGroupMacro& other) const;

 private:
  TanFrameContent content_;
  TanImagePlane plane_;
  TanModalityObject transformation_;
  TanCollection<TanVOIObject> voi_luts_;
  char laterality_ = 0;
  std::string frame_type_;
  std::int32_t frame_number_ = -1;
};

// Reads an item of the shared or the per-frame sequence over what `frame` holds. Its VOI LUTs are added.
void ReadFrameGroups(const AttributeReader& groups, const NUV_dicom::TanDicomFileObject& file,
                     TanFunctionalGroupMacro& frame);

}  // namespace ndl_impl

namespace ndl {

using iDICOM_FRAME_CONTENT = ndl_impl::TanFrameContent;
using iFUNCTIONAL_GROUP_MACRO = ndl_impl::TanFunctionalGroupMacro;

}  // namespace ndl
