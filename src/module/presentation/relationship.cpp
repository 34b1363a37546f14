/*
 * Reads and writes one referenced series together with its images. An item joins the list only
 * after both its UID and its references have been read, so a failure leaves no partial item.
 */
#include "module/presentation/relationship.h"

namespace ndl_impl {

TanPresentationStateRelationship::TanPresentationStateRelationship(std::string_view series_uid)
    : series_uid_(series_uid) {
  if (IsEmpty()) throw std::runtime_error("PRESENTATION-STATE-RELATIONSHIP-initializetion-error");
}

void ReadReferencedSeriesSequenceItem(const AttributeReader& data,
                                      Items<TanPresentationStateRelationship>& items) {
  TanPresentationStateRelationship item;
  // The UID must be set before the images are read, since setting it drops the images held so far.
  // An empty UID ends the reading here.
  if (item.Set(data.Text(tags::kSeriesInstanceUID)) &&
      ReadReferencedImageSequence(data, item.ReferencedImages())) {
    AppendUnlessEmpty(items, std::move(item));
  }
}

bool WriteReferencedSeriesSequenceItem(AttributeWriter& target,
                                       const TanPresentationStateRelationship& item) {
  return target.Put(tags::kSeriesInstanceUID, item.GetSeriesInstanceUID()) &&
         WriteReferencedImageSequence(target, item.ReferencedImages());
}

}  // namespace ndl_impl
