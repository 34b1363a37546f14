// The one call that turns pixels into a compressed frame of any kind.
#pragma once

#include "pixel/compression_drivers.h"
#include "pixel/frame_decoding.h"

namespace NUV_dicom {

// YBR becomes RGB first; palette indices are coded like grey. The generic lossless kind codes grey as JPEG,
// and all else as RLE; the lossy kind, which alone has a `quality`, takes nothing but RGB and YBR.
//
// False for a kind that isn't compressed, for pixels that disagree with `format`, grey of more than 16 bits
// and colour of more than 8. Any thread may call.
bool EncodeFramePixels(platform::Bytes pixels, CompressedFrame& frame, const FrameFormat& format,
                       TransferSyntaxKind kind, std::uint8_t quality = 0);

}  // namespace NUV_dicom
