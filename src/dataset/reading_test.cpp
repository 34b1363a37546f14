/*
 * Parses hand-written wire text from memory and from a stream and checks the elements, errors,
 * positions and frames that result. Most tests go through Parsed, which runs one parse in its
 * constructor and keeps the set, the result and the error text. Successful parses are compared as
 * a dump and often encoded again, which shows whether the bytes survive. The tests for stopping
 * and for failing reads call the factory themselves, because they need the stream or the input in
 * their own hands.
 */
#include <gmock/gmock.h>

#include "dataset/element_reader.h"
#include "dataset/factories.h"
#include "element/encapsulated_pixel_data.h"
#include "tests/dump.h"
#include "tests/wire.h"

namespace NUV_dicom {
namespace {

using enum TransferSyntaxKind;
enum class From { kMemory, kStream };

const std::string kItem = "FEFF00E0 FFFFFFFF";
const std::string kItemEnd = "FEFF0DE0 00000000";
const std::string kSequenceEnd = "FEFFDDE0 00000000";
// Sequence and item have undefined lengths here, so a wire text that opens them must also add the
// matching end constants, innermost first.
const std::string kSequence = "0800 4011 'SQ' 0000 FFFFFFFF";
// Ten bytes in all: tag 4, VR 2, length 2 and value 2. The tests below count on this size, which
// kRows shares.
const std::string kModality = "0800 6000 'CS' 0200 'CT'";
// The value bytes 00 02 are little endian for 512.
const std::string kRows = "2800 1000 'US' 0200 0002";

// The factory and both inputs end with the constructor, so the error text is copied out, and tests
// can look only at what the set still holds.
struct Parsed {
  Parsed(TransferSyntaxKind kind, const std::string& wire, From from, ParseBounds bounds = {},
         bool tolerant = false) {
    const Blob bytes = Wire(wire);
    const TanIODFactory factory(kind);
    std::istringstream stream = StreamOf(bytes);
    Input memory(bytes);
    StreamInput streamed(stream);
    result = factory.Get()->Parse(set, from == From::kMemory ? memory : streamed, bounds, tolerant);
    error = factory.Get()->GetLastError();
  }

  TanIOD set;
  ParseResult result;
  std::string error;
};

// Puts kRows or another known element behind many of the odd ones: it is found only if the reader
// left the odd one at the right byte. A US of length 3, for instance, gives 1 from its first two
// bytes, skips FF and is written back with length 2. Inside a UN sequence the items are implicit
// little endian even in a big endian set, and they are written back in the set's own form.
TEST(Reading, FindsTheNextElementBehindOddOnes) {
  const struct {
    const char* name;
    TransferSyntaxKind kind;
    std::string wire;
    const char* dump;
    // Cases without their own text must come back byte for byte. The default reads `wire`, which
    // therefore has to be declared before it.
    std::string written = wire;
  } cases[] = {
      {"odd length", kExplicitLittle, "1000 1000 'PN' 0300 'Doe'" + kRows,
       "(0010,0010) PN Doe\n(0028,0010) US 512\n"},
      {"number with a remainder", kExplicitLittle, "2800 0200 'US' 0300 0100 FF" + kRows,
       "(0028,0002) US 1\n(0028,0010) US 512\n", "2800 0200 'US' 0200 0100" + kRows},
      {"VRs of today and tomorrow", kExplicitLittle,
       "0800 9011 'UR' 0000 02000000 'a:'  0900 0110 'ZZ' 0000 01000000 00" + kRows,
       "(0008,1190) UR [2 bytes]\n(0009,1001) ZZ [1 bytes]\n(0028,0010) US 512\n"},
      {"undefined length without a list", kExplicitLittle, "0900 0110 'OB' 0000 FFFFFFFF" + kRows,
       "(0009,1001) OB [0 bytes]\n(0028,0010) US 512\n"},
      {"unknown sequence, implicit", kImplicitLittle,
       "3412 0100 FFFFFFFF" + kItem + "2800 1000 02000000 0002" + kItemEnd + kSequenceEnd,
       "(1234,0001) SQ\n  item 1\n    (0028,0010) US 512\n"},
      {"sequence as UN, big endian", kExplicitBig,
       "0008 1140 'UN' 0000 FFFFFFFF  FEFF00E0 0A000000 2800 1000 02000000 0002" + kSequenceEnd +
           "0028 0011 'US' 0002 0100",
       "(0008,1140) SQ\n  item 1\n    (0028,0010) US 512\n(0028,0011) US 256\n",
       "0008 1140 'SQ' 0000 FFFFFFFF  FFFEE000 0000000A 0028 0010 'US' 0002 0200  FFFEE0DD 00000000 0028 "
       "0011 'US' 0002 0100"},
      {"native icon, compressed image", kRle,
       "8800 0002 'SQ' 0000 16000000  FEFF00E0 0E000000  E07F 1000 'OB' 0000 02000000 0102",
       "(0088,0200) SQ\n  item 1\n    (7FE0,0010) OB [2 bytes]\n"},
      {"compressed icon, native image", kExplicitLittle,
       "0900 0110 'SQ' 0000 2E000000  FEFF00E0 26000000  E07F 1000 'OB' 0000 FFFFFFFF"
       "FEFF00E0 00000000  FEFF00E0 02000000 FFD8" +
           kSequenceEnd + kRows,
       "(0009,1001) SQ\n  item 1\n    (7FE0,0010) OB\n      item 1 [0 bytes]\n      item 2 [2 bytes]\n"
       "(0028,0010) US 512\n"},
      {"four spare bytes", kExplicitLittle, kRows + "00000000", "(0028,0010) US 512\n", kRows},
  };
  for (const auto& c : cases) {
    // One expectation serves both sources, so memory and stream must agree in elements and in
    // written bytes.
    for (const From from : {From::kMemory, From::kStream}) {
      SCOPED_TRACE(c.name);
      const Parsed parsed(c.kind, c.wire, from);
      EXPECT_TRUE(parsed.result) << parsed.error;
      EXPECT_EQ(Dump(parsed.set), c.dump);
      EXPECT_EQ(Encoded(parsed.set), Wire(c.written));
    }
  }
}

// An element that came as UN keeps that VR and its bytes, and only Named() shows it under the VR
// of its tag. Content decides too: the same length of 18 bytes is a sequence when it holds an item
// (header 8, element 10), but stays UN when it is plain text. A private tag stays UN even with
// proper items.
TEST(Reading, TellsWhatStandardElementsSayThatCameAsUN) {
  const std::string items = "FEFF00E0 0A000000 2800 1000 02000000 0002";
  const struct {
    const char* name;
    std::string wire;
    const char* named;
  } cases[] = {
      {"a sequence", "0800 4011 'UN' 0000 12000000" + items, "SQ \nitem 1\n  (0028,0010) US 512\n"},
      {"a number", "2800 1000 'UN' 0000 02000000 0002", "US 512\n"},
      {"a name", "1000 1000 'UN' 0000 04000000 'Doe '", "PN Doe\n"},
      {"no items", "0800 4011 'UN' 0000 12000000 'no sequence at all'", "UN [18 bytes]\n"},
      {"a private one", "0900 0110 'UN' 0000 12000000" + items, "UN [18 bytes]\n"},
  };
  for (const auto& c : cases) {
    for (const TransferSyntaxKind kind : {kExplicitLittle, kRle}) {
      SCOPED_TRACE(c.name);
      const Parsed parsed(kind, c.wire, From::kMemory);
      // At(0) below needs an element, so a failed parse must end the test here.
      ASSERT_TRUE(parsed.result) << parsed.error;
      EXPECT_EQ(parsed.set.At(0).VR(), TanVR("UN"));
      EXPECT_EQ(Encoded(parsed.set), Wire(c.wire));
      const iDDE& named = parsed.set.At(0).Named();
      // AsList() is null for what is no sequence, and then nothing follows the line with the
      // value.
      EXPECT_EQ(
          named.VRText() + ' ' + DumpValue(named) + '\n' + (named.AsList() ? Dump(*named.AsList()) : ""),
          c.named);
    }
  }
}

// The two sources may word the same failure differently, or leave the text empty, so each has its
// own expectation. Items are counted from 1 in the messages: where an element crosses its item,
// the first item is empty and the second has length 9 for an element of 10 bytes, hence Item[2].
TEST(Reading, SaysWhatFailed) {
  const struct {
    const char* name;
    TransferSyntaxKind kind;
    std::string wire;
    const char* from_memory;
    const char* from_stream;
  } cases[] = {
      {"no VR", kExplicitLittle, "0800 6000 0100 0000 00000000", "Unable to make DDE[0008,0060]",
       "Unable to make DDE[0008,0060]"},
      {"twelve bytes ask for 4 GiB", kExplicitLittle, "E07F 1000 'OB' 0000 FEFFFFFF", "",
       "DDE[7FE0,0010] cannot be initialized with error (Incorrect file stream operation.)"},
      {"cut header", kExplicitLittle, "E07F 1000 'OB' 0000", "",
       "DDE[7FE0,0010] cannot be initialized with error ()"},
      {"cut value, implicit", kImplicitLittle, "1000 1000 08000000 'Doe'", "",
       "Unable to make DDE[0010,0010]"},
      {"element crosses its item", kExplicitLittle,
       kSequence + "FEFF00E0 00000000  FEFF00E0 09000000" + kModality + kSequenceEnd,
       "Unable to make DDE[0008,1140]", "Cannot make DDE[0008,0060] of Item[2] of SQ[0008,1140]"},
      {"no item in a sequence", kExplicitLittle, kSequence + kModality + kSequenceEnd,
       "Unable to make DDE[0008,1140]", "Cannot make Item[1] of SQ[0008,1140]"},
      {"no delimiter, two deep", kExplicitLittle, kSequence + kItem + "4000 30A7 'SQ' 0000 FFFFFFFF" + kItem,
       "Unable to make DDE[0008,1140]", "Cannot make DDE[0040,A730] of Item[1] of SQ[0008,1140]"},
      {"out of order", kExplicitLittle, kRows + kModality, "Unrecognized or unexpected DDE[0008,0060]",
       "Unrecognized or unexpected DDE[0008,0060]"},
      {"native pixels in a compressed kind", kRle, "E07F 1000 'OB' 0000 08000000 0102030405060708",
       "Unable to make DDE[7FE0,0010]", "Unable to make DDE[7FE0,0010]"},
      {"nothing behind the pixel data's header", kRle, "E07F 1000 'OB' 0000 FFFFFFFF",
       "Unable to make DDE[7FE0,0010]", ""},
  };
  for (const auto& c : cases) {
    for (const From from : {From::kMemory, From::kStream}) {
      SCOPED_TRACE(c.name);
      const Parsed parsed(c.kind, c.wire, from);
      EXPECT_FALSE(parsed.result);
      EXPECT_EQ(parsed.error, from == From::kMemory ? c.from_memory : c.from_stream);
    }
  }
}

// Without tolerance, parsing ends at the element that is out of order, which stays in the set.
// With it, that element is dropped and reading goes on.
TEST(Reading, ToleranceDropsWhatIsOutOfOrderAndLeavesNoPlaceholder) {
  const std::string wire = kRows + kModality + "2800 1100 0100 0000 00000000";
  EXPECT_EQ(Dump(Parsed(kExplicitLittle, wire, From::kStream).set),
            "(0028,0010) US 512\n(0008,0060) CS CT\n");
  const Parsed tolerant(kExplicitLittle, wire, From::kStream, {}, true);
  EXPECT_EQ(Dump(tolerant.set), "(0028,0010) US 512\n");
  // The dropped element counts as consumed, 10 and 10 bytes, but the 12 bytes behind it, whose VR
  // is unreadable, do not.
  EXPECT_EQ(tolerant.result.consumed, 20u);
  // Without tolerance, the element that could not be made stays behind as an empty one.
  EXPECT_EQ(Dump(Parsed(kExplicitLittle, "2800 1100 0100 0000 00000000", From::kStream).set),
            "(0028,0011) US\n");
}

TEST(Reading, StopsAtATagAndLeavesTheStreamThere) {
  const TanIODFactory factory(kExplicitLittle);
  // The stop tag itself is still read, so Modality is consumed in the first round. In the second,
  // no element has the stop tag, and reading ends before the first one beyond it. Both rounds
  // therefore consume the same 10 bytes.
  for (const TanTag stop : {tags::kModality, MakeTag(0x0028, 0)}) {
    std::istringstream stream = StreamOf(Wire("FF" + kModality + kRows));
    // Starts at position 1, which tells a position in the stream from a count of consumed bytes: 1
    // + 10 gives 11 below.
    stream.ignore(1);
    TanIOD set;
    EXPECT_EQ(factory.Get()->ParseStreamUpTo(set, stream, 0xFFFFFFFF, stop, false).consumed, 10u);
    EXPECT_EQ(stream.tellg(), 11);
    // The rest is read up to the last byte without setting the stream's end flag, although the
    // length given is far larger than what is there.
    EXPECT_TRUE(factory.Get()->ParseStream(set, stream, 0xFFFFFFFF, false) && stream.good());
    EXPECT_EQ(set.Count(), 2);
  }
}

// Order is broken only by a smaller tag than the one before, not by an equal one, with or without
// a stop tag.
TEST(Reading, EveryReaderTakesARepeatedTag) {
  const ParseBounds up_to = {.stop = tags::kPixelData};
  EXPECT_TRUE(Parsed(kExplicitLittle, kRows + kRows, From::kStream).result);
  EXPECT_TRUE(Parsed(kExplicitLittle, kRows + kRows, From::kMemory, up_to).result);
  EXPECT_TRUE(Parsed(kExplicitLittle, kRows + kRows, From::kStream, up_to).result);
}

TEST(Reading, LimitsNesting) {
  // Writes all openings before the closings, so each level lies inside the one before it.
  const auto nested = [](int depth, const std::string& opening, const std::string& closing) {
    std::string wire;
    for (int i = 0; i < depth; ++i) wire += opening;
    for (int i = 0; i < depth; ++i) wire += closing;
    return wire;
  };
  const auto sequences = [&](int depth) { return nested(depth, kSequence + kItem, kItemEnd + kSequenceEnd); };
  EXPECT_TRUE(Parsed(kExplicitLittle, sequences(128), From::kMemory).result);
  EXPECT_EQ(Parsed(kExplicitLittle, sequences(129), From::kMemory).error,
            "Sequences are nested more than 128 deep");
  // Items directly inside items must run into a limit as well. Recursion without one could use up
  // the stack at this depth.
  EXPECT_FALSE(Parsed(kExplicitLittle, nested(100'000, kItem, ""), From::kStream).result);
}

TEST(Reading, AStreamThatFailsIsNoSuccess) {
  Blob bytes = Wire(kModality + "0900 0110 'OB' 0000 00800000");
  bytes.resize(bytes.size() + 0x8000);
  // Fails at the very first read, then somewhere inside the value, which begins at byte 22 and is
  // 32768 bytes long.
  for (const std::uint64_t readable : {0, 20'000}) {
    Input input(0, bytes.size(), [&](std::uint64_t at, platform::MutableBytes out) {
      // The bytes are copied even when the answer is false, so the return value alone tells the
      // parser of the failure.
      std::copy_n(&bytes[at], out.size(), out.begin());
      return at + out.size() <= readable;
    });
    TanIOD set;
    EXPECT_FALSE(TanIODFactory(kExplicitLittle).Get()->Parse(set, input, {}, false));
  }
}

// An item with its header. The length is written as one byte and three zeros, so the content must
// stay below 256 bytes: "0102" gives FEFF00E0 02000000 0102.
std::string Fragment(const std::string& content) {
  return "FEFF00E0" + platform::Hex(Wire(content).size(), 2) + "000000" + content;
}

// The first item is the offset table. An entry of 14 (20 bytes) starts the second frame behind two
// fragments of 8 + 2 bytes, which gives frames of 4 and 2 bytes. Where the table is empty or all
// zeros, the announced number decides: one fragment each if the counts match, otherwise a cut at
// each JPEG start, with fragments that have no start added to the frame before, 18 + 2 = 20. If
// the announced number can't be met, the parse is refused.
TEST(Reading, FormsTheFramesThatTheDataSetAnnounces) {
  const std::string jpeg = "FFD8 FFC0 000B 08 0001 0001 01 011100 00 FFD9";  // 18 bytes
  const struct {
    const char* name;
    const char* number_of_frames;
    std::string items;
    std::vector<std::uint64_t> frame_lengths;
    bool refused = false;
  } cases[] = {
      {"as the table says",
       "2 ",
       Fragment("00000000 14000000") + Fragment("0102") + Fragment("0304") + Fragment("0506"),
       {4, 2}},
      {"a fragment each", "2 ", Fragment("") + Fragment("0102") + Fragment("03040506"), {2, 4}},
      {"no number is one", "  ", Fragment("") + Fragment("0102") + Fragment("0304"), {4}},
      {"at each JPEG start",
       "2 ",
       Fragment("") + Fragment(jpeg) + Fragment("0102") + Fragment(jpeg),
       {20, 18}},
      {"cut from one fragment",
       "3 ",
       Fragment("") + Fragment(jpeg + jpeg + jpeg) + Fragment("0102"),
       {18, 18, 20}},
      {"no item at all", "3 ", "", {}},
      {"a table of zeros",
       "2 ",
       Fragment("00000000 00000000") + Fragment(jpeg) + Fragment("0102") + Fragment(jpeg),
       {20, 18}},
      {"table disagrees",
       "3 ",
       Fragment("00000000 2C000000") + Fragment(jpeg + jpeg) + Fragment(jpeg),
       {},
       true},
      {"too few", "3 ", Fragment("") + Fragment(jpeg + jpeg), {}, true},
  };
  for (const auto& c : cases) {
    for (const From from : {From::kMemory, From::kStream}) {
      SCOPED_TRACE(c.name);
      const std::string wire = "2800 0800 'IS' 0200 '" + std::string(c.number_of_frames) +
                               "' E07F 1000 'OB' 0000 FFFFFFFF" + c.items + kSequenceEnd;
      const Parsed parsed(kLossy, wire, from);
      ASSERT_EQ(!parsed.result, c.refused);
      // A refused parse has no pixel data value to look into.
      if (c.refused) continue;
      const TanEPDValue& value = *parsed.set.Last()->AsEPD();
      const TanFrames frames(value);
      std::vector<std::uint64_t> lengths;
      for (std::int64_t i = 0; i < frames.Count(); ++i) lengths.push_back(TanFrame(frames, i).Length());
      EXPECT_EQ(lengths, c.frame_lengths);
      const Blob source = Wire(wire);
      for (std::int64_t i = 0; i < value.FragmentCount(); ++i) {
        const iDDE& fragment = value.Fragment(i);
        // Each fragment must know where its bytes lay in the input, also when that was a stream.
        EXPECT_EQ(ToBlob(fragment.Data()), ToBlob({&source[*fragment.SourcePosition()], fragment.Length()}));
      }
    }
  }
}

TEST(Holders, HaveNoFactoryForWhatIsNoKind) {
  // Values that name no kind must give a null factory, so callers can test Get() instead of
  // checking the number first.
  for (const int byte : {0, 8, 255}) {
    EXPECT_FALSE(TanDDEFactory(TransferSyntaxKind(byte)).Get() ||
                 TanIODFactory(TransferSyntaxKind(byte)).Get());
  }
  EXPECT_EQ(TanIODFactory(kLossy).Get()->MakeIOD()->GetTransferSyntaxUID(), "1.2.840.10008.1.2.4.51");
  // A set made for the lossless kind starts without a transfer syntax, so the factory's kind can't
  // be read back from it.
  EXPECT_EQ(TanIODFactory(kLossless).Get()->MakeIOD()->GetTransferSyntaxKind(), kNone);
}

}  // namespace
}  // namespace NUV_dicom
