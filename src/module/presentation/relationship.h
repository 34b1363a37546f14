// The Presentation State Relationship module: the images to which a presentation state applies.
#pragma once

#include <string>
#include <string_view>

#include "module/module.h"

namespace ndl_impl {

// One series, and those of its images that are meant.
class TanPresentationStateRelationship : public ModuleItem<TanPresentationStateRelationship> {
 public:
  TanPresentationStateRelationship() = default;
  // Throws `std::runtime_error` for an empty UID.
  explicit TanPresentationStateRelationship(std::string_view series_uid);

  bool IsEmpty() const { return series_uid_.empty(); }
  const std::string& GetSeriesInstanceUID() const { return series_uid_; }
  ndl::ReferencedImageList& ReferencedImages() { return images_; }
  const ndl::ReferencedImageList& ReferencedImages() const { return images_; }

  // Drops the images of the former series.
  bool Set(std::string_view series_uid) { return Update(series_uid); }

 private:
  std::string series_uid_;
  ndl::ReferencedImageList images_;
};

// No item when one of its references can't be read.
void ReadReferencedSeriesSequenceItem(const AttributeReader& data,
                                      Items<TanPresentationStateRelationship>& items);
bool WriteReferencedSeriesSequenceItem(AttributeWriter& target, const TanPresentationStateRelationship& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kRelationship>
    : TanDICOMObjectModuleSetFromSQ<tags::kReferencedSeriesSequence, ReadReferencedSeriesSequenceItem,
                                    WriteReferencedSeriesSequenceItem> {
  using Factory = ItemFactory<TanPresentationStateRelationship>;
  static constexpr char kTagText[] = "DICOM-PRESENTATION-STATE-RELATIONSHIP-MODULE";
};

}  // namespace ndl_impl

namespace ndl {

using iPRESENTATION_STATE_RELATIONSHIP = ndl_impl::TanPresentationStateRelationship;
using TanPresentationStateRelationshipFactory = ndl_impl::ItemFactory<iPRESENTATION_STATE_RELATIONSHIP>;

}  // namespace ndl
