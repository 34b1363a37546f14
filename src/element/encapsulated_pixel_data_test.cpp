/*
 * Builds encapsulated pixel data of known fragment sizes and checks how fragments fall into
 * frames. Expected offsets count the 8-byte header of each fragment, expected frame lengths don't.
 * The tests cover usable and unusable tables, frames found from a count alone, and additions that
 * must carry the table along.
 */
#include "element/encapsulated_pixel_data.h"

#include <gmock/gmock.h>

#include "element/value_buffer.h"
#include "tests/wire.h"

namespace NUV_dicom {
namespace {

using testing::ElementsAre;

// Fragments of 100, 200 and 50 bytes, at the offsets 0, 108 and 316.
std::unique_ptr<iDDE> ThreeFragments(std::initializer_list<std::uint32_t> table) {
  auto element = MakeEncapsulatedPixelData();
  for (const std::size_t size : {100, 200, 50}) element->AsEPD()->AddFragment(Blob(size), false);
  // `AddFragment` leaves the table alone, so these entries stand there unchecked, as they would in
  // a file read in.
  for (const std::uint32_t offset : table) element->AsEPD()->At(0).AsBuffer()->PushNumber(offset);
  return element;
}

std::vector<std::uint64_t> FrameLengths(const iDDE& element) {
  const TanFrames frames(*element.AsEPD());
  std::vector<std::uint64_t> lengths;
  Blob scratch;
  for (std::int64_t i = 0; i < frames.Count(); ++i) {
    lengths.push_back(TanFrame(frames, i).Length());
    // `scratch` is shared by all frames, so leftovers of an earlier frame would show up as a wrong
    // size.
    EXPECT_EQ(TanFrame(frames, i).Data(scratch).size(), lengths.back());
  }
  return lengths;
}

TEST(EncapsulatedPixelData, TheTableGivesEachFragmentToOneFrame) {
  EXPECT_THAT(FrameLengths(*MakeEncapsulatedPixelData()), ElementsAre());
  EXPECT_THAT(FrameLengths(*ThreeFragments({})), ElementsAre(350));
  EXPECT_THAT(FrameLengths(*ThreeFragments({0, 316})), ElementsAre(300, 50));
  EXPECT_THAT(FrameLengths(*ThreeFragments({0, 300})), ElementsAre(300, 50)) << "counted without the headers";
}

TEST(EncapsulatedPixelData, ATableThatMissesTheFragmentsCountsAsEmpty) {
  // In turn: no entry at 0, entries that repeat, entries that go back, and an entry where no
  // fragment starts.
  for (const auto& table :
       {std::initializer_list<std::uint32_t>{8, 116, 324}, {0, 0, 0}, {0, 316, 108}, {0, 108, 9999}}) {
    const auto element = ThreeFragments(table);
    EXPECT_TRUE(element->AsEPD()->MatchFrameCount(3));
    EXPECT_THAT(FrameLengths(*element), ElementsAre(100, 200, 50));
  }
}

TEST(EncapsulatedPixelData, FindsAFrameInEachFragmentWithoutChangingTheFilesBytes) {
  const auto element = ThreeFragments({});
  const Blob as_read = Encoded(*element);
  // The order counts: 1 and 2 leave nothing behind, while 3 records a frame for each fragment, and
  // another count would fail from then on.
  EXPECT_TRUE(element->AsEPD()->MatchFrameCount(1));
  EXPECT_FALSE(element->AsEPD()->MatchFrameCount(2));
  EXPECT_TRUE(element->AsEPD()->MatchFrameCount(3));
  EXPECT_THAT(FrameLengths(*element), ElementsAre(100, 200, 50));
  EXPECT_EQ(Encoded(*element), as_read);
  EXPECT_FALSE(ThreeFragments({0, 108})->AsEPD()->MatchFrameCount(3));

  // The found offsets go into the table before the new one, 108 + 208 + 58 = 374 = 176h, is added.
  element->AsEPD()->AddFrame(Blob(2), true);
  EXPECT_EQ(element->AsEPD()->At(0).AsText(), "00000000|0000006C|0000013C|00000176");
}

TEST(EncapsulatedPixelData, AFragmentOfAnEarlierFrameMovesTheLaterOnes) {
  const auto element = ThreeFragments({0, 108, 316});
  EXPECT_EQ(element->AsEPD()->AddFragmentTo(0, Blob(100), true)->EncodedLength(), 108);
  // Seven bytes are padded to 8, plus the header; the last frame grows, so no offset moves.
  EXPECT_EQ(element->AsEPD()->AddFragmentTo(2, Blob(7), true)->EncodedLength(), 16);
  EXPECT_THAT(FrameLengths(*element), ElementsAre(200, 200, 58));
  EXPECT_EQ(element->AsEPD()->At(0).AsText(), "00000000|000000D8|000001A8");
  EXPECT_THROW(element->AsEPD()->AddFragmentTo(3, {}, true), std::out_of_range);
}

TEST(EncapsulatedPixelData, AddsFramesPaddedOrNot) {
  const auto element = MakeEncapsulatedPixelData();
  EXPECT_EQ(element->AsEPD()->AddFrame(Wire("AA"), true)->VRText(), "NO");
  EXPECT_EQ(element->AsEPD()->AddFrame(Wire("BB"), false)->VRText(), "no");
  EXPECT_EQ(Encoded(*element), Wire("E07F 1000 'OB' 0000 FFFFFFFF  FEFF00E0 08000000 00000000 0A000000"
                                    "FEFF00E0 02000000 AA00  FEFF00E0 01000000 BB  FEFFDDE0 00000000"));
  // `Clear` takes the table and the delimiter too, without which no frame can be added.
  element->AsEPD()->Clear();
  EXPECT_THAT(FrameLengths(*element), ElementsAre());
  EXPECT_THROW(element->AsEPD()->AddFrame({}, true), std::out_of_range);
}

}  // namespace
}  // namespace NUV_dicom
