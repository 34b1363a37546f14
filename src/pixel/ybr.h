#pragma once

#include <cstdint>
#include <string_view>

#include "platform/bytes.h"

namespace NUV_image {

// Turns a frame of 8-bit pixels in one of DICOM's six YBR photometric interpretations into interleaved RGB.
class TgbYBR {
 public:
  // The subsampled kinds have one layout each, whatever `planar_configuration` says. But some writers name
  // such a kind and store all colours: a source that is long enough for them has them.
  TgbYBR(std::int32_t rows, std::int32_t columns, std::int32_t planar_configuration,
         std::string_view photometric);

  // Compares exactly. A text that names no YBR kind changes nothing.
  void SetKind(std::string_view photometric);

  // The conversions write three bytes for each pixel. They answer false and write nothing without a kind,
  // when a buffer is too small, or when a subsampled pixel lacks the neighbour that it shares its colour
  // with.
  bool Convert(platform::Bytes source, platform::MutableBytes destination);
  // `frame` has room for the result, and the source's bytes at its start.
  bool ConvertInPlace(platform::MutableBytes frame, std::size_t source_size) {
    return Convert(frame.first(source_size), frame);
  }
  // For a frame out of a codec, which gives Y, Cb and Cr for every pixel, whatever the kind.
  bool ConvertTriplesInPlace(platform::MutableBytes frame);

  // Of the last conversion.
  std::string_view LastErrorText() const { return last_error_; }

 private:
  struct Kind;
  enum class Layout { kTriples, kPlanes, kPairs, kPairsOfRows };

  bool Convert(Layout layout, platform::Bytes source, platform::MutableBytes destination);

  std::size_t rows_;
  std::size_t columns_;
  bool planar_;
  const Kind* kind_ = nullptr;
  std::string_view last_error_;
};

}  // namespace NUV_image
