/*
 * Reads and writes what identifies an instance: its UIDs and character set and, where it has a
 * number, that number with creation date, time and creator. ReadSOPCommonItems gathers the
 * attributes into one item, using ReadInstance for the numbered part. WriteSOPCommonItems puts
 * them back in a chain of calls that ends at the first failure.
 */
#include "module/image/sop_common.h"

#include <algorithm>
#include <tuple>

#include "element/value_buffer.h"

namespace ndl_impl {
namespace {

constexpr TanTag kInstanceCreationDate = 0x0008'0012;
constexpr TanTag kInstanceCreationTime = 0x0008'0013;
constexpr TanTag kInstanceCreatorUID = 0x0008'0014;
constexpr TanTag kFrameOfReferenceUID = 0x0020'0052;

TanDicomInstance ReadInstance(const AttributeReader& data) {
  const std::int32_t number = data.Integer(tags::kInstanceNumber).value_or(0);
  // `Has` is needed because a missing number has become 0, itself a valid one. The sign is checked
  // here because the constructor throws for a negative number.
  if (!data.Has(tags::kInstanceNumber) || number < 0) return {};
  const std::string date = data.Text(kInstanceCreationDate);
  // A time says little without its date, so it is left out here and in WriteInstance alike.
  return {number, date, date.empty() ? "" : data.Text(kInstanceCreationTime), data.Text(kInstanceCreatorUID)};
}

bool WriteInstance(AttributeWriter& target, const TanDicomInstance& instance) {
  const std::string& date = instance.GetInstanceCreationDate();
  return target.Put(tags::kInstanceNumber, instance.GetInstanceNumber()) &&
         target.PutOrDelete(kInstanceCreationDate, date) &&
         target.PutOrDelete(kInstanceCreationTime, date.empty() ? "" : instance.GetInstanceCreationTime()) &&
         target.PutOrDelete(kInstanceCreatorUID, instance.GetInstanceCreatorUID());
}

// Whether any text, also within items, has more than ASCII: in another character set it would be another
// text.
bool HasForeignTexts(const NUV_dicom::TanDDESet& set) {
  // ESC is ASCII itself but starts the ISO 2022 sequences that switch character sets, so the bytes
  // behind it may stand for other characters.
  const auto is_ascii = [](std::uint8_t byte) { return isascii(byte) && byte != '\x1B'; };
  for (const NUV_dicom::iDDE& element : set) {
    // Goes down into nested data sets, as the character set of the outer one can apply to their
    // texts too.
    if (element.AsItem() && HasForeignTexts(*element.AsItem())) return true;
    if (element.AsSequence() && HasForeignTexts(*element.AsSequence())) return true;
    const auto* value = element.AsBuffer();
    // Other kinds of values are passed over: their bytes may exceed 127 without being characters.
    const bool is_text = value && (value->kind() == NUV_dicom::ValueKind::kTexts ||
                                   value->kind() == NUV_dicom::ValueKind::kText);
    if (is_text && !std::ranges::all_of(value->Data(), is_ascii)) return true;
  }
  return false;
}

}  // namespace

TanDicomInstance::TanDicomInstance(std::int32_t number, std::string_view date, std::string_view time,
                                   std::string_view creator_uid)
    : number_(number), date_(date), time_(time), creator_uid_(creator_uid) {
  if (IsEmpty()) throw std::runtime_error("INSTANCE-MODULE-initializetion-error");
}

bool TanDicomInstance::Less(const TanDicomInstance& other) const {
  // Dates and times compare as text, so an empty one comes first; numbers compare by value, 2
  // before 10.
  return std::tie(date_, time_, number_) < std::tie(other.date_, other.time_, other.number_);
}

TanSOPCommon::TanSOPCommon(std::string_view class_uid, std::string_view instance_uid,
                           std::string_view character_set, TanDicomInstance instance,
                           std::string_view frame_of_reference_uid)
    : uids_(class_uid, instance_uid),
      character_set_(character_set),
      instance_(std::move(instance)),
      frame_of_reference_uid_(frame_of_reference_uid) {}

bool TanSOPCommon::Set(std::string_view class_uid, std::string_view instance_uid,
                       std::string_view character_set, std::int32_t number, std::string_view date,
                       std::string_view time, std::string_view creator_uid,
                       std::string_view frame_of_reference_uid) {
  TanDicomInstance instance;
  // A refused instance ends this before Update, so the item keeps all its old values.
  return instance.Set(number, date, time, creator_uid) &&
         Update(class_uid, instance_uid, character_set, std::move(instance), frame_of_reference_uid);
}

void TanSOPCommon::Assign(const TanSOPCommon& other) {
  uids_ = other.uids_;
  instance_ = other.instance_;
  frame_of_reference_uid_ = other.frame_of_reference_uid_;
}

bool TanSOPCommon::Equals(const TanSOPCommon& other) const {
  return uids_ == other.uids_ && instance_ == other.instance_ &&
         frame_of_reference_uid_ == other.frame_of_reference_uid_;
}

void TanSOPCommon::Clear() {
  // IsEmpty goes by the UIDs alone, so the item counts as empty although its instance is still
  // there.
  uids_.Clear();
  character_set_.clear();
}

void ReadSOPCommonItems(const AttributeReader& data, Items<TanSOPCommon>& items) {
  TanSOPCommon item(data.Text(tags::kSOPClassUID), data.Text(tags::kSOPInstanceUID),
                    data.Text(tags::kSpecificCharacterSet), ReadInstance(data),
                    data.Text(kFrameOfReferenceUID));
  AppendUnlessEmpty(items, std::move(item));
}

bool WriteSOPCommonItems(AttributeWriter& target, const TanSOPCommon& item) {
  // Where foreign text is found, the character set in the target stays as it is, and that counts
  // as success; another one would make the same bytes read as different characters. An item with
  // an empty Instance leaves the instance attributes of the target untouched.
  return target.Put(tags::kSOPClassUID, item.GetSOPClassUID()) &&
         target.Put(tags::kSOPInstanceUID, item.GetSOPInstanceUID()) &&
         (HasForeignTexts(*target.Written().set()) ||
          target.PutOrDelete(tags::kSpecificCharacterSet, item.GetSpecificCharacterSet())) &&
         (item.Instance().IsEmpty() || WriteInstance(target, item.Instance()));
}

}  // namespace ndl_impl
