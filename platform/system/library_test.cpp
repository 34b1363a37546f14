/*
 * Loads a library that doesn't exist and checks that the object can still be asked for its error
 * text and for functions.
 */
#include "platform/system/library.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(Library, ThatIsMissingGivesTheSystemsReasonAndNoFunctions) {
  const Library library("Missing.dll");
  EXPECT_FALSE(library.IsLoaded());
  // The ending is replaced before `dlopen` sees the name, so the message speaks of the .so.
  EXPECT_THAT(library.error_text(), testing::StartsWith("Missing.so"));
  EXPECT_THAT(library.error_text(), testing::EndsWith("No such file or directory"));
  EXPECT_EQ(library.Find("malloc"), nullptr);  // a null handle would search the whole process
  EXPECT_EQ(library.Find(Library::kGetClassObjectOrdinal), nullptr);
}

}  // namespace
}  // namespace platform
