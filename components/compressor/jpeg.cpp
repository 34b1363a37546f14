/*
 * Turns raw frames into JPEG streams through DCMTK's encoders, and can first bring the samples
 * into the range of a coding. FitToPrecision undoes a linear scaling and returns a new buffer of
 * the same size, fit to be the source of EncodeJpeg. Both take the width of a sample from
 * JpegCoding, so they need the same one. Neither asks IsKnown, which is up to the caller:
 * MakeCodec picks a codec for other precisions too.
 */
#include "components/compressor/jpeg.h"

#include <dcmtk/dcmjpeg/djcparam.h>
#include <dcmtk/dcmjpeg/djeijg12.h>
#include <dcmtk/dcmjpeg/djeijg16.h>
#include <dcmtk/dcmjpeg/djeijg8.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <utility>

namespace compressor {
namespace {

using components::JpegMode;

// Solves number * slope + intercept = sample, and rounds by adding a half before the cast cuts off
// the fraction: 5 with slope 2 and intercept -10 gives 8. The limits apply before the cast, since
// a double beyond the range of std::int32_t has no defined conversion.
template <typename Sample>
void Fit(platform::Bytes source, double slope, double intercept, double highest, std::uint8_t* destination) {
  for (std::size_t at = 0; at < source.size(); at += sizeof(Sample)) {
    Sample sample;
    std::memcpy(&sample, &source[at], sizeof sample);
    // In this order of arguments, what is not a number becomes 0.
    sample = static_cast<std::int32_t>(std::min(highest, std::max(0.0, (sample - intercept) / slope + 0.5)));
    // In a signed Sample 200 has wrapped to -56, but its byte is still 0xC8, which reads as 200
    // without a sign.
    std::memcpy(&destination[at], &sample, sizeof sample);
  }
}

std::unique_ptr<DJEncoder> MakeCodec(const JpegCoding& coding, const DJCodecParameter& parameters) {
  constexpr int kLeftNeighbour = 1, kNoPointTransform = 0;
  if (coding.mode == JpegMode::kLossy) {
    if (coding.precision == 8)
      return std::make_unique<DJCompressIJG8Bit>(parameters, EJM_baseline, coding.quality);
    return std::make_unique<DJCompressIJG12Bit>(parameters, EJM_sequential, coding.quality);
  }
  if (coding.precision == 8) {
    return std::make_unique<DJCompressIJG8Bit>(parameters, EJM_lossless, kLeftNeighbour, kNoPointTransform);
  }
  return std::make_unique<DJCompressIJG16Bit>(parameters, EJM_lossless, kLeftNeighbour, kNoPointTransform);
}

}  // namespace

bool JpegCoding::IsKnown() const {
  return (mode == JpegMode::kLossless && (precision == 8 || precision == 16)) ||
         (mode == JpegMode::kLossy && (precision == 8 || precision == 12));
}

std::vector<std::uint8_t> FitToPrecision(const JpegCoding& coding, platform::Bytes source, bool is_signed,
                                         double slope, double intercept) {
  const auto fit = coding.SampleSize() == 1 ? (is_signed ? Fit<std::int8_t> : Fit<std::uint8_t>)
                                            : (is_signed ? Fit<std::int16_t> : Fit<std::uint16_t>);
  std::vector<std::uint8_t> fitted(source.size());
  fit(source, slope, intercept, (1 << coding.precision) - 1, fitted.data());
  return fitted;
}

std::size_t EncodeJpeg(const JpegCoding& coding, platform::Size size, std::int32_t samples,
                       const std::uint8_t* source, platform::MutableBytes destination) {
  // The codec takes 16-bit sizes, to which 65536 would be 0.
  if (!std::in_range<Uint16>(size.width) || !std::in_range<Uint16>(size.height)) return 0;
  const DJCodecParameter parameters(ECC_lossyRGB, EDC_never, EUC_never, EPC_default);
  Uint8* stream = nullptr;
  Uint32 length = 0;
  const auto encode = [&](auto* first_sample) {
    const EP_Interpretation colours = samples == 1 ? EPI_Monochrome2 : EPI_RGB;
    return MakeCodec(coding, parameters)
        ->encode(size.width, size.height, colours, samples, first_sample, stream, length);
  };
  Uint8* const bytes = const_cast<Uint8*>(source);  // which the codec only reads
  const OFCondition result =
      coding.SampleSize() == 1 ? encode(bytes) : encode(reinterpret_cast<Uint16*>(bytes));
  // Owns the buffer before the first return below, so a stream that is too long is freed as well.
  const std::unique_ptr<Uint8[]> owner(stream);
  if (result.bad() || length > destination.size()) return 0;
  std::copy_n(stream, length, destination.begin());
  return length;
}

}  // namespace compressor
