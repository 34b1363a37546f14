#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/bytes.h"
#include "stack/images/image_record.h"
#include "stack/loading/frame_memory.h"

namespace ndl_impl {

// The decoded frames of one or more consecutive images. They stay as they are while it lives, also when an
// image is decoded anew, and the stack isn't unloaded before it is gone: don't keep one between calls.
class TanDICOMInstanceStackReturnElement {
 public:
  struct Frame {
    ndl::TanDICOMInstanceStackImage* image;
    ndl::FrameSlot pixels;
    std::uint64_t decoding;
  };

  // `hold` keeps the images and the memory of the frames alive.
  TanDICOMInstanceStackReturnElement(std::vector<Frame> frames, std::shared_ptr<void> hold)
      : hold_(std::move(hold)), frames_(std::move(frames)) {}

  std::int32_t Count() const { return std::ssize(frames_); }

  // These count from the first image of the element, and throw `std::out_of_range` behind its last.
  ndl::TanDICOMInstanceStackImage& GetImage(std::int32_t index = 0) const { return *At(index).image; }
  // Bottom row first. Samples of colour are bytes. At least 8 zero bytes follow the last sample.
  platform::Bytes GetPixels(std::int32_t index = 0) const { return *At(index).pixels; }
  // Another number whenever the image has been decoded anew.
  std::uint64_t GetDecoding(std::int32_t index = 0) const { return At(index).decoding; }
  // False while the first image is decoded anew: the pixels are out of date then.
  bool IsObjectValid(std::int32_t index = 0) const {
    return !GetPixels(index).empty() && GetImage().state() == ndl::ImageState::kLoaded;
  }

 private:
  const Frame& At(std::int32_t index) const { return frames_[ItemPlace(index, frames_.size())]; }

  std::shared_ptr<void> hold_;
  std::vector<Frame> frames_;
};

using TanDICOMInstanceStackReturnElementSmartPtr = std::shared_ptr<const TanDICOMInstanceStackReturnElement>;

}  // namespace ndl_impl

namespace ndl {

// Null when an image isn't to be had.
using FrameHandle = ndl_impl::TanDICOMInstanceStackReturnElementSmartPtr;

}  // namespace ndl
