/*
 * Settles how many bits a print needs and writes its frames to a file. FitBitsStored comes first,
 * because the frames are rendered for the depth it returns. Write takes depth and frames as
 * matching, packs words into bytes where eight bits suffice, and hands the store a header and
 * borrowed pixel runs.
 */
#include "export/print/print_record.h"

#include <bit>

#include "export/records/secondary_capture.h"

namespace NUV_image {
namespace {

constexpr std::int32_t kByteBits = 8;

Picture LowBytes(const Picture& words) {
  FrameLayout layout = words.layout();
  layout.bits_allocated = kByteBits;
  Picture packed(layout);
  // Takes the even byte of each word, which is the low one where words are stored low byte first.
  // The high byte is zero for values of eight bits.
  for (std::size_t i = 0; i < layout.SampleCount(); ++i) packed.bytes()[i] = words.bytes()[2 * i];
  return packed;
}

}  // namespace

PrintDepth PrintDepth::FitBitsStored(const TgbImageInstanceModule& module, ValueRange range) {
  // Zero or negative, so subtracting it lifts the range to start at zero: -1024 to 3071 becomes 0
  // to 4095, which needs 12 bits. A range without negatives stays as it is.
  const std::int32_t shift = std::min(range.minimum, 0);
  const ValueRange values{range.minimum - shift, range.maximum - shift};
  const std::int32_t needed = std::bit_width(static_cast<std::uint32_t>(values.maximum));
  return {values, std::clamp(needed, kByteBits, module.GetBitsAllocated())};
}

bool PrintRecord::Write(const std::string& path) const {
  std::vector<Picture> packed;
  if (depth.bits_stored == kByteBits && frames.front().layout().bits_allocated > kByteBits) {
    std::ranges::transform(frames, std::back_inserter(packed), LowBytes);
  }
  const std::vector<Picture>& stored = packed.empty() ? frames : packed;

  TgbSDDataStore store(stored.front().layout());
  CaptureHeader& header = store.header();
  header.bits_stored = depth.bits_stored;
  header.smallest_value = depth.values.minimum;
  header.largest_value = depth.values.maximum;
  header.row_spacing = spacing.y;
  header.column_spacing = spacing.x;
  SetTextField(header.patient_orientation, patient_orientation);
  store.AddImageId(image_set, image);

  ByteRuns pixels;
  for (const Picture& frame : stored) pixels.push_back(frame.bytes());
  if (pixels.size() > 1) return store.StoreMany(path, pixels);
  return store.Store(path, pixels.front(), {platform::BytesOf(info), texts.Serialize()});
}

}  // namespace NUV_image
