#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <vector>

namespace ndl {

// The order in which the images of a stack are decoded:
//   1. those that a reader waits for, the latest first;
//   2. those that were requested, the latest first;
//   3. all others, from the first to the last;
//   4. those that failed, a few more times each.
// A pause holds back the last two kinds. One thread at a time.
class LoadQueue {
 public:
  static constexpr std::int32_t kRetries = 7;

  // For images that all need decoding. The first counts as requested.
  explicit LoadQueue(std::int32_t count = 0) : retries_left_(count, kRetries) {
    if (count > 0) Request(0);
  }

  // These two give an image its retries anew.
  void Await(std::int32_t index);
  void Request(std::int32_t index);

  void EndAwait(std::int32_t index);  // once for each `Await`
  void Retry(std::int32_t index) { failed_.push_back(index); }

  // Pass over the images that `is_queued` denies, and for a retry over those that `has_failed` denies.
  using Test = std::function<bool(std::int32_t index)>;
  std::optional<std::int32_t> Pop(bool paused, const Test& is_queued, const Test& has_failed);
  // The next `count` images of the third kind, for those who prepare their way.
  std::vector<std::int32_t> Peek(bool paused, std::int32_t count, const Test& is_queued) const;

 private:
  std::vector<std::int32_t> awaited_;
  std::vector<std::int32_t> requested_;
  std::int32_t next_ = 0;
  std::deque<std::int32_t> failed_;
  std::vector<std::int32_t> retries_left_;  // by image
};

}  // namespace ndl
