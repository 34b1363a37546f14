// The SOP Common module: who an instance is.
#pragma once

#include <string>
#include <string_view>

#include "module/module.h"

namespace ndl_impl {

// The number of an instance, and when and by whom it was created.
class TanDicomInstance : public ModuleItem<TanDicomInstance> {
 public:
  TanDicomInstance() = default;
  // Throws `std::runtime_error` for a negative number.
  TanDicomInstance(std::int32_t number, std::string_view date, std::string_view time,
                   std::string_view creator_uid);

  bool IsEmpty() const { return number_ < 0; }
  std::int32_t GetInstanceNumber() const { return number_; }
  const std::string& GetInstanceCreationDate() const { return date_; }
  const std::string& GetInstanceCreationTime() const { return time_; }
  const std::string& GetInstanceCreatorUID() const { return creator_uid_; }
  // By date, then time, then number.
  bool Less(const TanDicomInstance& other) const;

  bool Set(std::int32_t number, std::string_view date, std::string_view time, std::string_view creator_uid) {
    return Update(number, date, time, creator_uid);
  }

  friend bool operator==(const TanDicomInstance&, const TanDicomInstance&) = default;

 private:
  std::int32_t number_ = -1;
  std::string date_;
  std::string time_;
  std::string creator_uid_;
};

class TanSOPCommon : public ModuleItem<TanSOPCommon> {
 public:
  TanSOPCommon() = default;
  TanSOPCommon(std::string_view class_uid, std::string_view instance_uid, std::string_view character_set = {},
               TanDicomInstance instance = {}, std::string_view frame_of_reference_uid = {});

  bool IsEmpty() const { return uids_.IsEmpty(); }
  const std::string& GetSOPClassUID() const { return uids_.GetSOPClassUID(); }
  const std::string& GetSOPInstanceUID() const { return uids_.GetSOPInstanceUID(); }
  const std::string& GetSpecificCharacterSet() const { return character_set_; }
  const std::string& GetFrameOfReferenceUID() const { return frame_of_reference_uid_; }
  TanDicomInstance& Instance() { return instance_; }
  const TanDicomInstance& Instance() const { return instance_; }

  // Both replace all values.
  bool Set(std::string_view class_uid, std::string_view instance_uid) {
    return Update(class_uid, instance_uid);
  }
  bool Set(std::string_view class_uid, std::string_view instance_uid, std::string_view character_set,
           std::int32_t number, std::string_view date, std::string_view time, std::string_view creator_uid,
           std::string_view frame_of_reference_uid);

  // These two leave the character set out.
  void Assign(const TanSOPCommon& other);
  bool Equals(const TanSOPCommon& other) const;
  void Clear();  // keeps the instance and the frame of reference

 private:
  TanSOPUIDPair uids_;
  std::string character_set_;
  TanDicomInstance instance_;
  std::string frame_of_reference_uid_;
};

// Without an Instance Number, or with a negative one, the item's `Instance` is empty.
void ReadSOPCommonItems(const AttributeReader& data, Items<TanSOPCommon>& items);
// Never writes the frame of reference.
bool WriteSOPCommonItems(AttributeWriter& target, const TanSOPCommon& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kSOPCommon>
    : TanDICOMObjectModuleSetFromIOD<tags::kSOPClassUID, ReadSOPCommonItems, WriteSOPCommonItems> {
  using Factory = ItemFactory<TanSOPCommon>;
  static constexpr char kTagText[] = "DICOM-SOP-COMMON-MODULE";
};

}  // namespace ndl_impl

namespace ndl {

using iINSTANCE = ndl_impl::TanDicomInstance;
using iSOP_COMMON = ndl_impl::TanSOPCommon;
using TanSOPCommonFactory = ndl_impl::ItemFactory<iSOP_COMMON>;

}  // namespace ndl
