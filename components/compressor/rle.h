// The run-length scheme of DICOM PS3.5 Annex G.
#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/geometry.h"

namespace compressor {

enum class RleSource { kBytes, kWords, kTriples, kPlanes };

constexpr std::size_t SegmentCount(RleSource source) {
  return source == RleSource::kBytes ? 1 : source == RleSource::kWords ? 2 : 3;
}

// Answers the frame's length. `destination` has the capacity that the interface promises, which always does.
std::size_t EncodeRle(RleSource layout, platform::Size size, const std::uint8_t* source,
                      std::uint8_t* destination);

}  // namespace compressor
