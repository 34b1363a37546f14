/*
 * Turns the bytes before an element's value into a `TanDDEHeader` and back. `Make` settles the
 * form from encoding, tag and VR; `ReadFromBuffer` calls it first and then reads the length at the
 * place which that form gives it. `Encode` writes the same layouts, but switches to the long one
 * for a value that the short form can't hold.
 */
#include "element/header.h"

#include "element/registry.h"

namespace NUV_dicom {
namespace {

using platform::Load;
using platform::Store;

// Items and delimiters have no VR on the wire, whatever the encoding.
bool IsFraming(TanTag tag) { return tag == tags::kItem || IsDelimiter(tag); }

TanVR ImplicitVR(TanTag tag, std::uint32_t length) {
  const TanVR vr = nuv_dicom_impl::TanDDERegistry().VR(tag);
  // A private tag of undefined length counts as a sequence even when the registry names another
  // VR.
  return length == kUndefinedLength && (vr == "UN" || IsPrivate(tag)) ? TanVR("SQ") : vr;
}

}  // namespace

TanDDEHeader TanDDEHeader::Make(Encoding encoding, TanTag tag, TanVR vr) {
  const bool implicit = !encoding.explicit_vr || IsFraming(tag);
  return {.tag = tag,
          .order = encoding.order,
          .vr = vr,
          .form = implicit ? HeaderForm::kImplicit : TraitsOf(vr).explicit_form};
}

TanDDEHeader TanDDEHeader::ReadFromBuffer(platform::Bytes bytes, Encoding encoding) {
  std::array<std::uint8_t, kMaxSize> padded{};
  const std::uint8_t* at = bytes.data();
  // The form isn't known yet, so short input is completed to 12 bytes to keep the loads below
  // within bounds.
  if (bytes.size() < kMaxSize) {
    std::ranges::copy(bytes, padded.begin());
    at = padded.data();
  }
  const std::endian order = encoding.order;
  const TanTag tag = ReadTag(at, order);
  // In implicit VR these two characters are length bytes, and the `vr` made from them is replaced
  // below.
  TanDDEHeader header = Make(encoding, tag, TanVR(static_cast<char>(at[4]), static_cast<char>(at[5])));
  switch (header.form) {
    case HeaderForm::kImplicit:
      header.length = Load<std::uint32_t>(at + 4, order);
      header.vr = IsFraming(tag) ? TanVR("no") : ImplicitVR(tag, header.length);
      break;
    case HeaderForm::kShort:
      header.length = Load<std::uint16_t>(at + 6, order);
      break;
    case HeaderForm::kLong:
      header.length = Load<std::uint32_t>(at + 8, order);
      break;
  }
  header.valid = bytes.size() >= header.Size();
  return header;
}

std::array<std::uint8_t, TanDDEHeader::kMaxSize> TanDDEHeader::Encode() const {
  std::array<std::uint8_t, kMaxSize> bytes{};
  Store(GroupOf(tag), &bytes[0], order);
  Store(ElementOf(tag), &bytes[2], order);
  if (form == HeaderForm::kImplicit) {
    Store(length, &bytes[4], order);
    return bytes;
  }
  // A length of 65536 in the short form becomes "UN" with a `Size()` of 12: it goes to byte 8, and
  // bytes 6 and 7 stay zero.
  const TanVR written = OutgrowsForm() ? TanVR("UN") : vr;
  bytes[4] = written.first();
  bytes[5] = written.second();
  if (Size() == kMaxSize) {
    Store(length, &bytes[8], order);
  } else {
    Store(static_cast<std::uint16_t>(length), &bytes[6], order);
  }
  return bytes;
}

}  // namespace NUV_dicom
