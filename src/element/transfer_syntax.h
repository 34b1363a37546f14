// The encodings that a data set can have, and the UIDs that name them.
#pragma once

#include <bit>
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

// How the elements of a kind are laid out.
struct Encoding {
  bool explicit_vr;
  std::endian order;
};

constexpr Encoding EncodingOf(TransferSyntaxKind kind) {
  return {.explicit_vr = kind != TransferSyntaxKind::kImplicitLittle,
          .order = kind == TransferSyntaxKind::kExplicitBig ? std::endian::big : std::endian::little};
}

// Whether its pixel data is encapsulated.
constexpr bool IsCompressed(TransferSyntaxKind kind) { return kind >= TransferSyntaxKind::kLossless; }

// Compares exactly, padding included. `kNone` for a UID that we can't read.
TransferSyntaxKind KindOfUID(std::string_view uid);

// Empty for a kind without a UID.
std::string_view UIDOfKind(TransferSyntaxKind kind);

}  // namespace NUV_dicom
