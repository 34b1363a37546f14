// The projections of the navigation view. The engine thread computes them, and the worker then shows them.
#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <vector>

#include "mpr/plane.h"

namespace NUV_image {

struct TgbObliqueBuffer {
  static constexpr std::int32_t kFinalLevel = 15;

  bool IsFinal() const { return level >= kFinalLevel; }

  ReconstructedPlane plane;
  std::int32_t angle = 0;   // degrees
  std::int32_t level = -1;  // the last pass that it has had
};

using iOBLIQUE_BUFFER = TgbObliqueBuffer;

// Any thread may ask a pass to stop.
class TgbObliques {
 public:
  std::int32_t Count() const { return std::ssize(buffers_); }
  bool IsEmpty() const { return buffers_.empty(); }
  // A negative index is the last one. Null beyond the count.
  TgbObliqueBuffer* At(std::int32_t index) {
    return IsEmpty() || index >= Count() ? nullptr : &buffers_[index < 0 ? Count() - 1 : index];
  }
  void Add() { buffers_.emplace_back(); }
  void Clear() { buffers_.clear(); }
  bool IsComplete() const { return !IsEmpty() && std::ranges::all_of(buffers_, &TgbObliqueBuffer::IsFinal); }

  // False while a pass runs. Its start forgets an earlier request to stop.
  bool IsDone() const { return done_; }
  void SetDone(bool done) {
    if (!done) stop_requested_ = false;
    done_ = done;
  }
  bool IsStopRequested() const { return stop_requested_; }
  void RequestStop() { stop_requested_ = true; }

 private:
  std::vector<TgbObliqueBuffer> buffers_;
  bool done_ = true;
  std::atomic<bool> stop_requested_ = false;
};

using iOBLIQUES = TgbObliques;

}  // namespace NUV_image
