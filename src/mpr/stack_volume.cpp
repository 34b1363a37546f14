/*
 * Gathers the frames of a stack, gives each place along the volume a pointer to pixels, and
 * describes the result for the code that cuts planes. AcquireImages has to run first: it also
 * finds the value range, the scale and the stored step, from which the blank slice, the
 * description and the meaning are then made. The description points into slices_, whose entries
 * point to pixels of frames_ or to blank_slice_, so those must stay as they are while it is in
 * use.
 */
#include "mpr/stack_volume.h"

#include <algorithm>
#include <limits>

#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

// Images can differ in their rescale, so the values of all of them decide. The first image only has a say
// where both readings give the same values.
bool IsVolumeSigned(const TgbImageInstanceModule& module, ValueRange values) {
  if (module.GetBitsAllocated() == 8) return false;
  if (values.minimum < 0) return true;
  // Up to 32767 both readings agree, so fewer than 16 stored bits, or else the first image's
  // output, can make it signed. A maximum of 40000 fits only the unsigned reading.
  return values.maximum <= std::numeric_limits<std::int16_t>::max() &&
         (module.IsOutputSigned(0) || module.GetBitsStored() < 16);
}

// What doesn't fit ends up at the limits of a word, and places without an image have the least value.
SampleMeaning MeaningOf(const components::VolumeDescription& volume, const ndl::ValueScale& scale,
                        double stored_step, bool is_whole) {
  SampleMeaning meaning{.scale = scale, .error = scale.step, .stored_step = stored_step};
  // The limits themselves are left out, because a sample of 32767 could be a larger value that was
  // cut off.
  if (scale.IsIdentity() && volume.bits_allocated == 16)
    meaning.known = volume.is_signed ? ValueRange{-32767, 32766} : ValueRange{0, 65534};
  // A sample equal to the fill may be no image at all: with a fill of -1024, known values start at
  // -1023.
  if (!is_whole) meaning.known.minimum = volume.fill + 1;
  return meaning;
}

}  // namespace

StackVolume::StackVolume(const TgbMPRInstance& instance, SliceRange range) {
  const TgbImageInstanceModule& module = instance.GetModule();
  std::vector<const void*> images = AcquireImages(instance.GetImageStack());
  if (!instance.shape().IsSliceOrderPositive()) std::ranges::reverse(images);

  // A negative base asks for places before the first image. With base -2, count 3 and 5 images,
  // below is 2 and count is raised to 7, so no image is dropped.
  const std::int64_t below = std::max<std::int64_t>(0, -std::int64_t{range.base});
  const std::int64_t count = std::max<std::int64_t>(range.count, below + std::ssize(images));
  if (count > std::ssize(images)) MakeBlankSlice(module.layout());
  // Images that failed overwrite their place with null, which IsComplete looks for; blank places
  // never are null that way.
  slices_.assign(count, blank_slice_.data());
  std::ranges::copy(images, slices_.begin() + below);

  description_ = {.slices = slices_.data(),
                  .mode = instance.GetSlabMode(),
                  .columns = instance.shape().GetSize(kAxisX),
                  .rows = instance.shape().GetSize(kAxisY),
                  .count = platform::Saturate(count),
                  .samples_per_pixel = module.GetSamplesPerPixel(),
                  .bits_allocated = module.GetBitsAllocated(),
                  .is_signed = IsVolumeSigned(module, values_),
                  .column_spacing = instance.GetSpacing(kAxisX),
                  .row_spacing = instance.GetSpacing(kAxisY),
                  .slice_spacing = instance.GetSpacing(kAxisZ),
                  .fill = values_.minimum};
  // Starting lower by one slide for each place below puts the first image at the margin: margin
  // 30, slide 2 and 5 places below give 20, and 20 + 5 * 2 is 30.
  if (const VolumeShape& shape = instance.shape(); shape.HasRoom()) {
    description_.sliding = {.columns = module.GetColumns(),
                            .rows = module.GetRows(),
                            .first = shape.GetMargin() - shape.slide() * below,
                            .step = shape.slide()};
  }
  // Counting frames_ instead of images makes a failed image break wholeness too.
  const bool is_whole = count == std::ssize(frames_) && !instance.shape().HasRoom();
  if (has_own_values_) meaning_ = MeaningOf(description_, scale_, stored_step_, is_whole);
}

std::vector<const void*> StackVolume::AcquireImages(ndl::TanDICOMInstanceStack& stack) {
  std::vector<const void*> images(stack.GetImageCount());
  for (std::int32_t index = 0; index < std::ssize(images); ++index) {
    const ndl::TanDICOMInstanceStackImage& image = stack.GetImage(index);
    // To acquire one that has failed would have it decoded again, at every step of a drag.
    ndl::FrameHandle frame =
        image.state() == ndl::ImageState::kNotLoaded ? nullptr : stack.AcquireFrame(index);
    if (!frame) continue;
    const ValueRange own = image.valueRange().value_or(values_);
    // The first frame replaces the initial zeros; otherwise values of 100 to 900 would be reported
    // as 0 to 900.
    if (frames_.empty()) values_ = own;
    values_ = {std::min(values_.minimum, own.minimum), std::max(values_.maximum, own.maximum)};
    if (frames_.empty()) scale_ = image.valueScale();
    has_own_values_ = has_own_values_ && image.valueScale() == scale_ && ndl::DrawsOwnValues(image);
    stored_step_ = std::min(stored_step_, ndl::StoredStepOf(image));
    // The pointer is taken before the handle is moved into frames_.
    images[index] = frame->GetPixels().data();
    frames_.push_back(std::move(frame));
  }
  return images;
}

void StackVolume::MakeBlankSlice(const FrameLayout& layout) {
  // Two 8-bit samples share a word, so 0x10 becomes 0x1010.
  const std::uint16_t value = values_.minimum;
  blank_slice_.assign(layout.size.Area(), layout.bits_allocated == 8 ? value << 8 | value : value);
}

}  // namespace NUV_image
