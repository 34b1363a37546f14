/*
 * Lends an image, its cell and the component's six interfaces to an operation, and brings frames
 * down to bytes through the grey interface. Setting up stores plain pointers, so the image, cell
 * and client objects must outlive their use here. Buffers passed to the resize helper only grow,
 * which lets repeated calls work in the same memory.
 */
#include "render/operations/basis.h"

#include "render/kernels/raster.h"
#include "storage/allocators.h"

namespace NUV_image {

platform::MutableBytes ResizeOperationBuffer(std::vector<std::uint8_t>& buffer, std::size_t size) try {
  // The buffer can be longer than what was asked for, so callers must use the returned span and
  // not the vector's size. Growth moves the memory and ends earlier spans.
  if (buffer.size() < size) buffer.resize(size);
  return {buffer.data(), size};
} catch (const std::bad_alloc&) {
  throw NUV_std::TanNUVStdAllocatorException(NUV_std::TanNUVStdAllocatorException::kCannotAllocate);
}

GreyWindow AutomaticWindow(const TgbImageInstance& image, const FrameLayout& layout, platform::Bytes frame) {
  if (layout.samples_per_pixel == 3) return kAllLevels;
  const auto [least, greatest] =
      FindExtremes(layout.bits_allocated, layout.is_signed, frame.first(layout.ByteCount()));
  // Equal values leave no range to spread. If all are 7, the centre becomes 8 and they fall below
  // the window; for a negative image it becomes 6, and the inversion that follows turns white to
  // black.
  if (least < greatest) return GreyWindow::Between(least, greatest).Drawable();
  const bool is_negative = image.GetModule().IsNegative(image.GetImageIndex());
  return {GreyWindow::kNarrowest, least + (is_negative ? -1.0 : 1.0)};
}

bool TgbImageOperationBasis::SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
                                   const TgbComDynamicOperationsClient& client) {
  SetUpCell(image, cell);
  return Prepare(image, client);
}

bool TgbImageOperationBasis::Prepare(TgbImageInstance& image, const TgbComDynamicOperationsClient& client) {
  image_ = &image;
  const Interfaces all{client.GetInterface1(), client.GetInterface2(), client.GetInterface3(),
                       client.GetInterface4(), client.GetInterface5(), client.GetInterface6()};
  const bool complete =
      all.grey && all.zoom && all.rotation && all.magnifier && all.vertical_flip && all.horizontal_flip;
  // A partial set is dropped, so IsReady also means that no interface is null.
  interfaces_ = complete ? std::optional(all) : std::nullopt;
  error_text_ = complete ? "" : "Instance creation error";
  return complete;
}

void TgbImageOperationBasis::SetUpCell(TgbImageInstance& image, TgbImageMatrixCell& cell) {
  image_ = &image;
  cell_ = &cell;
}

bool TgbImageOperationBasis::ApplyWindow(platform::Bytes frame, const FrameLayout& layout,
                                         const GreyWindow& window, platform::MutableBytes levels) {
  // The component gets the frame as a bare pointer, so its length has to be checked here.
  if (frame.size() < layout.ByteCount()) return false;
  components::IGreyLevels& grey = *interfaces().grey;
  const std::int32_t size = platform::Saturate(levels.size());
  // The loader has applied slope and intercept.
  return Check(grey, grey.Configure(layout.samples_per_pixel, layout.size.height, layout.size.width,
                                    layout.is_signed, module().GetHighBit(), /*slope=*/1, /*intercept=*/0) &&
                         grey.ApplyWindow(frame.data(), size, levels.data(), window.centre, window.width));
}

platform::Bytes TgbImageOperationBasis::AsSamples(platform::Bytes levels, const FrameLayout& layout) {
  if (layout.bits_allocated != 16) return levels;
  // Sixteen-bit layouts need two bytes for each level: 100 levels become 200 bytes in a buffer of
  // their own.
  const platform::MutableBytes words = ResizeOperationBuffer(words_, 2 * levels.size());
  WidenPixels8(levels, words);
  return words;
}

}  // namespace NUV_image
