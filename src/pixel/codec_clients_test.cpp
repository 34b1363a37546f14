#include "pixel/codec_clients.h"

#include <gmock/gmock.h>

namespace NUV_decompressor {
namespace {

TEST(DecompressorClient, SaysWhyItHasNoComponent) {
  const TgbDecompressorClient missing("Missing.dll", components::CLSID_Decompressor);
  EXPECT_FALSE(missing.jpeg() || missing.rle());
  EXPECT_THAT(missing.LastErrorText(), testing::HasSubstr("No such file"));

  const TgbDecompressorClient other_class(components::kDecompressorLibrary, components::CLSID_DataBroker);
  EXPECT_FALSE(other_class.jpeg() || other_class.rle());
  EXPECT_EQ(other_class.LastErrorText(), "COM-unexpected-error");
  EXPECT_EQ(TgbDecompressorClient::Instance().LastErrorText(), "");
}

}  // namespace
}  // namespace NUV_decompressor
