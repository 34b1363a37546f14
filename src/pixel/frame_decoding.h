// The one call that turns a compressed frame of any kind into pixels.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "element/transfer_syntax.h"
#include "platform/bytes.h"

namespace NUV_dicom {

// What the data set says about its frames.
struct FrameFormat {
  bool IsGrey() const { return photometric == "MONOCHROME1" || photometric == "MONOCHROME2"; }
  bool IsPalette() const { return photometric == "PALETTE COLOR"; }
  bool IsYbr() const { return photometric.find("YBR") != photometric.npos; }
  bool IsColor() const { return photometric == "RGB" || IsYbr(); }  // with three samples

  std::int32_t columns = 0;
  std::int32_t rows = 0;
  std::int32_t bits_allocated = 0;
  std::string photometric;  // without padding
  std::int32_t planar_configuration = 0;
};

// Makes `pixels` the frame's samples: little endian, top row first, colour as interleaved RGB. A lossy frame
// is grey or colour as its stream says, the others as `photometric` does.
//
// False for a kind that isn't compressed, a frame that is damaged or disagrees with `format`, grey of more
// than 16 bits, colour of more than 8, and when memory is short; `pixels` then holds nothing of use. It never
// grows beyond what the bytes of `frame` could stand for. Any thread may call.
bool DecodeFramePixels(platform::Bytes frame, std::vector<std::uint8_t>& pixels, const FrameFormat& format,
                       TransferSyntaxKind kind);

}  // namespace NUV_dicom
