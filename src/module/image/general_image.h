// The General Image module: what kind of image it is, and when it was made.
#pragma once

#include <string>
#include <string_view>

#include "module/module.h"

namespace ndl_impl {

// Toward which sides of the patient a row and a column run: two different letters of "AFHLPR".
class TanPatientOrientation : public ModuleItem<TanPatientOrientation> {
 public:
  TanPatientOrientation() = default;
  TanPatientOrientation(char row, char column);  // throws `std::runtime_error` for other letters

  bool IsEmpty() const { return row_ == 0 || column_ == 0; }
  char GetRowDirection() const { return row_; }
  char GetColumnDirection() const { return column_; }
  bool Set(char row, char column) { return Update(row, column); }

  friend bool operator==(const TanPatientOrientation&, const TanPatientOrientation&) = default;

 private:
  char row_ = 0;
  char column_ = 0;
};

class TanAcquisition : public ModuleItem<TanAcquisition> {
 public:
  TanAcquisition() = default;
  // Drops the number's sign.
  TanAcquisition(std::int32_t number, std::string_view date, std::string_view time);

  bool IsEmpty() const { return absent_; }
  std::int32_t GetAcquisitionNumber() const { return number_; }
  const std::string& GetAcquisitionDate() const { return date_; }
  const std::string& GetAcquisitionTime() const { return time_; }
  bool Set(std::int32_t number, std::string_view date, std::string_view time) {
    return Update(number, date, time);
  }

 private:
  bool absent_ = true;
  std::int32_t number_ = 0;
  std::string date_;
  std::string time_;
};

class TanGeneralImage : public ModuleItem<TanGeneralImage> {
 public:
  TanGeneralImage() = default;
  explicit TanGeneralImage(std::int32_t instance_number) { SetInstanceNumber(instance_number); }

  bool IsEmpty() const { return instance_number_ < 0; }
  std::int32_t GetInstanceNumber() const { return instance_number_; }
  bool IsLossyCompressed() const { return lossy_; }
  const std::string& GetImageType() const { return image_type_; }  // with its backslashes
  const std::string& GetContentDate() const { return content_date_; }
  const std::string& GetContentTime() const { return content_time_; }
  TanPatientOrientation& PatientOrientation() { return orientation_; }
  TanAcquisition& Acquisition() { return acquisition_; }
  const TanPatientOrientation& PatientOrientation() const { return orientation_; }
  const TanAcquisition& Acquisition() const { return acquisition_; }

  // Both drop the sign, and change nothing else.
  void SetInstanceNumber(std::int32_t number);
  bool Set(std::int32_t instance_number);
  void SetLossyCompressed(bool lossy) { lossy_ = lossy; }
  void SetImageType(std::string_view type) { image_type_ = type; }
  void SetContentDate(std::string_view date) { content_date_ = date; }
  void SetContentTime(std::string_view time) { content_time_ = time; }

  bool SetFrom(const TanGeneralImage& other) { return Update(other); }
  // These two keep what `IsLossyCompressed` says.
  void Assign(const TanGeneralImage& other);
  void Clear() { Assign({}); }
  // Only the patient orientation counts.
  bool Equals(const TanGeneralImage& other) const { return orientation_ == other.orientation_; }

 private:
  std::int32_t instance_number_ = -1;
  bool lossy_ = false;
  std::string image_type_;
  std::string content_date_;
  std::string content_time_;
  TanPatientOrientation orientation_;
  TanAcquisition acquisition_;
};

void ReadGeneralImageItems(const AttributeReader& data, Items<TanGeneralImage>& items);
// An attribute that can't be made doesn't stop the others.
bool WriteGeneralImageItems(AttributeWriter& target, const TanGeneralImage& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kGeneralImage>
    : TanDICOMObjectModuleSetFromIOD<tags::kInstanceNumber, ReadGeneralImageItems, WriteGeneralImageItems> {
  using Factory = ItemFactory<TanGeneralImage>;
  static constexpr char kTagText[] = "DICOM-GENERAL-IMAGE-MODULE";

  // An image has the module even when nobody numbered it. Its number is then 0.
  static void ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject&,
                        Items<TanGeneralImage>& items) {
    if (data.Has(tags::kInstanceNumber) || data.Has(tags::kRows)) ReadGeneralImageItems(data, items);
  }
};

}  // namespace ndl_impl

namespace ndl {

using iPATIENT_ORIENTATION = ndl_impl::TanPatientOrientation;
using iACQUISITION = ndl_impl::TanAcquisition;
using iGENERAL_IMAGE = ndl_impl::TanGeneralImage;
using TanGeneralImageFactory = ndl_impl::ItemFactory<iGENERAL_IMAGE>;

}  // namespace ndl
