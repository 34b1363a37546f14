#pragma once

#include "dataset/factory_basis.h"

namespace NUV_dicom {

// The factory of the compressed kinds: explicit VR little endian, with pixel data kept in fragments.
class TanLosslessDDEFactory : public TanDDEFactoryBasis {
 public:
  using TanDDEFactoryBasis::TanDDEFactoryBasis;

  // Pixel data whose fragments can't be made into the data set's number of frames is not read.
  std::unique_ptr<iDDE> Read(Input& input) final;
  std::unique_ptr<iDDE> MakePixelDataFromFragments(TanVR vr,
                                                   std::span<const platform::Bytes> fragments) final;

 protected:
  // Each frame becomes one fragment. Null for frames of another kind's codec.
  std::unique_ptr<iDDE> MakePixelDataFromEncapsulated(const TanEPDValue& source) override;
  // Null: the engine has no compressor.
  std::unique_ptr<iDDE> MakePixelDataFromNative(const iDDE&) override { return nullptr; }
};

}  // namespace NUV_dicom
