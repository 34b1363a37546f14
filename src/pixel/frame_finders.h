// What can be told about compressed frames without decoding them. Any bytes may be given.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/bytes.h"

namespace NUV_dicom {

// Both append to `starts` the offsets of up to `frame_count` frames that stand one after another in `bytes`,
// in ascending order. True when there were that many.
//
// JPEG streams are looked for at even offsets.
bool FindJpegFrameStarts(platform::Bytes bytes, std::int32_t frame_count, std::vector<std::uint32_t>& starts);
// An RLE frame runs to the end of the bytes, unless its header has its length after the last segment's
// offset.
bool FindRleFrameStarts(platform::Bytes bytes, std::int32_t frame_count, std::vector<std::uint32_t>& starts);

// True when the bytes begin like a JPEG stream. `count` keeps its value when no frame header follows.
bool ReadJpegComponentCount(platform::Bytes bytes, std::int32_t& count);

// What the stream's frame header says; nothing without one.
std::optional<bool> IsLosslessJpeg(platform::Bytes bytes);

}  // namespace NUV_dicom
