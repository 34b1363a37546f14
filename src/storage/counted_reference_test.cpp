#include "storage/counted_reference.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

namespace NUV_std_impl {
namespace {

struct Counted : TanIntefaceRreference {
  explicit Counted(int& counter) : destructions(counter) {}
  ~Counted() override { ++destructions; }
  int& destructions;
};

TEST(CountedReference, AnswersTheNewOrThePreviousCount) {
  int destructions = 0;
  auto* object = new Counted(destructions);
  EXPECT_EQ(object->SetCount(3), 1);
  EXPECT_EQ(object->IncrementCount(), 3);
  EXPECT_EQ(object->AddRef(), 5);
  EXPECT_EQ(object->DecrementCount(), 5);
  EXPECT_EQ(object->Release(), 3);
  object->SetCount(1);
  EXPECT_EQ(object->Release(), 0);
  EXPECT_EQ(destructions, 1);
}

TEST(CountedReference, TheLastHolderOnAnyThreadDestroysOnce) {
  int destructions = 0;
  std::vector<std::jthread> threads;
  TanReferenceSharePtr<Counted> holder(new Counted(destructions));
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([held = holder]() mutable {
      for (int round = 0; round < 10'000; ++round) held = TanReferenceSharePtr<Counted>(held);
    });
  }
  holder = {};
  threads.clear();
  EXPECT_EQ(destructions, 1);
}

}  // namespace
}  // namespace NUV_std_impl
