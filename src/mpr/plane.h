#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "display/cells/picture_map.h"
#include "display/instance/frame_layout.h"
#include "platform/bytes.h"

namespace NUV_image {

// The samples that were cut out of a volume: 16 bits each, whatever the volume has. Empty at first.
class ReconstructedPlane {
 public:
  bool IsEmpty() const { return samples_.empty(); }
  const FrameLayout& layout() const { return layout_; }
  platform::Size size() const { return layout_.size; }
  platform::Bytes bytes() const { return platform::BytesOfAll(samples_); }

  // The place in it under a point of the window, where it is shown as `map` says. Nothing outside it.
  std::optional<platform::RealPoint> PlaceUnder(platform::Point point, const PictureMap& map) const {
    const platform::RealPoint place = map.ToPicture(platform::ToReal(point));
    const bool inside = place.x >= 0 && place.x < size().width && place.y >= 0 && place.y < size().height;
    return inside ? std::optional(place) : std::nullopt;
  }

  // Where the samples are to be written. Throws `std::bad_alloc`.
  std::uint16_t* Resize(platform::Size size, bool is_signed) {
    samples_.resize(size.Area());
    layout_ = {.size = size, .bits_allocated = 16, .is_signed = is_signed};
    return samples_.data();
  }
  void Clear() { *this = {}; }

 private:
  FrameLayout layout_;
  std::vector<std::uint16_t> samples_;
};

}  // namespace NUV_image
