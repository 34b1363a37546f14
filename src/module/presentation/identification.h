// The Presentation State Identification module: what a presentation state is called, and who made it when.
#pragma once

#include <string>
#include <string_view>

#include "module/module.h"

namespace ndl_impl {

// Only their own setters change the creation date and time, and a copy of the item has neither.
class TanPresentationStateIdentification : public ModuleItem<TanPresentationStateIdentification> {
 public:
  TanPresentationStateIdentification() = default;
  // Throws `std::runtime_error` for a negative number or an empty label.
  TanPresentationStateIdentification(std::int32_t number, std::string_view label,
                                     std::u16string_view description = {}, std::u16string_view creator = {});

  bool IsEmpty() const { return number_ < 0 || label_.empty(); }
  std::int32_t GetInstanceNumber() const { return number_; }
  const std::string& GetContentLabel() const { return label_; }
  const std::u16string& GetContentDescription() const { return description_; }
  const std::u16string& GetContentCreatorsName() const { return creator_; }
  const std::string& GetPresentationCreationDate() const { return date_.value; }
  const std::string& GetPresentationCreationTime() const { return time_.value; }

  void SetContentLabel(std::string_view label) { label_ = label; }
  void SetContentDescription(std::u16string_view description) { description_ = description; }
  void SetContentCreatorsName(std::u16string_view creator) { creator_ = creator; }
  void SetPresentationCreationDate(std::string_view date) { date_.value = date; }
  void SetPresentationCreationTime(std::string_view time) { time_.value = time; }
  bool Set(std::int32_t number, std::string_view label, std::u16string_view description = {},
           std::u16string_view creator = {}) {
    return Update(number, label, description, creator);
  }

 private:
  std::int32_t number_ = -1;
  std::string label_;
  std::u16string description_;
  std::u16string creator_;
  Uncopied<std::string> date_;
  Uncopied<std::string> time_;
};

void ReadPresentationStateIdentificationItems(const AttributeReader& data,
                                              Items<TanPresentationStateIdentification>& items);
// Leaves the target's creation date and time as they are.
bool WritePresentationStateIdentificationItems(AttributeWriter& target,
                                               const TanPresentationStateIdentification& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kIdentification>
    : TanDICOMObjectModuleSetFromIOD<tags::kInstanceNumber, ReadPresentationStateIdentificationItems,
                                     WritePresentationStateIdentificationItems> {
  using Factory = ItemFactory<TanPresentationStateIdentification>;
  static constexpr char kTagText[] = "DICOM-PRESENTATION-STATE-IDENTIFICATION-MODULE";
};

}  // namespace ndl_impl

namespace ndl {

using iPRESENTATION_STATE_IDENTIFICATION = ndl_impl::TanPresentationStateIdentification;
using TanPresentationStateIdentificationFactory = ndl_impl::ItemFactory<iPRESENTATION_STATE_IDENTIFICATION>;

}  // namespace ndl
