// The private index that some files carry in their meta group: where in the file the fragments of each frame
// lie.
#pragma once

#include <cstdint>
#include <vector>

#include "file/dicom_file.h"

namespace NUV_dicom {

// Offsets count from the start of the file to a fragment's value. An index past the end throws
// `std::out_of_range`, here and in the list of frames.
class TanPrivatePixelDataInfoFrame {
 public:
  bool IsEmpty() const { return offsets_.empty(); }
  std::size_t Count() const { return offsets_.size(); }
  std::uint32_t OffsetAt(std::size_t index) const;
  std::uint32_t LengthAt(std::size_t index) const;
  std::uint32_t FirstOffset() const { return OffsetAt(0); }
  std::uint64_t TotalLength() const;

 private:
  friend class TanPrivatePixelDataInfo;

  std::vector<std::uint32_t> offsets_;
  std::vector<std::uint32_t> lengths_;
};

// Complete or empty: an index that is missing or damaged has no frames. It doesn't need the file afterwards.
class TanPrivatePixelDataInfo {
 public:
  explicit TanPrivatePixelDataInfo(const TanDicomFileObject& file);

  bool IsEmpty() const { return frames_.empty(); }
  std::size_t Size() const { return frames_.size(); }
  const TanPrivatePixelDataInfoFrame& At(std::size_t index) const;
  const TanPrivatePixelDataInfoFrame& Front() const { return At(0); }
  const TanPrivatePixelDataInfoFrame& Back() const { return At(Size() - 1); }

 private:
  bool Parse(platform::ByteCursor cursor);

  std::vector<TanPrivatePixelDataInfoFrame> frames_;
};

}  // namespace NUV_dicom
