// What stands before an element's value: tag, VR and length, in one of three forms and two byte orders.
#pragma once

#include <array>
#include <bit>
#include <cstdint>

#include "element/tag.h"
#include "element/transfer_syntax.h"
#include "element/vr.h"
#include "platform/bytes.h"

namespace NUV_dicom {

inline constexpr std::uint32_t kUndefinedLength = 0xFFFFFFFF;
inline constexpr std::uint32_t kMaxValueLength = kUndefinedLength - 1;

struct TanDDEHeader {
  static constexpr std::uint32_t kMinSize = 8;
  static constexpr std::uint32_t kMaxSize = 12;

  // The header of an empty element in `encoding`.
  static TanDDEHeader Make(Encoding encoding, TanTag tag, TanVR vr);

  // The header at the start of `bytes`. If they end too early it isn't `valid`, and what is missing reads as
  // zero. In implicit VR the registry, which must be running, names the VR. An unknown element of undefined
  // length can only be a sequence, and there it becomes "SQ".
  static TanDDEHeader ReadFromBuffer(platform::Bytes bytes, Encoding encoding);

  // The first `Size()` bytes count.
  std::array<std::uint8_t, kMaxSize> Encode() const;
  std::uint32_t Size() const { return form == HeaderForm::kLong || OutgrowsForm() ? kMaxSize : kMinSize; }

  bool IsUndefinedLength() const { return length == kUndefinedLength; }
  // A value too long for the short form is written as "UN" in the long one.
  bool OutgrowsForm() const { return form == HeaderForm::kShort && length > 0xFFFF; }

  TanTag tag = 0;
  std::uint32_t length = 0;
  std::endian order = std::endian::little;
  TanVR vr;
  HeaderForm form = HeaderForm::kImplicit;
  bool valid = true;
};

}  // namespace NUV_dicom
