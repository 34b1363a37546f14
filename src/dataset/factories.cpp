/*
 * Picks the factory for a transfer syntax kind once the registry runs. Both holders go through one
 * function, so they accept the same kinds, and a refused kind leaves them with a null pointer.
 */
#include "dataset/factories.h"

#include "dataset/lossy_factory.h"
#include "element/registry.h"

namespace NUV_dicom {
namespace {

using enum TransferSyntaxKind;

std::unique_ptr<iDDEFactory> MakeFactory(TransferSyntaxKind kind) {
  nuv_dicom_impl::RequireDDERegistry();
  // This must come first, as later tests don't reject values above the last kind.
  if (kind == kNone || kind > kLossy) return nullptr;
  if (kind == kLossy) return std::make_unique<TanLossyDDEFactory>();
  if (IsCompressed(kind)) return std::make_unique<TanLosslessDDEFactory>(kind);
  return std::make_unique<TanDDEFactoryBasis>(kind);
}

}  // namespace

TanDDEFactory::TanDDEFactory(TransferSyntaxKind kind) : factory_(MakeFactory(kind)) {}

TanIODFactory::TanIODFactory(TransferSyntaxKind kind, std::uint8_t quality) {
  if (auto elements = MakeFactory(kind)) {
    factory_ =
        std::make_unique<iIODFactory>(std::move(elements), kind, kind == kLossy ? quality : kUsualQuality);
  }
}

}  // namespace NUV_dicom
