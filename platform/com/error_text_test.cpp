/*
 * Checks which source supplies a text, be it the system, the table or the hex fallback, and that 0
 * and unknown error numbers have no system text.
 */
#include "platform/com/error_text.h"

#include <gtest/gtest.h>

#include <cerrno>

namespace platform {
namespace {

TEST(SystemErrorText, NamesErrors) {
  EXPECT_EQ(SystemErrorText(ENOENT), "No such file or directory");
  EXPECT_EQ(SystemErrorText(0), "");
  EXPECT_EQ(SystemErrorText(123456), "");
}

TEST(ResultText, IsNeverEmpty) {
  EXPECT_EQ(ResultText(ResultFromError(EACCES)), "Permission denied");
  EXPECT_EQ(ResultText(E_OUTOFMEMORY), "Out of memory");  // not the text of error number 14
  EXPECT_EQ(ResultText(-1), "Error 0xFFFFFFFF");
}

}  // namespace
}  // namespace platform
