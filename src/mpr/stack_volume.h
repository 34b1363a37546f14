#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

#include "mpr/instance.h"
#include "pixel/samples.h"

namespace NUV_image {

// The frames of a stack, held where they are and lined up for the components that cut planes. It lives for
// one step: the stack can't be unloaded meanwhile.
class StackVolume {
 public:
  // Waits for the loader. Images that can't be decoded are missing slices; places without an image hold the
  // smallest value. Without a range there is a place for each image. Throws `std::bad_alloc`.
  explicit StackVolume(const TgbMPRInstance& instance, SliceRange range = {});
  StackVolume(const StackVolume&) = delete;

  // In the instance's slab mode.
  const components::VolumeDescription& description() const { return description_; }
  // False when an image couldn't be decoded.
  bool IsComplete() const { return std::ranges::find(slices_, nullptr) == slices_.end(); }
  // What the samples of its planes tell.
  const SampleMeaning& meaning() const { return meaning_; }
  // Of all frames; zeros without any.
  ValueRange values() const { return values_; }

 private:
  std::vector<const void*> AcquireImages(ndl::TanDICOMInstanceStack& stack);
  void MakeBlankSlice(const FrameLayout& layout);

  std::vector<ndl::FrameHandle> frames_;
  std::vector<std::uint16_t> blank_slice_;
  std::vector<const void*> slices_;
  ValueRange values_;
  bool has_own_values_ = true;  // no presentation state has given an image others, and they have one scale
  ndl::ValueScale scale_;
  double stored_step_ = std::numeric_limits<double>::max();  // the least of all images
  SampleMeaning meaning_{.known = {.minimum = 0, .maximum = -1}};
  components::VolumeDescription description_;
};

}  // namespace NUV_image
