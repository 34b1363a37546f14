/*
 * Reads and writes the attributes that number, date and orient an image. Reading fills one
 * TanGeneralImage, dropping signs and leaving out an orientation or acquisition that can't be
 * used. Writing first deletes the attributes that it may not write again, then puts each group on
 * its own, so that one failure doesn't hold back the next group.
 */
#include "module/image/general_image.h"

#include <cstdlib>

namespace ndl_impl {
namespace {

constexpr TanTag kAcquisitionDate = 0x0008'0022;
constexpr TanTag kAcquisitionDateTime = 0x0008'002A;
constexpr TanTag kAcquisitionTime = 0x0008'0032;
constexpr TanTag kAcquisitionNumber = 0x0020'0012;
constexpr TanTag kPatientOrientation = 0x0020'0020;

// The number is widened first because the absolute value of -2147483648 doesn't fit 32 bits.
std::int32_t WithoutSign(std::int32_t number) { return platform::Saturate(std::abs(std::int64_t{number})); }

// The date has eight digits, and the time ends where its zone begins. Some writers put a blank between them.
TanAcquisition FromDateTime(std::int32_t number, std::string_view text) {
  constexpr std::size_t kDateLength = 8;
  if (const std::size_t blank = text.find(' '); blank != text.npos) {
    return {number, text.substr(0, blank), text.substr(blank + 1)};
  }
  // "20240229123000.5-0500" loses its zone here and gives the date "20240229" and the time
  // "123000.5". "2024+0100" leaves only "2024", too short for a date, so both texts stay empty and
  // only the number is kept.
  text = text.substr(0, text.find_first_of("+-&"));
  if (text.size() < kDateLength) return {number, "", ""};
  return {number, text.substr(0, kDateLength), text.substr(kDateLength)};
}

TanAcquisition ReadAcquisition(const AttributeReader& data) {
  const std::int32_t number = data.Integer(kAcquisitionNumber).value_or(-1);
  // Without a number there is no acquisition, whatever dates the data set has.
  if (number < 0) return {};
  // A separate date wins over the combined attribute, which then doesn't even supply a missing
  // time.
  if (!data.HasValue(kAcquisitionDate)) return FromDateTime(number, data.Text(kAcquisitionDateTime));
  return {number, data.Text(kAcquisitionDate), data.Text(kAcquisitionTime)};
}

bool WriteOrientation(AttributeWriter& target, const TanPatientOrientation& orientation) {
  return target.Put(kPatientOrientation, std::string(1, orientation.GetRowDirection()),
                    std::string(1, orientation.GetColumnDirection()));
}

bool WriteAcquisition(AttributeWriter& target, const TanAcquisition& acquisition) {
  return target.Put(kAcquisitionNumber, acquisition.GetAcquisitionNumber()) &&
         target.Put(kAcquisitionDate, acquisition.GetAcquisitionDate()) &&
         target.Put(kAcquisitionTime, acquisition.GetAcquisitionTime());
}

}  // namespace

// A default object holds two zeros and doesn't pass through here, so an empty orientation is still
// possible.
TanPatientOrientation::TanPatientOrientation(char row, char column) : row_(row), column_(column) {
  constexpr std::string_view kSides = "AFHLPR";
  if (row == column || kSides.find(row) == kSides.npos || kSides.find(column) == kSides.npos) {
    throw std::runtime_error("IMAGE-PLANE-initializetion-error");
  }
}

TanAcquisition::TanAcquisition(std::int32_t number, std::string_view date, std::string_view time)
    : absent_(false), number_(WithoutSign(number)), date_(date), time_(time) {}

void TanGeneralImage::SetInstanceNumber(std::int32_t number) { instance_number_ = WithoutSign(number); }

bool TanGeneralImage::Set(std::int32_t instance_number) {
  SetInstanceNumber(instance_number);
  return true;
}

// The flag is saved first because the assignment copies every field. Clear relies on this too.
void TanGeneralImage::Assign(const TanGeneralImage& other) {
  const bool lossy = lossy_;
  *this = other;
  lossy_ = lossy;
}

void ReadGeneralImageItems(const AttributeReader& data, Items<TanGeneralImage>& items) {
  // The item never counts as empty, since a missing number becomes 0 and a negative one loses its
  // sign.
  TanGeneralImage item(data.Integer(tags::kInstanceNumber).value_or(0));
  item.SetImageType(data.Text(tags::kImageType));
  item.SetContentDate(data.Text(tags::kContentDate));
  // A time without a date is dropped.
  if (data.HasValue(tags::kContentDate)) item.SetContentTime(data.Text(tags::kContentTime));
  item.Acquisition() = ReadAcquisition(data);
  if (const auto sides = data.Texts(kPatientOrientation); sides.size() == 2) {
    // Only the first letter of each side is taken, so "AF\HP" gives A and H. Sides that the
    // constructor refuses leave the orientation empty.
    item.PatientOrientation().Set(sides[0][0], sides[1][0]);
  }
  item.SetLossyCompressed(data.Text(tags::kLossyImageCompression).find('1') != std::string::npos);
  AppendUnlessEmpty(items, std::move(item));
}

bool WriteGeneralImageItems(AttributeWriter& target, const TanGeneralImage& item) {
  // Orientation and acquisition are written only when the item has them, so old values would
  // otherwise outlive them. The combined date and time is never written back: its parts go into
  // the separate attributes.
  target.Delete(
      {kPatientOrientation, kAcquisitionNumber, kAcquisitionDate, kAcquisitionTime, kAcquisitionDateTime});
  bool written = target.Put(tags::kInstanceNumber, item.GetInstanceNumber());
  // The right side of &= is always evaluated, so this runs even if the number could not be put,
  // and the result still tells of the failure.
  written &= item.PatientOrientation().IsEmpty() || WriteOrientation(target, item.PatientOrientation());
  written &= target.Put(tags::kContentDate, item.GetContentDate()) &&
             target.Put(tags::kContentTime, item.GetContentTime());
  written &= target.Put(tags::kImageType, item.GetImageType());
  written &= target.PutOrDelete(tags::kLossyImageCompression, item.IsLossyCompressed() ? "01" : "");
  written &= item.Acquisition().IsEmpty() || WriteAcquisition(target, item.Acquisition());
  return written;
}

}  // namespace ndl_impl
