// A file as an image and as its own presentation state, all the way to the frames that a viewer would draw.
#include <sys/mman.h>

#include "platform/system/file.h"
#include "stack/images/image_set.h"
#include "stack/info/visual_info_client.h"
#include "stack/pixels/drawn_pixels.h"
#include "stack/pixels/stored_pixels.h"

using namespace ndl;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  constexpr std::uint64_t kLargestFrame = 1 << 20;  // small frames make many runs
  // The fuzzer goes on reading the counters of every library that it has seen.
  static const NUV_image_com::TanDLLClientVisualDICOMInfoObject kept_loaded;
  const platform::File file(memfd_create("input", 0));
  if (!file.WriteAt(0, {data, size})) return 0;
  const std::string name = "/proc/self/fd/" + std::to_string(file.descriptor());

  TanDICOMInstanceStackImageSet images(nullptr);
  if (!images.Initialize({{name, name}, {0, 1}, {name}}, "/nowhere/")) return 0;
  if (images.pixelMacro().FrameByteCount() > kLargestFrame) return 0;
  images.hybridShift().Set(3, 2, true);
  for (const std::int32_t index : {0, 1}) {
    if (!images.PrepareImage(index)) continue;
    const NUV_std::SegmentRangePtr pixels = ReadPixels(images.At(index));
    if (pixels) DecodeFrame(images.At(index), images.hybridShift(), pixels->bytes());
  }
  return 0;
}
