/*
 * Throws exceptions of several types and compares what reaches the error stream for each.
 */
#include "platform/system/swallowed.h"

#include <gtest/gtest.h>

#include <new>
#include <stdexcept>

namespace platform {
namespace {

template <typename Exception>
std::string WhatIsToldOf(const Exception& exception) {
  testing::internal::CaptureStderr();
  try {
    throw exception;
  } catch (...) {
    // Must be called within the catch clause, since it looks at the exception being handled.
    ReportSwallowed();
  }
  return testing::internal::GetCapturedStderr();
}

TEST(ReportSwallowed, TellsOfAllButShortMemory) {
#ifdef NDEBUG
  GTEST_SKIP() << "the release tells nothing";
#endif
  EXPECT_NE(WhatIsToldOf(std::out_of_range("no such place")).find("no such place"), std::string::npos);
  // An `int` has no `what()`, so it takes the path for unknown types.
  EXPECT_NE(WhatIsToldOf(1), "");
  EXPECT_EQ(WhatIsToldOf(std::bad_alloc()), "");
  EXPECT_EQ(WhatIsToldOf(std::length_error("vector")), "");
}

}  // namespace
}  // namespace platform
