#pragma once

#include <cstdint>
#include <functional>
#include <iosfwd>
#include <memory>

#include "platform/bytes.h"

namespace NUV_dicom {

// Encoded bytes in memory or in a stream, seen through a cursor that knows their end. A stream is read ahead
// in blocks, so that looking at a header before taking it costs no more than in memory.
class Input {
 public:
  // Fills `bytes` from `position`; false unless all of them came.
  using Fetch = std::function<bool(std::uint64_t position, platform::MutableBytes bytes)>;

  // `memory` must outlive it.
  explicit Input(platform::Bytes memory) : window_(memory), end_(memory.size()) {}
  Input(std::uint64_t position, std::uint64_t end, Fetch fetch);

  bool IsStream() const { return static_cast<bool>(fetch_); }
  std::uint64_t position() const { return position_; }
  std::uint64_t end() const { return end_; }
  std::uint64_t left() const { return end_ - position_; }

  // Once it has failed, nothing is left.
  bool HasFailed() const { return failed_; }
  void Fail();

  // The next few bytes without taking them, fewer at the end. Of a stream they are good until the next call.
  platform::Bytes Peek(std::size_t count) {
    count = std::min<std::uint64_t>(count, left());
    return count <= window_.size() || Refill() ? window_.first(count) : platform::Bytes();
  }
  // Both fail the input when they would cross its end.
  bool Skip(std::uint64_t count);
  bool Read(platform::MutableBytes bytes);

 private:
  static constexpr std::size_t kBlockSize = 16 << 10;

  bool Refill();

  platform::Bytes window_;  // what is at hand from the position on
  std::uint64_t position_ = 0;
  std::uint64_t end_;
  bool failed_ = false;
  Fetch fetch_;
  std::unique_ptr<std::uint8_t[]> block_;
};

// The rest of a seekable stream. Afterwards the stream stands where the input stood, and has failed if that
// has. A stream that isn't good gives a failed input.
class StreamInput : public Input {
 public:
  explicit StreamInput(std::istream& stream);
  ~StreamInput();

 private:
  std::istream& stream_;
};

}  // namespace NUV_dicom
