// The operations that the loader applies to a frame, one after another. Each is used by one thread at a time.
#pragma once

#include <cstdint>
#include <string_view>

#include "pixel/samples.h"
#include "platform/bytes.h"

namespace NUV_image {

// Transforms a buffer of samples, with parameters that were fixed when the object was made.
class iSTATIC_IMAGE_OPERATION {
 public:
  virtual ~iSTATIC_IMAGE_OPERATION() = default;

  // Both answer the size of the result; 0 is a failure, such as a buffer that is too small.
  virtual std::size_t ApplyInPlace(platform::MutableBytes buffer) = 0;
  // `destination` lies apart from `source` and holds `OutputSize` bytes.
  virtual std::size_t Apply(platform::Bytes source, platform::MutableBytes destination);

  virtual std::size_t OutputSize(std::size_t input_size) const { return input_size; }
  // Why the last call failed, for the failures that have a text.
  std::string_view GetLastError() const { return last_error_; }

 protected:
  std::string_view last_error_;
};

// `NormalizeStoredBits`.
class TgbPixelDataCorrector final : public iSTATIC_IMAGE_OPERATION {
 public:
  explicit TgbPixelDataCorrector(const SampleFormat& format) : format_(format) {}

  // Answers the bits stored and the high bit that the corrected samples will have.
  SampleFormat Prepare() const { return NormalizedFormat(format_); }
  std::size_t ApplyInPlace(platform::MutableBytes buffer) override;

 private:
  SampleFormat format_;
};

// `ReplacePadding`.
class TgbPaddingCorrector final : public iSTATIC_IMAGE_OPERATION {
 public:
  TgbPaddingCorrector(std::int32_t bits_allocated, bool is_signed, const Padding& padding)
      : bits_allocated_(bits_allocated), is_signed_(is_signed), padding_(padding) {}

  std::size_t ApplyInPlace(platform::MutableBytes buffer) override;

 private:
  std::int32_t bits_allocated_;
  bool is_signed_;
  Padding padding_;
};

// Reverses the order of the rows of the frame at the start of the buffer; of each plane, when it has three.
class TgbImageFlipRows final : public iSTATIC_IMAGE_OPERATION {
 public:
  TgbImageFlipRows(std::int32_t rows, std::int32_t columns, std::int32_t samples_per_pixel,
                   std::int32_t bits_allocated, std::int32_t planar_configuration);

  std::size_t ApplyInPlace(platform::MutableBytes buffer) override;

 private:
  std::size_t planes_;
  std::size_t rows_;
  std::size_t row_size_;
};

}  // namespace NUV_image
