#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <string>

#include "pixel/samples.h"
#include "stack/images/hybrid.h"
#include "stack/images/measurement_regions.h"
#include "stack/images/snapshots.h"
#include "stack/images/value_scale.h"
#include "stack/states/presentation_modules.h"
#include "stack/states/presentation_state_set.h"

namespace ndl {

enum class ImageState : std::int32_t { kNotLoaded = -1, kQueued = 0, kLoaded = 1 };

// What the images of a set have in common. Their first file says it.
struct SetDescription {
  TanDICOMImageViewImagePixelMacro pixelMacro;
  std::string sopClassUID;
  std::string frameOfReferenceUID;
  TanDICOMImageViewMeasurementRegions measurementRegions;
  HybridInfo hybridInfo;
  // Of the PET images alone, where each slice has a rescale of its own and all make one volume.
  std::optional<ValueScale> petScale;
};

// One image of a stack: its presentation states, its description, and how far it is loaded.
//
// The presentation states are used under `Lock`. All the rest may be asked by any thread at any time: nothing
// is present until the image's file has been read, and from then on the description stays as it is.
class TanDICOMInstanceStackImage : public TanStackViewPresentationStateSet {
 public:
  // `request_load` is called when a lookup table changes that is part of the frame.
  TanDICOMInstanceStackImage(const SetDescription& set, std::function<void()> request_load)
      : TanStackViewPresentationStateSet(std::move(request_load)), set_(set) {}

  // The loader needs it too, so its holder mustn't wait for a frame.
  [[nodiscard]] std::unique_lock<std::recursive_mutex> Lock() const { return std::unique_lock(mutex_); }

  // Whether it is described. It has at least the default presentation state then.
  bool IsComplete() const { return complete_; }
  const TanDICOMImageView& view() const;
  const TanDICOMImageViewImagePixelMacro& pixelMacro() const { return set_.pixelMacro; }
  const TanDICOMImageViewImagePlane& imagePlane() const { return view().imagePlane; }
  const TanDICIMImageViewPixelData& pixelData() const { return view().pixelData; }
  const TanDICOMImageViewGeneralImage& generalImage() const { return view().generalImage; }
  // Its own: the images of a series needn't have one spacing, nor those of an ultrasound one depth.
  const TanDICOMImageViewMeasurementRegions& measurementRegions() const;
  double frameTime() const { return view().frameTime; }
  // Of its frame, unless a presentation state has values that this can't hold.
  ValueScale valueScale() const { return complete_ ? scale_ : ValueScale(); }
  const std::string& sopClassUID() const;
  const std::string& sopInstanceUID() const;

  ImageState state() const { return state_; }
  // Of the decoded frame; nothing unless it is loaded.
  std::optional<NUV_image::ValueRange> valueRange() const {
    return state_ == ImageState::kLoaded ? std::optional(range_.load()) : std::nullopt;
  }

 private:
  friend class TanDICOMInstanceStackImageSet;  // describes it
  friend class FrameBoard;                     // keeps its state

  const SetDescription& set_;
  mutable std::recursive_mutex mutex_;
  TanDICOMImageView view_;
  ValueScale scale_;
  std::shared_ptr<const TanDICOMImageViewMeasurementRegions> regions_;
  ModuleSets modules_;  // the default state points into them
  std::atomic<bool> complete_ = false;
  std::atomic<ImageState> state_ = ImageState::kQueued;
  std::atomic<NUV_image::ValueRange> range_;
};

// False, with `value` untouched, unless the image is loaded.
bool TryGetFrameMinValue(const TanDICOMInstanceStackImage& image, std::int32_t& value);
bool TryGetFrameMaxValue(const TanDICOMInstanceStackImage& image, std::int32_t& value);

}  // namespace ndl
