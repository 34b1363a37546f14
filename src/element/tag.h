// Tags as one number, the group in the high half, so that they compare in the order of a data set.
#pragma once

#include <cstdint>
#include <string>

#include "platform/bytes.h"
#include "platform/text.h"

namespace NUV_dicom {

using TanTag = std::uint32_t;

// The group is widened before the shift because a plain 16-bit one would become a signed int,
// where 0xFFFE reaches the sign bit. 0x7FE0 and 0x0010 give 0x7FE00010.
constexpr TanTag MakeTag(std::uint16_t group, std::uint16_t element) { return TanTag{group} << 16 | element; }
constexpr std::uint16_t GroupOf(TanTag tag) { return tag >> 16; }
constexpr std::uint16_t ElementOf(TanTag tag) { return tag & 0xFFFF; }
// Odd groups are private: 0x0009 is, 0x0008 isn't.
constexpr bool IsPrivate(TanTag tag) { return GroupOf(tag) % 2 == 1; }
// Copies leave these out: the lengths that they state would no longer be true.
constexpr bool IsDispensableGroupLength(TanTag tag) { return ElementOf(tag) == 0 && GroupOf(tag) > 2; }

// The tag in the four bytes at `at`.
inline TanTag ReadTag(const std::uint8_t* at, std::endian order) {
  // The two halves are loaded one by one, since the byte order applies within each. Little-endian
  // 7FE0,0010 is stored as E0 7F 10 00, which a single 32-bit load would turn into 0x00107FE0.
  // Needs four readable bytes.
  return MakeTag(platform::Load<std::uint16_t>(at, order), platform::Load<std::uint16_t>(at + 2, order));
}

// Four digits, leading zeros included, so 0x10 gives "0010".
inline std::string FormatHexWord(std::uint16_t word) { return platform::Hex(word, 4); }
// "7FE0,0010"
inline std::string FormatTagText(TanTag tag) {
  return FormatHexWord(GroupOf(tag)) + ',' + FormatHexWord(ElementOf(tag));
}

namespace tags {

inline constexpr TanTag kTransferSyntaxUID = 0x0002'0010;
// Its group is even, so `IsPrivate` answers false in spite of the name.
inline constexpr TanTag kPrivateInformation = 0x0002'0102;
inline constexpr TanTag kModality = 0x0008'0060;
inline constexpr TanTag kSamplesPerPixel = 0x0028'0002;
inline constexpr TanTag kPhotometricInterpretation = 0x0028'0004;
inline constexpr TanTag kPlanarConfiguration = 0x0028'0006;
inline constexpr TanTag kNumberOfFrames = 0x0028'0008;
inline constexpr TanTag kRows = 0x0028'0010;
inline constexpr TanTag kColumns = 0x0028'0011;
inline constexpr TanTag kBitsAllocated = 0x0028'0100;
inline constexpr TanTag kBitsStored = 0x0028'0101;
inline constexpr TanTag kHighBit = 0x0028'0102;
inline constexpr TanTag kPixelRepresentation = 0x0028'0103;
inline constexpr TanTag kPixelPaddingValue = 0x0028'0120;
inline constexpr TanTag kPixelPaddingRangeLimit = 0x0028'0121;
inline constexpr TanTag kRescaleIntercept = 0x0028'1052;
inline constexpr TanTag kRescaleSlope = 0x0028'1053;
inline constexpr TanTag kRedPaletteDescriptor = 0x0028'1101;
inline constexpr TanTag kGreenPaletteDescriptor = 0x0028'1102;
inline constexpr TanTag kBluePaletteDescriptor = 0x0028'1103;
// Each palette's data tag is its descriptor's plus 0x100: 0x00281101 goes with 0x00281201.
inline constexpr TanTag kRedPaletteData = 0x0028'1201;
inline constexpr TanTag kGreenPaletteData = 0x0028'1202;
inline constexpr TanTag kBluePaletteData = 0x0028'1203;
inline constexpr TanTag kLossyImageCompression = 0x0028'2110;
inline constexpr TanTag kLossyImageCompressionRatio = 0x0028'2112;
inline constexpr TanTag kModalityLUTSequence = 0x0028'3000;
inline constexpr TanTag kLUTDescriptor = 0x0028'3002;
inline constexpr TanTag kLUTData = 0x0028'3006;
inline constexpr TanTag kPixelValueTransformationSequence = 0x0028'9145;
inline constexpr TanTag kSharedFunctionalGroupsSequence = 0x5200'9229;
inline constexpr TanTag kPerFrameFunctionalGroupsSequence = 0x5200'9230;
// Both tables sort before the pixel data, so a reader going through the tags in order has met them
// by then.
inline constexpr TanTag kExtendedOffsetTable = 0x7FE0'0001;
inline constexpr TanTag kExtendedOffsetTableLengths = 0x7FE0'0002;
inline constexpr TanTag kPixelData = 0x7FE0'0010;
// The group of these three sorts after all other tags here and is even, so `IsPrivate` is false
// for them.
inline constexpr TanTag kItem = 0xFFFE'E000;
inline constexpr TanTag kItemDelimiter = 0xFFFE'E00D;
inline constexpr TanTag kSequenceDelimiter = 0xFFFE'E0DD;

}  // namespace tags

// `kItem` isn't one: it opens an item, and elements may follow, while these two close something.
constexpr bool IsDelimiter(TanTag tag) {
  return tag == tags::kItemDelimiter || tag == tags::kSequenceDelimiter;
}

}  // namespace NUV_dicom
