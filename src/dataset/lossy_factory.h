#pragma once

#include "dataset/lossless_factory.h"
#include "pixel/normalization.h"

namespace NUV_dicom {

// The factory of lossy JPEG. Colour, a palette's too, becomes RGB of 8 bits. Grey becomes unsigned numbers of
// 8 or 12 bits, without padding or a modality table, and one rescale for all frames keeps their meaning.
class TanLossyDDEFactory final : public TanLosslessDDEFactory {
 public:
  TanLossyDDEFactory() : TanLosslessDDEFactory(TransferSyntaxKind::kLossy) {}

 private:
  // Also mends the description of colour streams that are declared to have one sample.
  std::unique_ptr<iDDE> MakePixelDataFromEncapsulated(const TanEPDValue& source) override;
  std::unique_ptr<iDDE> Compress(const Frames& frames, const PixelDescription& image) override;

  std::unique_ptr<iDDE> CompressGrey(const Frames& frames, const PixelDescription& image);
  std::unique_ptr<iDDE> CompressPalette(const Frames& frames, const PixelDescription& image);
  std::unique_ptr<iDDE> CompressColor(const Frames& frames, const PixelDescription& image);

  NUV_image::SampleFormat SampleFormatOf(const PixelDescription& image) const;
  NUV_image::PixelConversionOptions PaddingOf(const PixelDescription& image) const;
  std::uint8_t Quality() const { return OnCompressionQuality ? OnCompressionQuality() : kUsualQuality; }

  // Overlays of old files may lie in bits of the pixels that aren't coded.
  bool HasOverlayInPixels() const;
  // Whether something else than a rescale gives the stored values their meaning.
  bool HasOtherScales() const;
  bool EveryFrameHasRescale() const;
  std::vector<const TanDDESet*> ItemsInTarget(TanTag sequence) const;

  bool DescribeSamples(std::int32_t bits_allocated);
  bool DescribeColor();
  bool DescribeRescale(const NUV_image::Rescale& fitting, bool had_table);
  bool RescaleFunctionalGroups(TanTag sequence, const NUV_image::Rescale& fitting);
};

}  // namespace NUV_dicom
