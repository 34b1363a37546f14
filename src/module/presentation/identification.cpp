/*
 * Reads the identification of a presentation state from the data set and writes it back. Reading
 * goes through `Set`, which refuses a negative number or an empty label, so it adds one item or
 * none. The creation date and time follow through their own setters.
 */
#include "module/presentation/identification.h"

namespace ndl_impl {
namespace {

constexpr TanTag kContentLabel = 0x0070'0080;
constexpr TanTag kContentDescription = 0x0070'0081;
constexpr TanTag kPresentationCreationDate = 0x0070'0082;
constexpr TanTag kPresentationCreationTime = 0x0070'0083;
constexpr TanTag kContentCreatorsName = 0x0070'0084;

}  // namespace

TanPresentationStateIdentification::TanPresentationStateIdentification(std::int32_t number,
                                                                       std::string_view label,
                                                                       std::u16string_view description,
                                                                       std::u16string_view creator)
    : number_(number), label_(label), description_(description), creator_(creator) {
  // The members are stored by now, so `IsEmpty` can judge them.
  if (IsEmpty()) throw std::runtime_error("PRESENTATION-STATE-IDENTIFICATION-initialization-error");
}

void ReadPresentationStateIdentificationItems(const AttributeReader& data,
                                              Items<TanPresentationStateIdentification>& items) {
  // Every image has the key of this module, and most have no label.
  if (!data.HasValue(kContentLabel)) return;
  auto item = std::make_unique<TanPresentationStateIdentification>();
  // An absent instance number is read as 0, which is valid, whereas the default of -1 would make
  // the item empty.
  if (!item->Set(data.Integer(tags::kInstanceNumber).value_or(0), data.Text(kContentLabel),
                 data.WideText(kContentDescription), data.WideText(kContentCreatorsName))) {
    return;
  }
  item->SetPresentationCreationDate(data.Text(kPresentationCreationDate));
  item->SetPresentationCreationTime(data.Text(kPresentationCreationTime));
  // Moving the pointer keeps the date and time, which a copy of the item would lose.
  items.push_back(std::move(item));
}

bool WritePresentationStateIdentificationItems(AttributeWriter& target,
                                               const TanPresentationStateIdentification& item) {
  // A `Put` that fails ends the chain, so the attributes after it are not put.
  return target.Put(tags::kInstanceNumber, item.GetInstanceNumber()) &&
         target.Put(kContentLabel, item.GetContentLabel()) &&
         target.PutWideText(kContentDescription, item.GetContentDescription()) &&
         target.PutWideText(kContentCreatorsName, item.GetContentCreatorsName());
}

}  // namespace ndl_impl
