#pragma once

#include <functional>
#include <vector>

#include "dataset/factory_basis.h"
#include "pixel/frame_encoding.h"

namespace NUV_dicom {

// The factory of the compressed kinds: explicit VR little endian, with pixel data kept in fragments.
// To compress, it needs an owner that describes the pixels.
class TanLosslessDDEFactory : public TanDDEFactoryBasis {
 public:
  using TanDDEFactoryBasis::TanDDEFactoryBasis;

  // Pixel data whose fragments can't be made into the data set's number of frames is not read.
  std::unique_ptr<iDDE> Read(Input& input) final;
  std::unique_ptr<iDDE> MakePixelDataFromFragments(TanVR vr,
                                                   std::span<const platform::Bytes> fragments) final;

  // Without loss, whatever the kind. After a colour frame the data set that is being built has the Planar
  // Configuration that goes with the codec.
  bool CompressFrame(platform::Bytes pixels, CompressedFrame& frame, const FrameFormat& format);

 protected:
  using Frames = std::vector<platform::Bytes>;

  // Each frame becomes one fragment. Frames of another kind's codec are decoded and compressed anew; those of
  // a source without a kind are taken as they are.
  std::unique_ptr<iDDE> MakePixelDataFromEncapsulated(const TanEPDValue& source) override;
  std::unique_ptr<iDDE> MakePixelDataFromNative(const iDDE& source) final;

  // Of at least one little-endian frame. The data set that is being built then describes the result.
  virtual std::unique_ptr<iDDE> Compress(const Frames& frames, const PixelDescription& image);
  static std::unique_ptr<iDDE> Encapsulate(
      const Frames& frames, const std::function<bool(platform::Bytes, CompressedFrame&)>& compress);
};

// The kind alone decides the codec.
using TanLosslessJpegDDEFactory = TanLosslessDDEFactory;
using TanLosslessRleDDEFactory = TanLosslessDDEFactory;

}  // namespace NUV_dicom
