/*
 * Builds index values from hex text, puts them in a meta group and checks what the parser makes of
 * them.
 */
#include "file/frame_index.h"

#include <gtest/gtest.h>

#include "dataset/factories.h"
#include "tests/wire.h"

namespace NUV_dicom {
namespace {

const std::string kTitle = "'NUV_PRIVATE_PIXEL_DATA_TITLE' 00";
// One fragment, little-endian: count 1, offset 0x100 = 256, length 0x10 = 16.
const std::string kOneFragment = "0100 00010000 10000000";

TanPrivatePixelDataInfo IndexOf(const std::string& value) {
  TanDicomFileObject file;
  file.GetMetaGroup().Insert(
      TanDDEFactory(TransferSyntaxKind::kExplicitLittle).Get()->MakeByTag(2, 0x0102, Wire(value)));
  return TanPrivatePixelDataInfo(file);
}

TEST(FrameIndex, TellsWhereTheFragmentsAre) {
  // The second frame has offsets 512 and 768, and its lengths add up beyond 32 bits. The bytes
  // after it are ignored.
  const auto index =
      IndexOf(kTitle + "0200" + kOneFragment + "0200 00020000 00030000 FFFFFFFF 02000000 'spare'");
  ASSERT_EQ(index.Size(), 2u);
  EXPECT_EQ(index.Front().FirstOffset(), 256u);
  EXPECT_EQ(index.Back().OffsetAt(1), 768u);
  EXPECT_EQ(index.Back().TotalLength(), 0x100000001u);
  EXPECT_THROW(index.At(2), std::out_of_range);
}

TEST(FrameIndex, IsCompleteOrEmpty) {
  // Among these are a second frame without fragments, 65535 announced frames with one present, and
  // two offsets with a single length.
  for (const std::string& value :
       {std::string(), std::string("'NUV_PRIVATE_PIXEL_DATA_TITLE'"), kTitle + "0000",
        "'NUV_PRIVATE_PIXEL_DATA_TITLE2' 00 0100" + kOneFragment, kTitle + "0200" + kOneFragment + "0000",
        kTitle + "FFFF" + kOneFragment, kTitle + "0100 0200 00010000 00020000 10000000"}) {
    EXPECT_TRUE(IndexOf(value).IsEmpty()) << value;
  }
}

}  // namespace
}  // namespace NUV_dicom
