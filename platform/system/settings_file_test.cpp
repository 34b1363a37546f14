/*
 * Writes small INI files to a scratch folder and checks how `SettingsFile` splits their lines and
 * which texts it takes for integers.
 */
#include "platform/system/settings_file.h"

#include <gtest/gtest.h>

#include "tests/scratch_folder.h"

namespace platform {
namespace {

TEST(SettingsFile, FindsKeysWhateverTheirCase) {
  const ScratchFolder folder;
  // Packs the awkward cases together: a byte order mark, CRLF line ends, a comment after a blank,
  // a second "=" and a ";" within a value, and a repeated key.
  folder.Write("viewer.ini",
               "\xEF\xBB\xBF[General]\r\n ;Off=1\r\n Line = a=b; c \r\nLINE=second\r\n[ mpr ]\nLine=\nOn=2");
  const SettingsFile file(folder.Path("Viewer.INI"));
  EXPECT_EQ(file.Text("GENERAL", "line"), "a=b; c");
  EXPECT_EQ(file.Text("MPR", "Line"), "");
  EXPECT_EQ(file.Text("General", ";Off"), std::nullopt);
  EXPECT_TRUE(file.Boolean("MPR", "On", false));
  // "On" stands under [ mpr ] only, so this gives the default.
  EXPECT_FALSE(file.Boolean("General", "On", false));
  EXPECT_EQ(SettingsFile(folder.Path("none.ini")).Integer("MPR", "On", 5), 5);
}

TEST(SettingsFile, ReadsIntegers) {
  constexpr int kDefault = 77;
  // A leading 0 doesn't mean octal. Decimals stop at the signed limits, so 2147483648 is one too
  // many; hexadecimal may fill 32 bits, but 0x100000000 needs 33.
  const std::pair<std::string, int> cases[] = {
      {"0", 0},           {"010", 10},       {"+3", 3},         {"-2147483648", INT32_MIN},
      {"$00FFff", 65535}, {"0X1f", 31},      {"$FFFFFFFF", -1}, {"2147483648", kDefault},
      {"", kDefault},     {"$", kDefault},   {"1.5", kDefault}, {"0x100000000", kDefault},
      {"true", kDefault}, {"--1", kDefault},
  };
  const ScratchFolder folder;
  for (const auto& [text, number] : cases) {
    EXPECT_EQ(SettingsFile(folder.Write("a.ini", "[s]\nk=" + text)).Integer("s", "k", kDefault), number)
        << text;
  }
}

}  // namespace
}  // namespace platform
