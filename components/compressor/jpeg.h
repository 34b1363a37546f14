// JPEG streams, written by DCMTK's codecs.
#pragma once

#include <cstdint>
#include <vector>

#include "include/components/compressor.h"
#include "platform/bytes.h"
#include "platform/geometry.h"

namespace compressor {

struct JpegCoding {
  bool IsKnown() const;
  std::size_t SampleSize() const { return precision > 8 ? 2 : 1; }

  components::JpegMode mode{};
  std::int32_t precision = 0;
  std::uint8_t quality = 0;
};

// For each sample the number within the precision that `slope` and `intercept` turn into the nearest to it.
std::vector<std::uint8_t> FitToPrecision(const JpegCoding& coding, platform::Bytes source, bool is_signed,
                                         double slope, double intercept);

// Answers the stream's length; 0 when the codec refuses the frame or the stream doesn't fit.
std::size_t EncodeJpeg(const JpegCoding& coding, platform::Size size, std::int32_t samples,
                       const std::uint8_t* source, platform::MutableBytes destination);

}  // namespace compressor
