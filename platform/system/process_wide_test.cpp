/*
 * Uses a test library's shared object once before an unloading and once before a process exit, and
 * compares what was printed to stderr.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/system/library.h"

namespace platform {
namespace {

// The library's object says "ended" when it does.
void UseTheObjectOf(const Library& library) { reinterpret_cast<void (*)()>(library.Find("Use"))(); }

TEST(ProcessWideDeathTest, EndsAtAnUnloadingButNotAtExit) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto run = [] {
    // The temporary `Library` goes at the end of this statement, which unloads it and prints
    // "ended".
    UseTheObjectOf(Library("TestProcessWide.dll"));
    std::fputs(", and again: ", stderr);
    // `std::exit` doesn't destroy local objects, so this library is still loaded when the process
    // ends.
    const Library library("TestProcessWide.dll");
    UseTheObjectOf(library);
    std::exit(0);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "^made ended, and again: made $");
}

}  // namespace
}  // namespace platform
