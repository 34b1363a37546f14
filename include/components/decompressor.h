// The two interfaces of the decompressor component. One object offers both, to one thread at a time.
#pragma once

#include <cstdint>

#include "include/components/identifiers.h"
#include "platform/com/com.h"

namespace components {

// How a stream codes its colours. Lossy ones have their light apart, and may have fewer samples of the rest.
enum class JpegColors : std::int32_t { kAsTheyAre, kYcc, kSubsampledYcc };

// Lossless, baseline, extended and progressive JPEG: one component of up to 16 bits, or three of up to 8.
class IJpegDecompressor : public platform::IUnknown {
 public:
  using Result = platform::Result;
  static constexpr platform::Guid kId = IID_IJpegDecompressor;

  // Reads the headers; the bytes must live until `Decode`. Refuses a stream that is too short for the size
  // that it declares, so what the queries answer may be allocated.
  virtual Result SetSource(const std::uint8_t* stream, std::uint32_t length) = 0;
  virtual Result CommandA() = 0;  // reserved
  virtual Result CommandB() = 0;  // reserved
  // Writes width x height x components interleaved samples: bytes up to a precision of 8, little-endian words
  // above. Lossy colour comes as RGB, lossless colour as it was coded. Once for each `SetSource`.
  virtual Result Decode(std::uint8_t* destination) = 0;
  virtual Result GetWidth(std::int32_t* out) = 0;
  virtual Result GetHeight(std::int32_t* out) = 0;
  virtual Result GetComponentCount(std::int32_t* out) = 0;
  virtual Result GetPrecision(std::int32_t* out) = 0;
  virtual Result GetColors(std::int32_t* out) = 0;  // one of `JpegColors`
  virtual Result QueryC(std::int32_t* out) = 0;     // reserved

 protected:
  ~IJpegDecompressor() = default;
};

// The run-length scheme of DICOM PS3.5 Annex G.
class IRleDecompressor : public platform::IUnknown {
 public:
  using Result = platform::Result;
  static constexpr platform::Guid kId = IID_IRleDecompressor;

  // Three segments become columns x rows triples, whatever `planar` says.
  virtual Result DecodeColor(std::int32_t columns, std::int32_t rows, bool planar, const std::uint8_t* frame,
                             std::uint32_t length, std::uint8_t* destination) = 0;
  // One segment (precision 8) or two (16) become columns x rows little-endian samples.
  virtual Result DecodeMonochrome(std::int32_t columns, std::int32_t rows, std::int32_t precision,
                                  const std::uint8_t* frame, std::uint32_t length,
                                  std::uint8_t* destination) = 0;

 protected:
  ~IRleDecompressor() = default;
};

}  // namespace components
