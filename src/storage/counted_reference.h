#pragma once

#include <atomic>
#include <cstdint>

#include "platform/com/com.h"

namespace NUV_std_impl {

// The base of an object that its holders share. It is made with `new`, starts with its maker's reference and
// destroys itself when the last one goes. Any thread may count.
class TanIntefaceRreference {
 public:
  TanIntefaceRreference(const TanIntefaceRreference&) = delete;
  TanIntefaceRreference& operator=(const TanIntefaceRreference&) = delete;

  // Ranges and pools hide this one behind the count of their elements.
  std::int32_t GetCount() const { return count_; }

  // These answer the new count.
  std::int32_t AddRef() { return IncrementCount() + 1; }
  std::int32_t Release() { return DecrementCount() - 1; }

  // These answer the previous count.
  std::int32_t SetCount(std::int32_t count) { return count_.exchange(count); }
  std::int32_t IncrementCount() { return count_++; }
  std::int32_t DecrementCount() {
    const std::int32_t previous = count_--;
    if (previous == 1) delete this;
    return previous;
  }

 protected:
  TanIntefaceRreference() = default;
  virtual ~TanIntefaceRreference() = default;

 private:
  std::atomic<std::int32_t> count_ = 1;
};

// Holds one reference. Made from a pointer it takes over the caller's; a move hands it on.
template <typename Object>
using TanReferenceSharePtr = platform::ComPtr<Object>;

}  // namespace NUV_std_impl
