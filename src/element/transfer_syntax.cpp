/*
 * Translates between UIDs and kinds by walking one table from the top, in both directions. The
 * order of the table matters where several UIDs share a kind.
 */
#include "element/transfer_syntax.h"

#include <utility>

namespace NUV_dicom {
namespace {

using enum TransferSyntaxKind;

// The first UID of a kind is the one that we write.
constexpr std::pair<std::string_view, TransferSyntaxKind> kSyntaxes[] = {
    {"1.2.840.10008.1.2", kImplicitLittle}, {"1.2.840.10008.1.2.1", kExplicitLittle},
    {"1.2.840.10008.1.2.2", kExplicitBig},  {"1.2.840.10008.1.2.4.70", kJpegLossless},
    {"1.2.840.10008.1.2.5", kRle},          {"1.2.840.10008.1.2.4.51", kLossy},
    {"1.2.840.10008.1.2.4.50", kLossy},     {"1.2.840.10008.1.2.4.55", kLossy},
};

}  // namespace

TransferSyntaxKind KindOfUID(std::string_view uid) {
  for (const auto& [known, kind] : kSyntaxes) {
    if (known == uid) return kind;
  }
  return kNone;
}

std::string_view UIDOfKind(TransferSyntaxKind kind) {
  for (const auto& [uid, known] : kSyntaxes) {
    // For `kLossy` this is the UID ending in 4.51, the first of three; `kNone` and `kLossless`
    // have no row.
    if (known == kind) return uid;
  }
  return "";
}

}  // namespace NUV_dicom
