// The encodings that a data set can have, and the UIDs that name them.
#pragma once

#include <cstdint>
#include <string_view>

namespace NUV_dicom {

enum class TransferSyntaxKind : std::uint8_t {
  kNone = 0,
  kImplicitLittle = 1,
  kExplicitLittle = 2,
  kExplicitBig = 3,
  kLossless = 4,  // what the compressed kinds have in common; no UID names it
  kJpegLossless = 5,
  kRle = 6,
  kLossy = 7,
};

// Compares exactly, padding included. `kNone` for a UID that we can't read.
TransferSyntaxKind KindOfUID(std::string_view uid);

// Empty for a kind without a UID.
std::string_view UIDOfKind(TransferSyntaxKind kind);

}  // namespace NUV_dicom
