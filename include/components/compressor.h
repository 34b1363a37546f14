// The two interfaces of the compressor component. One object offers both, to one thread at a time.
#pragma once

#include <cstdint>

#include "include/components/identifiers.h"
#include "platform/com/com.h"

namespace components {

// The room that every destination below has, for a source of `size` bytes: small or noisy frames grow in
// coding. A frame that would need more fails.
constexpr std::uint64_t CompressedCapacity(std::uint64_t size) { return 2 * size + 4096; }

enum class JpegMode : std::int32_t { kLossy = 1, kLossless = 4 };

// Lossless JPEG with first-order prediction; baseline and extended lossy JPEG.
class IJpegCompressor : public platform::IUnknown {
 public:
  using Result = platform::Result;
  static constexpr platform::Guid kId = IID_IJpegCompressor;

  // The precision is 8 or 16 for lossless coding, else 8 or 12. Only lossy coding has a quality: up to 100.
  virtual Result Initialize(JpegMode mode, std::int32_t precision, std::uint8_t quality) = 0;
  virtual Result CommandA() = 0;  // reserved
  virtual Result CommandB() = 0;  // reserved
  // The source has one sample for each pixel or three interleaved ones, which are coded as RGB. They are
  // bytes at a precision of 8, else aligned little-endian words, as `bits_allocated` must say. With a `slope`
  // and an `intercept`, a sample is coded as the number within the precision that they turn into the nearest
  // to it; `pixel_representation` is then 1 for signed samples. Otherwise they must fit.
  virtual Result Encode(std::int32_t columns, std::int32_t rows, std::int32_t samples,
                        const std::int32_t* bits_allocated, const std::int32_t* pixel_representation,
                        const std::uint8_t* source, std::uint8_t* destination, std::uint32_t* length,
                        std::int32_t reserved1, std::int32_t reserved2, const double* slope,
                        const double* intercept) = 0;

 protected:
  ~IJpegCompressor() = default;
};

// The run-length scheme of DICOM PS3.5 Annex G.
class IRleCompressor : public platform::IUnknown {
 public:
  using Result = platform::Result;
  static constexpr platform::Guid kId = IID_IRleCompressor;

  // Triples, or three planes, become three segments.
  virtual Result EncodeColor(std::int32_t columns, std::int32_t rows, bool interleaved,
                             const std::uint8_t* source, std::uint8_t* destination,
                             std::uint32_t* length) = 0;
  // Bytes (precision 8) become one segment, little-endian words (16) two.
  virtual Result EncodeMonochrome(std::int32_t columns, std::int32_t rows, std::int32_t precision,
                                  const std::uint8_t* source, std::uint8_t* destination,
                                  std::uint32_t* length) = 0;

 protected:
  ~IRleCompressor() = default;
};

}  // namespace components
