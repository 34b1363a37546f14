/*
 * Turns the value of one private element of the meta group into offsets and lengths of fragments,
 * frame by frame. The constructor finds the element and hands its bytes to Parse, which walks them
 * with one cursor. When Parse fails, the constructor drops what was read so far, so callers meet
 * the whole index or no frames. The lookups afterwards share one bounds check.
 */
#include "file/frame_index.h"

#include <numeric>
#include <stdexcept>

namespace NUV_dicom {
namespace {

template <typename T>
const T& Checked(const std::vector<T>& list, std::size_t index) {
  if (index >= list.size()) throw std::out_of_range("vector");
  return list[index];
}

bool ReadNumbers(platform::ByteCursor& cursor, std::size_t count, std::vector<std::uint32_t>& numbers) {
  const auto bytes = cursor.Take(count * sizeof(std::uint32_t));
  if (!bytes) return false;
  numbers.resize(count);
  std::memcpy(numbers.data(), bytes->data(), bytes->size());
  return true;
}

}  // namespace

std::uint32_t TanPrivatePixelDataInfoFrame::OffsetAt(std::size_t index) const {
  return Checked(offsets_, index);
}

std::uint32_t TanPrivatePixelDataInfoFrame::LengthAt(std::size_t index) const {
  return Checked(lengths_, index);
}

std::uint64_t TanPrivatePixelDataInfoFrame::TotalLength() const {
  // The 64-bit start value makes the whole sum 64 bits wide: lengths 0xFFFFFFFF and 2 give
  // 0x100000001 instead of wrapping to 1.
  return std::accumulate(lengths_.begin(), lengths_.end(), std::uint64_t{0});
}

TanPrivatePixelDataInfo::TanPrivatePixelDataInfo(const TanDicomFileObject& file) {
  const iDDE* index = file.GetMetaGroup().Find(tags::kPrivateInformation);
  if (index && !Parse(platform::ByteCursor(index->Data()))) frames_.clear();
}

const TanPrivatePixelDataInfoFrame& TanPrivatePixelDataInfo::At(std::size_t index) const {
  return Checked(frames_, index);
}

// A title, the number of frames, and for each the number of its fragments, their offsets, their lengths.
bool TanPrivatePixelDataInfo::Parse(platform::ByteCursor cursor) {
  if (platform::ReadCStringFromBuffer(cursor) != "NUV_PRIVATE_PIXEL_DATA_TITLE") return false;
  for (int left = cursor.Read<std::uint16_t>().value_or(0); left > 0; --left) {
    TanPrivatePixelDataInfoFrame& frame = frames_.emplace_back();
    const std::size_t count = cursor.Read<std::uint16_t>().value_or(0);
    // The frame is already in the list here, so a failure leaves it half filled until the
    // constructor clears the list.
    if (count == 0 || !ReadNumbers(cursor, count, frame.offsets_) ||
        !ReadNumbers(cursor, count, frame.lengths_)) {
      return false;
    }
  }
  return true;
}

}  // namespace NUV_dicom
