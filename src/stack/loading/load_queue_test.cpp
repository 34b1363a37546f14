/*
 * Drains the queue as a loader would and compares the whole order, first with waits, requests and
 * a pause, then with images that keep failing.
 */
#include "stack/loading/load_queue.h"

#include <gmock/gmock.h>

#include <set>

namespace ndl {
namespace {

using testing::ElementsAre;
using Indices = std::set<std::int32_t>;

// The order in which a loader would get the `queued` images, of which the `bad` ones always fail.
std::vector<std::int32_t> Drain(LoadQueue& queue, bool paused, Indices queued, const Indices& bad = {}) {
  const auto is_queued = [&](std::int32_t index) { return queued.contains(index); };
  const auto is_bad = [&](std::int32_t index) { return bad.contains(index); };
  std::vector<std::int32_t> order;
  while (const auto index = queue.Pop(paused, is_queued, is_bad)) {
    order.push_back(*index);
    // Ends the loop for awaited images, which `Pop` leaves in the queue.
    queued.erase(*index);
    if (is_bad(*index)) queue.Retry(*index);
  }
  return order;
}

TEST(LoadQueue, ReadersComeFirstAndAPauseHoldsBackWhatNobodyAskedFor) {
  LoadQueue queue(7);
  queue.Await(6);
  queue.Request(3);
  queue.Await(4);
  queue.Request(5);
  // 4 and 6 are awaited, 5 and 3 requested, and 0 is the constructor's own request; 1 and 2 are
  // held back.
  EXPECT_THAT(Drain(queue, true, {0, 1, 2, 3, 4, 5, 6}), ElementsAre(4, 6, 5, 3, 0));
  const auto is_odd = [](std::int32_t index) { return index % 2 == 1; };
  EXPECT_THAT(queue.Peek(true, 2, is_odd), ElementsAre());
  EXPECT_THAT(queue.Peek(false, 2, is_odd), ElementsAre(1, 3));
  EXPECT_THAT(Drain(queue, false, {1, 2}), ElementsAre(1, 2));
}

TEST(LoadQueue, FailingImagesGetSevenMoreTriesAfterAllOthers) {
  LoadQueue queue(3);
  // Three first tries, then 0 and 1 in turn seven times: 17 in all.
  EXPECT_THAT(Drain(queue, false, {0, 1, 2}, {0, 1}),
              ElementsAre(0, 1, 2, 0, 1, 0, 1, 0, 1, 0, 1, 0, 1, 0, 1, 0, 1));
  queue.Request(1);
  // Image 1 had no retries left; the request restores seven, which makes 8 with its own try.
  EXPECT_EQ(Drain(queue, false, {1}, {0, 1}), std::vector(8, 1));
}

}  // namespace
}  // namespace ndl
