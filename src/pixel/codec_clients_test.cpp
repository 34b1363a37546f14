/*
 * Checks what a decompressor client says of itself when its library is absent, when the library is
 * asked for another class, and when the default component loads, which must leave the error text
 * empty.
 */
#include "pixel/codec_clients.h"

#include <gmock/gmock.h>

namespace NUV_decompressor {
namespace {

TEST(DecompressorClient, SaysWhyItHasNoComponent) {
  const nuv_com::com_class no_component("Missing.dll", components::CLSID_Decompressor);
  const TgbDecompressorClient missing(no_component);
  EXPECT_FALSE(missing.jpeg() || missing.rle());
  EXPECT_THAT(missing.LastErrorText(), testing::HasSubstr("No such file"));

  const nuv_com::com_class no_codec(components::kDecompressorLibrary, components::CLSID_DataBroker);
  const TgbDecompressorClient other_class(no_codec);
  EXPECT_FALSE(other_class.jpeg() || other_class.rle());
  EXPECT_EQ(other_class.LastErrorText(), "COM-unexpected-error");
  EXPECT_EQ(TgbDecompressorClient().LastErrorText(), "");
}

}  // namespace
}  // namespace NUV_decompressor
