#pragma once

#include <vector>

#include "file/dicom_file.h"
#include "module/image/pixel_fragment.h"

namespace ndl_impl {

// The fragments of one frame.
using FrameLayout = std::vector<ndl::ByteRange>;

// Where the frames of `file` lie: as its frame index says, if that still fits it, or else as its pixel data
// parts into `count` of them. Fewer when the object is cut short, and none when they can't be told apart.
std::vector<FrameLayout> LayOutFrames(const NUV_dicom::TanDicomFileObject& file, std::int32_t count);

}  // namespace ndl_impl
