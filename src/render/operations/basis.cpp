#include "render/operations/basis.h"

#include "render/kernels/raster.h"
#include "storage/allocators.h"

namespace NUV_image {

platform::MutableBytes ResizeOperationBuffer(std::vector<std::uint8_t>& buffer, std::size_t size) try {
  if (buffer.size() < size) buffer.resize(size);
  return {buffer.data(), size};
} catch (const std::bad_alloc&) {
  throw NUV_std::TanNUVStdAllocatorException(NUV_std::TanNUVStdAllocatorException::kCannotAllocate);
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
  interfaces_ = complete ? std::optional(all) : std::nullopt;
  error_text_ = complete ? "" : "Instance creation error";
  return complete;
}

void TgbImageOperationBasis::SetUpCell(TgbImageInstance& image, TgbImageMatrixCell& cell) {
  image_ = &image;
  cell_ = &cell;
}

std::optional<GreyWindow> TgbImageOperationBasis::ApplyWindow(platform::Bytes frame,
                                                              const FrameLayout& layout,
                                                              const std::optional<GreyWindow>& window,
                                                              platform::MutableBytes levels) {
  if (frame.size() < layout.ByteCount()) return std::nullopt;
  components::IGreyLevels& grey = *interfaces().grey;
  const std::int32_t size = platform::Saturate(levels.size());
  // The loader has applied slope and intercept.
  const bool done =
      grey.Configure(layout.samples_per_pixel, layout.size.height, layout.size.width, layout.is_signed,
                     module().GetHighBit(), /*slope=*/1, /*intercept=*/0) &&
      (window ? grey.ApplyWindow(frame.data(), size, levels.data(), window->centre, window->width)
              : grey.ApplyAutomaticWindow(frame.data(), size, levels.data()));
  if (!Check(grey, done)) return std::nullopt;
  return GreyWindow{grey.GetWidthUsed(), grey.GetCentreUsed()};
}

platform::Bytes TgbImageOperationBasis::AsSamples(platform::Bytes levels, const FrameLayout& layout) {
  if (layout.bits_allocated != 16) return levels;
  const platform::MutableBytes words = ResizeOperationBuffer(words_, 2 * levels.size());
  WidenPixels8(levels, words);
  return words;
}

}  // namespace NUV_image
