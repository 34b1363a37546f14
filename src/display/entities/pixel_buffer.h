#pragma once

#include <memory>

#include "display/entities/entities.h"
#include "display/entities/entity.h"

namespace NUV_image {

// A rendered picture, laid out as a bottom-up canvas. It is drawn centred in the rectangle, or in the clip
// where one is given, and moved by its offsets. To draw one that never had pixels is a failure.
class TgbImagePixelBuffer final : public TgbDisplayEntity<iPLACED_ENTITY> {
 public:
  // While the number of bytes stays the same, so does what they hold; otherwise the picture is black.
  // `pixels` are copied, unless there are none; when they are too few, the buffer is released and the answer
  // is false. Throws `TanNUVStdAllocatorException` when the memory can't be had.
  bool Initialize(platform::Bytes pixels, platform::Size size, Color background);
  void Release();
  // With a buffer of the same size.
  void SwapPixels(TgbImagePixelBuffer& other);

  // Behind them lie eight spare bytes, for kernels that take several pixels at a step.
  platform::MutableBytes GetPixels() const { return {memory_.get(), Canvas::ByteCount(size_)}; }
  Canvas GetCanvas() const { return {GetPixels(), size_}; }

  // Where its top left pixel is drawn in that rectangle.
  platform::Point CornerIn(const Rect& rect) const;
  // The pixels of which nothing that was there before shows after `Paint`.
  Rect Cover(const std::optional<Rect>& clip, RasterOp op) const;

  platform::Size GetSize() const override { return size_; }
  platform::Point GetOffset() const override { return offset_; }
  void SetOffset(platform::Point offset) override { offset_ = offset; }

 private:
  struct GiveBack {
    void operator()(std::uint8_t* memory) const;
  };

  bool PaintWithin(const Canvas& canvas, const Rect& clip, RasterOp op) override;
  bool PaintAlone(const Canvas& canvas, RasterOp op) override { return PaintAt(canvas, {}, op); }
  bool PaintAt(const Canvas& canvas, platform::Point corner, RasterOp op) const;

  std::unique_ptr<std::uint8_t, GiveBack> memory_;
  std::uint64_t capacity_ = 0;
  platform::Size size_;
  platform::Point offset_;
  bool had_pixels_ = false;
};

using iPIXEL_BUFFER = TgbImagePixelBuffer;

class TgbPixelBuffers final : public TgbImageEntities<iPIXEL_BUFFER> {
 public:
  // That of the first buffer.
  Rect Cover(const std::optional<Rect>& clip, RasterOp op) const {
    return IsEmpty() ? Rect{} : GetEntity(0)->Cover(clip, op);
  }

  // The new buffer, which the list owns. Null when it can't be initialised or inserted.
  iPIXEL_BUFFER* AddPixelBuffer(platform::Bytes pixels, platform::Size size,
                                Color background = platform::kBlack, std::int32_t index = kAtEnd);
};

using iPIXEL_BUFFERS = TgbPixelBuffers;

}  // namespace NUV_image
