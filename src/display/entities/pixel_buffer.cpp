/*
 * Holds rendered pictures in memory that is reused from one size to the next, and draws them
 * centred in a cell or clip. `Initialize` sees to memory, size and contents in that order.
 * Painting and `Cover` both take the corner from `CornerIn`, so they agree on where the picture
 * lies.
 */
#include "display/entities/pixel_buffer.h"

#include "storage/allocators.h"

namespace NUV_image {
namespace {

using NUV_std::TanMSVirtualMemoryAlloc;
using NUV_std::TanNUVStdAllocatorException;

constexpr std::uint64_t kSpareBytes = 8;
constexpr std::uint64_t kMaxBytes = std::numeric_limits<std::int32_t>::max();

}  // namespace

void TgbImagePixelBuffer::GiveBack::operator()(std::uint8_t* memory) const {
  TanMSVirtualMemoryAlloc().Deallocate(memory);
}

bool TgbImagePixelBuffer::Initialize(platform::Bytes pixels, platform::Size size, Color background) {
  const std::uint64_t bytes = Canvas::ByteCount(size);
  const bool can_copy = pixels.empty() || pixels.size() >= bytes;
  // Released before anything is allocated, so a throw further down leaves an empty buffer. A size
  // of no bytes ends up empty too, but counts as success.
  if (bytes == 0 || bytes > capacity_ || !can_copy) Release();
  if (bytes == 0 || !can_copy) return can_copy;
  if (bytes > kMaxBytes) throw TanNUVStdAllocatorException(TanNUVStdAllocatorException::kCannotAllocate);
  // Half as much again is reserved: 1000 bytes take 1500, and later sizes up to that need no
  // allocation.
  if (!memory_) {
    // A zoom changes the size at every step, and fresh pages cost more than rendering does.
    const std::uint64_t capacity = std::min(bytes + bytes / 2, kMaxBytes);
    memory_.reset(static_cast<std::uint8_t*>(TanMSVirtualMemoryAlloc().Allocate(capacity + kSpareBytes)));
    capacity_ = capacity;
  } else if (bytes != GetPixels().size() && pixels.empty()) {
    // Reused memory still holds the last picture. Where pixels were given, the copy below
    // overwrites it anyway.
    std::memset(memory_.get(), 0, bytes);
  }
  if (!pixels.empty()) std::memmove(memory_.get(), pixels.data(), bytes);
  size_ = size;
  // `Release` leaves this set, so painting a buffer that has been emptied isn't a failure.
  had_pixels_ = true;
  SetBackgroundColor(background);
  return true;
}

void TgbImagePixelBuffer::Release() {
  memory_.reset();
  capacity_ = 0;
  size_ = {};
}

void TgbImagePixelBuffer::SwapPixels(TgbImagePixelBuffer& other) {
  memory_.swap(other.memory_);
  // The capacity belongs to the memory and goes with it, as `Initialize` relies on it when it
  // reuses a block.
  std::swap(capacity_, other.capacity_);
}

// Halved from the corner, so that an odd pixel falls to the same side wherever the cell stands.
platform::Point TgbImagePixelBuffer::CornerIn(const Rect& rect) const {
  return CornerAt(Rect::At({}, rect.size()), size_, offset_).MovedBy({rect.left, rect.top});
}

platform::Rect TgbImagePixelBuffer::Cover(const std::optional<Rect>& clip, RasterOp op) const {
  if (!IsVisible() || IsTransparent() || op != RasterOp::kCopy) return {};
  const Rect rect = clip.value_or(GetRect());
  return rect.Intersection(Rect::At(CornerIn(rect), size_));
}

bool TgbImagePixelBuffer::PaintWithin(const Canvas& canvas, const Rect& clip, RasterOp op) {
  return PaintAt(canvas.Within(clip), CornerIn(clip), op);
}

bool TgbImagePixelBuffer::PaintAt(const Canvas& canvas, platform::Point corner, RasterOp op) const {
  canvas.Draw(GetCanvas(), corner, op, IsTransparent() ? std::optional(GetBackgroundColor()) : std::nullopt);
  return had_pixels_;
}

iPIXEL_BUFFER* TgbPixelBuffers::AddPixelBuffer(platform::Bytes pixels, platform::Size size, Color background,
                                               std::int32_t index) try {
  // Filled before it is offered to the list, so one that fails never gets in.
  auto buffer = std::make_unique<TgbImagePixelBuffer>();
  return buffer->Initialize(pixels, size, background) ? Insert(std::move(buffer), index) : nullptr;
} catch (const std::bad_alloc&) {
  return nullptr;
}

}  // namespace NUV_image
