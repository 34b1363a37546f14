// Which fragments of encapsulated pixel data make up which frame, when its offset table doesn't tell.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "element/encapsulated_pixel_data.h"

namespace NUV_dicom {

// Answers the first `most` bytes of a fragment, or all if it has fewer. They stay until the next call.
using FragmentBytes = std::function<platform::Bytes(std::size_t index, std::uint32_t most)>;

// For writers that put all frames into the first fragment: where in it each begins, and its end. Any further
// fragment continues the last frame.
using FrameCuts = std::vector<std::uint32_t>;

// Either leaves `frame_count` frames in `map` and answers no cuts, or answers the cuts that make as many.
// Nothing when neither can be done. For a single frame any map will do.
std::optional<FrameCuts> GroupFragments(FragmentMap& map, std::int32_t frame_count,
                                        const FragmentBytes& bytes_of);

}  // namespace NUV_dicom
