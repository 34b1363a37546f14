#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "stack/images/corner_texts.h"
#include "stack/images/image_record.h"
#include "stack/images/source_files.h"

namespace ndl {

// The images of a stack, and what holds for all of them. Between `Initialize` and `Clear` any thread may ask.
class TanDICOMInstanceStackImageSet {
 public:
  // `request_image` is called when an image needs decoding anew.
  explicit TanDICOMInstanceStackImageSet(std::function<void(std::int32_t index)> request_image)
      : request_image_(std::move(request_image)) {}

  // Of an empty set. It reads the presentation states, and prepares the first two images and the current one.
  // After a failure the set must be cleared.
  bool Initialize(const ImageSetFiles& files, const std::string& program_folder);
  void Clear();
  // Gives an image its description, its presentation states and its texts, unless it has them. False when its
  // file is of no use, lacks its frame, or differs from the first in size, depth or the sense of its greys.
  // One thread at a time.
  bool PrepareImage(std::int32_t index);

  std::int32_t Count() const { return std::ssize(images_); }
  // These throw `std::out_of_range` when there is no such image.
  TanDICOMInstanceStackImage& At(std::size_t index) { return images_[ndl_impl::ItemPlace(index, Count())]; }
  const TanDICOMInstanceStackImage& At(std::size_t index) const {
    return images_[ndl_impl::ItemPlace(index, Count())];
  }

  // The image that has that frame of the file of `index`. Nothing when the host didn't ask for it.
  std::optional<std::int32_t> FindFrame(std::int32_t index, std::int32_t frame) const {
    return sources_.FindFrame(index, frame);
  }

  // As the first image has them.
  const TanDICOMImageViewImagePixelMacro& pixelMacro() const { return description_.pixelMacro; }
  const std::string& sopClassUID() const { return description_.sopClassUID; }
  const std::string& frameOfReferenceUID() const { return description_.frameOfReferenceUID; }
  const TanDICOMImageViewMeasurementRegions& measurementRegions() const {
    return description_.measurementRegions;
  }
  const HybridInfo& hybridInfo() const { return description_.hybridInfo; }
  bool HasPresentationStates() const { return !presentation_states_.empty(); }
  // The one to be shown first: 0, unless subtraction begins later.
  std::int32_t currentImage() const { return current_image_; }

  TanHybridImageShift& hybridShift() { return hybrid_shift_; }
  const TanHybridImageShift& hybridShift() const { return hybrid_shift_; }
  const NUV_image::iVISUAL_DICOM_INFO_OBJECT_SET& visualInfoSet() const { return texts_.set(); }
  const NUV_image::iVISUAL_DICOM_INFO_OBJECT_SET_COLLECTION& visualInfoCollection() const {
    return texts_.extraSets();
  }

 private:
  void SetUpImage(TanDICOMInstanceStackImage& image, TanDICOMImageView view, const ImageSource& source);

  const std::function<void(std::int32_t)> request_image_;
  SetDescription description_;
  std::int32_t current_image_ = 0;
  TanHybridImageShift hybrid_shift_;
  SourceFiles sources_;
  CornerTexts texts_;
  std::vector<ModuleSets> presentation_states_;  // the images point into them
  std::deque<TanDICOMInstanceStackImage> images_;
};

}  // namespace ndl
