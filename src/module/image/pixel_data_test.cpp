/*
 * Checks how frames and fragments are found, loaded and decoded, mostly on small DICOM files that
 * the fixture writes into a scratch folder. Write builds a file from a syntax, a frame count and
 * raw pixel bytes; FramesOf reads it back, loads what was found and renders it as one text, so a
 * table row needs little more than its input and that text. The later tests drive objects, frames
 * and fragments directly, for sample types, bounds and failures.
 */
#include "module/image/pixel_data.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "pixel/frame_decoding.h"
#include "tests/data_sets.h"
#include "tests/scratch_folder.h"
#include "tests/wire.h"

namespace ndl_impl {
namespace {

using namespace NUV_dicom;
using Set = TanDICOMObjectModuleSet<ndl::ModuleNumber::kPixelData>;
using testing::StrEq;
using testing::ThrowsMessage;

constexpr char kNative[] = "1.2.840.10008.1.2.1";
constexpr char kJpeg[] = "1.2.840.10008.1.2.4.50";

// The length is one byte with three zero bytes behind it, little-endian, so the content must stay
// below 256 bytes. `Item("'aa'")` gives `FEFF00E0 02000000 'aa'`, 10 bytes in all; the offset
// tables below count on such sizes.
std::string Item(const std::string& content) {
  return "FEFF00E0" + platform::Hex(Wire(content).size(), 2) + "000000" + content;
}

class PixelData : public testing::Test {
 protected:
  // A file whose Pixel Data goes on as `pixels` says, from its length on.
  std::string Write(const char* syntax, const char* frames, const std::string& pixels,
                    const Attributes& meta = {}) {
    // The parts are joined as plain bytes, which lets the pixel data be cut short or malformed
    // while all before it stays well-formed.
    Blob bytes = ToBlob(TanPreamble().bytes);
    for (const Blob& part :
         {Encoded(FileWith(meta + Attributes{{tags::kTransferSyntaxUID, syntax}}).GetContent()),
          Encoded(FileWith({{tags::kNumberOfFrames, frames}, {tags::kBitsAllocated, "8"}}).GetContent()),
          Wire("E07F 1000 'OB' 0000" + pixels)}) {
      bytes.insert(bytes.end(), part.begin(), part.end());
    }
    return folder_.Write("image.dcm", platform::AsChars(bytes));
  }

  // What the frames hold, parted by "|", and their fragments by "+".
  static std::string FramesOf(const TanDicomFileObject& file) {
    Set set;
    if (!set.Load(file)) return "none";
    // The result is ignored, as a fragment that failed shows up as "lost" in the text.
    set.Front().LoadAll();
    std::string text;
    for (const auto& frame : set.Front()) {
      for (const auto& fragment : frame)
        text += (fragment.IsLoaded() ? std::string(platform::AsChars(fragment.GetData())) : "lost") + '+';
      // The "+" after the frame's last fragment becomes the frame's "|", which needs at least one
      // fragment in each frame. The final "|" is dropped after the loop.
      text.back() = '|';
    }
    text.pop_back();
    return text;
  }

  // However far the file was read, its frames must be the same.
  static std::string FramesOf(const std::string& path) {
    TanDicomFileObject beginning, whole;
    EXPECT_EQ(beginning.ReadFromFileUpToPixelData(path), "");
    const std::string frames = FramesOf(beginning);
    // A file that is cut short may fail to be read whole; then only the partial reading counts.
    if (whole.ReadFromFile(path).empty()) {
      EXPECT_EQ(FramesOf(whole), frames);
      EXPECT_EQ(FramesOf(TanDicomFileObject(whole)), frames);
    }
    return frames;
  }

  ScratchFolder folder_;
};

TEST_F(PixelData, NativeFramesShareTheValueEvenly) {
  // Eight bytes for 3 frames give 8 / 3 = 2 each, and "dd" is left over. For 2147483647 frames, 2
  // bytes come to 0 each, so there is none. `80841E00` is 2000000, or 2 for each of 1000000
  // frames, but the file ends after five bytes: the third frame is lost and no further one is
  // listed.
  const struct {
    const char* frames;
    const char* pixels;
    const char* want;
  } cases[] = {
      {"3", "08000000 'aabbccdd'", "aa|bb|cc"}, {"", "02000000 'aa'", "aa"},
      {"abc", "02000000 'aa'", "none"},         {"1", "00000000", "none"},
      {"2147483647", "02000000 'aa'", "none"},  {"1000000", "80841E00 'aabbc'", "aa|bb|lost"},
      {"1", "FEFFFFFF 'aa'", "lost"},
  };
  for (const auto& c : cases) EXPECT_EQ(FramesOf(Write(kNative, c.frames, c.pixels)), c.want) << c.pixels;
}

TEST_F(PixelData, FragmentsAreFoundWhereTheyAreStored) {
  // A JPEG stream of 18 bytes from start to end marker. Two of them and "bbb" make 39, one less
  // than the 40 (`28000000`) that a row below claims.
  const std::string jpeg = "FFD8 FFC0 000B 08 0001 0001 01 011100 00 FFD9";
  const std::string j(platform::AsChars(Wire(jpeg)));
  const std::string end = "FEFFDDE0 00000000";
  // These take 10, 12 and 10 bytes. With `a` and `b` in the first frame, the second starts at 10 +
  // 12 = 22, the `16000000` of the first table.
  const std::string a = Item("'aa'"), b = Item("'bbbb'"), c = Item("'cc'");
  // With an empty table the frames come from the fragments: all go to a single frame, one goes to
  // each where the counts match, and otherwise a frame begins at each JPEG start. A lost byte in
  // the third of four fragments still leaves the first two frames.
  const struct {
    const char* name;
    const char* frames;
    std::string items;
    std::string want;
  } cases[] = {
      {"as the table says", "2", Item("00000000 16000000") + a + b + c + end, "aa+bbbb|cc"},
      {"a fragment each", "2", Item("") + a + b + end, "aa|bbbb"},
      {"one frame", "1", Item("") + a + b + end, "aa+bbbb"},
      {"more than announced", "1", Item("00000000 0A000000") + a + b + end, "aa"},
      {"at each JPEG start", "2", Item("") + Item(jpeg) + a + Item(jpeg) + end, j + "+aa|" + j},
      {"cut from one fragment", "3", Item("") + Item(jpeg + jpeg + jpeg) + a + end,
       j + '|' + j + '|' + j + "+aa"},
      {"cut short", "3", Item("00000000 0A000000 16000000") + a + "FEFF00E0 04000000 'b'", "aa|lost"},
      {"cut short in the next header", "3", Item("00000000 0A000000 14000000") + a + c + "FEFF00", "aa|cc"},
      {"zeros in place of the delimiter", "2", Item("") + a + c + "00000000 00000000", "aa|cc"},
      {"trailing padding in its place", "2", Item("") + a + c + "FCFFFCFF 4F420000 00000000", "aa|cc"},
      {"a lost byte", "1", Item("") + "FEFF00E0 04000000 'bbb'" + end, "none"},
      {"two more bytes", "1", Item("") + "FEFF00E0 02000000 'bbbb'" + end, "none"},
      {"a lost byte, two frames before", "4",
       Item("00000000 0A000000 14000000 1E000000") + a + c + "FEFF00E0 02000000 'b'" + a + end, "aa|cc"},
      {"a lost byte among all frames", "2", Item("") + "FEFF00E0 28000000" + jpeg + jpeg + "'bbb'" + end,
       "none"},
      {"not to be told apart", "2", Item("") + a + b + c + end, "none"},
      {"no fragment", "1", Item("") + end, "none"},
      {"a table beyond the file", "1", "FEFF00E0 F0FFFFFF", "none"},
  };
  for (const auto& row : cases)
    EXPECT_EQ(FramesOf(Write(kJpeg, row.frames, "FFFFFFFF" + row.items)), row.want) << row.name;
}

TEST_F(PixelData, TheFrameIndexHoldsUnlessThePixelsHaveMoved) {
  const struct {
    const char* syntax;
    std::string pixels;  // whose last four bytes are the picture
  } cases[] = {{kNative, "04000000 'aabb'"}, {kJpeg, "FFFFFFFF" + Item("") + Item("'aabb'")}};
  for (const auto& c : cases) {
    const auto indexed_from = [&](std::uint32_t first) {
      Blob index = Wire("'NUV_PRIVATE_PIXEL_DATA_TITLE' 00 0200");
      // Two entries of 2 bytes each, the second right behind the first. Only the two low bytes of
      // an offset are filled in, so it must stay below 65536.
      for (const std::uint32_t offset : {first, first + 2}) {
        const std::string low = platform::Hex(offset % 256, 2), high = platform::Hex(offset / 256, 2);
        std::ranges::copy(Wire("0100" + low + high + "0000 02000000"), std::back_inserter(index));
      }
      return Write(c.syntax, "1", c.pixels,
                   {{tags::kPrivateInformation, std::string(platform::AsChars(index))}});
    };
    // An offset has a fixed width in the index, so the file indexed from 0 is as long as the later
    // ones and tells where the last four bytes start.
    const std::uint32_t picture = std::filesystem::file_size(indexed_from(0)) - 4;
    // The index wins over the Number of Frames, which says 1.
    EXPECT_EQ(FramesOf(indexed_from(picture)), "aa|bb") << c.syntax;
    // Two bytes too early, the index no longer fits the pixels, and the one announced frame comes
    // out with all four bytes.
    EXPECT_EQ(FramesOf(indexed_from(picture - 2)), "aabb") << c.syntax;
  }
}

TEST_F(PixelData, LoadedFramesOfARealFileDecode) {
  TanDicomFileObject file;
  file.ReadFromFileUpToPixelData(SamplePath("SC_rgb_rle_2frame.dcm"));
  Set set;
  ASSERT_TRUE(set.Load(file) && set.Front().LoadAll());
  Blob pixels;
  // This is the first fragment of the second frame. LoadAll had to fetch its bytes from the file,
  // which was read only up to the pixel data.
  ASSERT_TRUE(DecodeFramePixels(set.Front().Frames().At(1).At(0).GetData(), pixels,
                                DescribePixels(file.GetContent()), file.GetContentKind()));
  EXPECT_EQ(ToBlob(std::span(pixels).first(3)), Wire("00FFFF"));
  EXPECT_EQ(Saved(set), "failed\n");
}

TEST_F(PixelData, SamplesAreOfTheTypeThatTheSyntaxAllows) {
  // As 16 bits these are 65535 (signed: -1) and 2, with the fifth byte in no sample; as signed
  // bytes they are -1, -1, 2, 0 and 7.
  const std::string path = folder_.Write("samples", platform::AsChars(Wire("FFFF 0200 07")));
  const struct {
    const char* syntax;
    std::uint16_t bits, representation;
    std::int32_t count, min, max;
  } cases[] = {{kNative, 16, 0, 2, 2, 65535},
               {kNative, 16, 1, 2, -1, 2},
               {kNative, 8, 1, 5, -1, 7},
               {kJpeg, 16, 1, 5, 0, 255}};
  for (const auto& c : cases) {
    TanPixelDataObject item(path, c.syntax, c.bits, c.representation);
    TanPixelDataFragmentImpl& fragment = item.Insert(0).Insert(0);
    fragment.SetRange({0, 5});
    EXPECT_THAT([&] { fragment.GetValue(0); }, ThrowsMessage<std::out_of_range>(StrEq("out-of-bounds")));
    ASSERT_TRUE(item.LoadAll());
    EXPECT_EQ(std::tuple(fragment.GetCount(), fragment.GetMin(), fragment.GetMax()),
              std::tuple(c.count, c.min, c.max));
    // With the eight zero bytes there are 2 + 8 / 2 = 6 places at 16 bits and 5 + 8 = 13 at 8
    // bits. The last one is read because at 16 bits the first place behind the samples still holds
    // the leftover 07.
    const std::size_t end = c.count + 8 / fragment.GetSampleSize();
    EXPECT_EQ(fragment.GetValue(end - 1), 0);
    EXPECT_THAT([&] { fragment.SetValue(end, 0); }, ThrowsMessage<std::out_of_range>(StrEq("out-of-bounds")));
    // Only the low one or two bytes are kept, so 3 remains.
    fragment.SetValue(0, 0x10003);
    EXPECT_EQ(fragment.GetValue(0), 3);
  }
}

TEST_F(PixelData, AFailureSpoilsNothingElse) {
  TanPixelDataObject item;
  EXPECT_THAT([&] { item.Insert(0); }, ThrowsMessage<std::out_of_range>(StrEq("out-of-bounds")));
  ASSERT_TRUE(item.Create(folder_.Write("bytes", "abcd"), kNative, 8, 0));
  TanPixelDataFrameImpl& frame = item.Insert(ndl::kAtEnd);
  // The file has four bytes: the first range runs one past its end, the second covers "bc".
  ASSERT_TRUE(frame.SetLayout(std::array<ndl::ByteRange, 2>{{{3, 2}, {1, 2}}}));
  EXPECT_FALSE(frame.SetLayout({}));
  // A refused Create keeps the frames, so `frame` still refers to one below.
  EXPECT_FALSE(item.Create("other", kNative, 12, 0));
  EXPECT_THAT([&] { frame.Erase(2); }, ThrowsMessage<std::out_of_range>(StrEq("vector")));

  // False because of the first range, yet the second one is loaded and stays so when the first is
  // erased.
  EXPECT_FALSE(item.LoadAll());
  frame.Erase(0);
  item.SetObjectName("gone");
  // Nothing can be read under the new name, but a failed load keeps the samples from before.
  EXPECT_FALSE(item.LoadAll());
  EXPECT_EQ(platform::AsChars(frame.At(0).GetData()), "bc");

  const TanPixelDataObject copy = item;
  EXPECT_TRUE(item.IsLoaded());
  EXPECT_FALSE(copy.IsLoaded());
  EXPECT_EQ(std::pair(copy.GetOffset(), copy.GetSize()), std::pair(1ul, 2ul));
}

}  // namespace
}  // namespace ndl_impl
