// How sets and items name the images, and the frames of them, to which they apply.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "module/collection.h"
#include "module/item.h"

namespace ndl_impl {

class AttributeReader;
class AttributeWriter;

// Names an instance. UIDs are compared byte for byte.
class TanSOPUIDPair : public ModuleItem<TanSOPUIDPair> {
 public:
  TanSOPUIDPair() = default;
  TanSOPUIDPair(std::string_view class_uid, std::string_view instance_uid)
      : instance_uid_(instance_uid), class_uid_(class_uid) {}

  bool IsEmpty() const { return class_uid_.empty() || instance_uid_.empty(); }
  const std::string& GetSOPClassUID() const { return class_uid_; }
  const std::string& GetSOPInstanceUID() const { return instance_uid_; }
  bool Set(std::string_view class_uid, std::string_view instance_uid) {
    return Update(class_uid, instance_uid);
  }

  friend bool operator==(const TanSOPUIDPair&, const TanSOPUIDPair&) = default;

 private:
  std::string instance_uid_;  // compared first: it is the one that differs
  std::string class_uid_;
};

// Names a frame of an image, counted from 1, or all of them.
class TanImageSOPInstanceReferenceMacro : public ModuleItem<TanImageSOPInstanceReferenceMacro> {
 public:
  static constexpr std::int32_t kAllFrames = 0;
  static constexpr std::int32_t kUnset = -1;

  TanImageSOPInstanceReferenceMacro() = default;
  // Throws `std::runtime_error` for a negative frame number.
  TanImageSOPInstanceReferenceMacro(std::string_view class_uid, std::string_view instance_uid,
                                    std::int32_t frame_number);

  bool IsEmpty() const { return image_.IsEmpty() || frame_number_ == kUnset; }
  const TanSOPUIDPair& Image() const { return image_; }
  const std::string& GetSOPClassUID() const { return image_.GetSOPClassUID(); }
  const std::string& GetSOPInstanceUID() const { return image_.GetSOPInstanceUID(); }
  std::int32_t GetFrameNumber() const { return frame_number_; }

  bool Set(std::string_view class_uid, std::string_view instance_uid, std::int32_t frame_number = 1) {
    return Update(class_uid, instance_uid, frame_number);
  }
  bool SetFrom(const TanImageSOPInstanceReferenceMacro& other);  // an empty one too
  void Assign(const TanImageSOPInstanceReferenceMacro& other);
  void Assign(const TanSOPUIDPair& image);  // its first frame
  // `kAllFrames` equals every frame.
  bool Equals(const TanImageSOPInstanceReferenceMacro& other) const;

 private:
  TanSOPUIDPair image_;
  std::int32_t frame_number_ = kUnset;
};

using TanImageSOPInstanceReferenceMacroSet = TanCollection<TanImageSOPInstanceReferenceMacro>;

// Appends what the Referenced Image Sequence of `data` names, if it has one. A reference that can't be read
// empties `images` and gives false.
bool ReadReferencedImageSequence(const AttributeReader& data, TanImageSOPInstanceReferenceMacroSet& images);

// Adds the references that aren't empty to the Referenced Image Sequence of `target`: all or none.
bool WriteReferencedImageSequence(AttributeWriter& target,
                                  const TanImageSOPInstanceReferenceMacroSet& images);

}  // namespace ndl_impl

namespace ndl {

using iSOP_UID_PAIR = ndl_impl::TanSOPUIDPair;
using iIMAGE_SOP_INSTANCE_REFERENCE_MACRO = ndl_impl::TanImageSOPInstanceReferenceMacro;
using ReferencedImageList = ndl_impl::TanImageSOPInstanceReferenceMacroSet;

}  // namespace ndl
