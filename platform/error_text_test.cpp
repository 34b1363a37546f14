/*
 * Checks a known error, zero and an unknown number; the exact English wording relies on
 * untranslated messages.
 */
#include "platform/error_text.h"

#include <gtest/gtest.h>

#include <cerrno>

namespace platform {
namespace {

TEST(SystemErrorText, NamesErrors) {
  EXPECT_EQ(SystemErrorText(ENOENT), "No such file or directory");
  EXPECT_EQ(SystemErrorText(0), "");
  EXPECT_EQ(SystemErrorText(123456), "");
}

}  // namespace
}  // namespace platform
