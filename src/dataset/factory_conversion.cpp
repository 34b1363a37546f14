// Converting elements of any encoding into the factory's own.
#include <algorithm>
#include <vector>

#include "dataset/factory_basis.h"
#include "element/registry.h"
#include "element/value_buffer.h"

namespace NUV_dicom {
namespace {

constexpr TanTag kFloatPixelData = 0x7FE0'0008;
constexpr TanTag kDoubleFloatPixelData = 0x7FE0'0009;

bool IsDroppedFromItems(const iDDE& element) {
  const TanTag tag = element.Tag();
  return tag == tags::kItemDelimiter || IsDispensableGroupLength(tag) ||
         (!IsPrivate(tag) && element.VR() == "UN" && !nuv_dicom_impl::TanDDERegistry().IsStandard(tag));
}

// In tag order, whatever the file's was.
std::vector<const iDDE*> MembersToCopy(const TanDDESet& item) {
  std::vector<const iDDE*> members;
  for (const iDDE& member : item) {
    if (!IsDroppedFromItems(member)) members.push_back(&member);
  }
  std::ranges::stable_sort(members, {}, &iDDE::Tag);
  return members;
}

// In implicit VR a reader takes each element for what the standard says. Bytes of unknown VR may be the items
// of a sequence; any others would be taken for items, and the rest of the data set for damaged.
bool CanStandIn(const Encoding& encoding, const iDDE& element) {
  return encoding.explicit_vr || element.Named().AsSequence() || element.Value().Length() == 0 ||
         nuv_dicom_impl::TanDDERegistry().VR(element.Tag()) != "SQ";
}

// Other programs decode no image that has these groups as "UN": its format, tables and functional groups.
bool DescribesPixels(TanTag tag) { return GroupOf(tag) == 0x0028 || GroupOf(tag) == 0x5200; }

// A list can't state its length when one of its members doesn't.
bool HoldsUndefinedLength(const TanDDESet& list) {
  for (const iDDE& member : list) {
    if (member.IsUndefinedLength()) return true;
  }
  return false;
}

}  // namespace

std::unique_ptr<iDDE> TanDDEFactoryBasis::MakeFromDDE(const iDDE& source) try {
  if (!source.IsValid()) return nullptr;
  if (&source.Named() != &source && DescribesPixels(source.Tag())) return MakeFromDDE(source.Named());
  if (source.Tag() == tags::kItem) return CopyItem(source);
  if (source.Tag() == tags::kPixelData) return MakePixelDataFromDDE(source);
  // No codec takes floats, and under a compressed transfer syntax they can't stand as they are.
  if (IsCompressed(kind_) && (source.Tag() == kFloatPixelData || source.Tag() == kDoubleFloatPixelData))
    return nullptr;
  if (IsDelimiter(source.Tag()))
    return encoding_.explicit_vr ? MakeElement(encoding_, source.Tag(), "no") : nullptr;
  if (source.AsSequence()) return CopySequence(source);
  return CanStandIn(encoding_, source) ? CopyValue(source, source.VR()) : nullptr;
} catch (const std::bad_alloc&) {
  return nullptr;
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::CopyValue(const iDDE& source, TanVR vr) {
  const TanValueBuffer* from = source.AsBuffer();
  auto copy = from && vr.IsWellFormed() ? MakeElement(encoding_, source.Tag(), vr) : nullptr;
  TanValueBuffer* to = copy ? copy->AsBuffer() : nullptr;
  // Bytes of unknown VR are little endian in every encoding.
  const std::endian order = source.VR() == "UN" ? std::endian::little : from->order();
  return to && to->Assign(from->Data(), order) ? std::move(copy) : nullptr;
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::CopyItem(const iDDE& source) {
  auto item = source.AsItem() ? MakeItem(false) : nullptr;
  if (!item) return nullptr;
  TanDDESet& members = *item->AsItem();
  for (const iDDE* member : MembersToCopy(*source.AsItem())) {
    if (member->Tag() == tags::kItem) return nullptr;
    auto copy =
        member->Tag() == tags::kPixelData ? MakePixelDataInItem(*member, members) : MakeFromDDE(*member);
    if (!copy) return nullptr;
    members.Insert(std::move(copy));
  }
  return !HoldsUndefinedLength(members) || item->MakeLengthUndefined() ? std::move(item) : nullptr;
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::CopySequence(const iDDE& source) {
  auto sequence = MakeSequence(source.Group(), source.Element(), false);
  if (!sequence) return nullptr;
  TanDDESet& items = *sequence->AsSequence();
  for (const iDDE& member : *source.AsSequence()) {
    if (member.Tag() == tags::kSequenceDelimiter) continue;
    auto item = CopyItem(member);
    if (!item) return nullptr;
    items.Append(std::move(item));
  }
  // In implicit VR nothing but an undefined length tells a reader that a private element is a sequence.
  const bool undefined = HoldsUndefinedLength(items) || (!encoding_.explicit_vr && IsPrivate(source.Tag()));
  return !undefined || sequence->MakeLengthUndefined() ? std::move(sequence) : nullptr;
}

}  // namespace NUV_dicom
