// Where factories come from. A holder first starts the data-element registry unless it runs, and throws
// `std::runtime_error` with the reason when it can't; the next holder tries again.
#pragma once

#include <memory>

#include "dataset/element_factory.h"
#include "dataset/iod_factory.h"

namespace NUV_dicom {

class TanDDEFactory {
 public:
  explicit TanDDEFactory(TransferSyntaxKind kind);

  // Lives as long as the holder. Null for what is no kind.
  iDDEFactory* Get() const { return factory_.get(); }

 private:
  std::unique_ptr<iDDEFactory> factory_;
};

class TanIODFactory {
 public:
  // Only the lossy kind heeds `quality`.
  explicit TanIODFactory(TransferSyntaxKind kind, std::uint8_t quality = kUsualQuality);

  // Lives as long as the holder. Null for what is no kind.
  iIODFactory* Get() const { return factory_.get(); }

 private:
  std::unique_ptr<iIODFactory> factory_;
};

}  // namespace NUV_dicom
