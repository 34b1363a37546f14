/*
 * Exercises the conversion of DICOM data sets and single elements between transfer syntaxes: byte
 * order, VRs, lengths, sequences and pixel data. The typical test writes its source as wire text,
 * has `Parse` read it under one syntax and `Convert` copy it under another, then compares encoded
 * bytes or a dump. In wire text the quoted parts are characters and the rest are hexadecimal bytes
 * in wire order. The RLE helpers in the middle build images of one pixel, so that the decoded
 * bytes can be worked out by hand.
 */
#include <gtest/gtest.h>

#include "dataset/factories.h"
#include "dataset/factory_basis.h"
#include "element/encapsulated_pixel_data.h"
#include "tests/dump.h"
#include "tests/wire.h"

namespace NUV_dicom {
namespace {

using enum TransferSyntaxKind;

// `ASSERT_TRUE` needs a function that returns void, so a failed parse is only recorded here and
// the caller still gets the set.
std::unique_ptr<TanIOD> Parse(TransferSyntaxKind kind, const std::string& wire) {
  const TanIODFactory factory(kind);
  auto set = factory.Get()->MakeIOD();
  EXPECT_TRUE(factory.Get()->ParseBuffer(*set, Wire(wire), false)) << factory.Get()->GetLastError();
  return set;
}

// Null when it fails.
std::unique_ptr<TanIOD> Convert(const TanIOD& source, TransferSyntaxKind kind) {
  const TanIODFactory factory(kind);
  auto set = factory.Get()->MakeIOD();
  // The last argument lets a single element that can't be converted fail the whole copy. With true
  // the copy would leave that element out and go on.
  return factory.Get()->CopySet(*set, source, false) ? std::move(set) : nullptr;
}

TEST(Converting, EncodesEveryValueAnew) {
  // Every source is explicit little endian, so a case names only its target kind. In the last case
  // the private tag has no VR on the implicit wire. Its undefined length is what tells a reader
  // that it is a sequence.
  const struct {
    const char* name;
    TransferSyntaxKind kind;
    const char* explicit_little;
    // In the case of the sorted item, the empty CS takes 8 bytes and the empty UN 12, so the
    // item's length is 20 (14 hex). The sequence adds the item's own header of 8 bytes and gets 28
    // (1C hex).
    const char* converted;
  } cases[] = {
      {"numbers", kExplicitBig, "0900 0110 'US' 0400 0100 0201  0900 0210 'FD' 0800 0102030405060708",
       "0009 1001 'US' 0004 0001 0102  0009 1002 'FD' 0008 0807060504030201"},
      {"a tag is two words", kExplicitBig, "2800 0900 'AT' 0400 2800 1000", "0028 0009 'AT' 0004 0028 0010"},
      {"newer VRs", kExplicitBig, "0900 0110 'OL' 0000 04000000 01020304  0900 0210 'UC' 0000 01000000 'a'",
       "0009 1001 'OL' 0000 00000004 04030201  0009 1002 'UC' 0000 00000002 'a '"},
      {"odd and empty", kImplicitLittle,
       "0800 1600 'UI' 0300 '1.2'  0800 6000 'CS' 0000  1000 1000 'PN' 0100 'A'",
       "0800 1600 04000000 '1.2' 00  0800 6000 00000000  1000 1000 02000000 'A '"},
      {"group lengths", kExplicitLittle, "0200 0000 'UL' 0400 00000000  0800 0000 'UL' 0400 00000000",
       "0200 0000 'UL' 0400 00000000"},
      {"an item is sorted, thinned and measured", kExplicitLittle,
       "0800 4011 'SQ' 0000 FFFFFFFF FEFF00E0 FFFFFFFF  0900 0110 'UN' 0000 00000000  0800 0000 'UL' 0400 "
       "00000000"
       "0800 6000 'CS' 0000  2800 3412 'UN' 0000 00000000  FEFF0DE0 00000000 FEFFDDE0 00000000",
       "0800 4011 'SQ' 0000 1C000000 FEFF00E0 14000000  0800 6000 'CS' 0000  0900 0110 'UN' 0000 00000000"},
      {"what the dictionary knows stays in an item, also as UN", kImplicitLittle,
       "0800 4011 'SQ' 0000 24000000 FEFF00E0 1C000000  0800 1901 'UN' 0000 02000000 'ab'"
       "0630 5000 'UN' 0000 02000000 '1 '",
       "0800 4011 1C000000 FEFF00E0 14000000  0800 1901 02000000 'ab'  0630 5000 02000000 '1 '"},
      {"what describes pixels isn't left as UN", kExplicitBig,
       "0800 1901 'UN' 0000 02000000 'ab'  2800 1000 'UN' 0000 02000000 0102"
       "0052 2992 'UN' 0000 12000000 FEFF00E0 0A000000  2800 5310 02000000 '2 '"
       "E07F 1000 'UN' 0000 04000000 01020304",
       "0008 0119 'UN' 0000 00000002 'ab'  0028 0010 'US' 0002 0201"
       "5200 9229 'SQ' 0000 00000012 FFFE E000 0000000A  0028 1053 'DS' 0002 '2 '"
       "7FE0 0010 'OW' 0000 00000004 02010403"},
      {"a private sequence stays one in implicit VR", kImplicitLittle,
       "0800 4011 'SQ' 0000 14000000 FEFF00E0 0C000000  0900 0110 'SQ' 0000 00000000",
       "0800 4011 FFFFFFFF FEFF00E0 FFFFFFFF  0900 0110 FFFFFFFF FEFFDDE0 00000000"
       "FEFF0DE0 00000000 FEFFDDE0 00000000"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const auto converted = Convert(*Parse(kExplicitLittle, c.explicit_little), c.kind);
    ASSERT_TRUE(converted);
    // Comparing whole encodings checks order, lengths and padding at once: the PN 'A' must come
    // out as 'A ' with a length of 2.
    EXPECT_EQ(Encoded(*converted), Wire(c.converted));
  }
}

// The bytes 30F8 are 0xF830, which is 63536 without a sign and 63536 - 65536 = -2000 with one. The
// outer (0028,0103) is 1, so (0028,0120) becomes SS, and so does the descriptor in the first
// sequence, whose item has no (0028,0103) of its own. The second item states 0 for itself and
// keeps US.
TEST(Converting, ImplicitNumbersHaveASignWhereThePixelsHaveOne) {
  const std::string data_set =
      "2800 0301 02000000 0100  2800 2001 02000000 30F8"
      "2800 1030 16000000 FEFF00E0 0E000000  2800 0230 06000000 0001 9CFF 0800"
      "8800 0002 1C000000 FEFF00E0 14000000  2800 0301 02000000 0000  2800 0601 02000000 30F8";
  const auto converted = Convert(*Parse(kImplicitLittle, data_set), kExplicitLittle);
  ASSERT_TRUE(converted);
  EXPECT_EQ(
      Dump(*converted),
      "(0028,0103) US 1\n(0028,0120) SS -2000\n(0028,3010) SQ\n  item 1\n    (0028,3002) SS 256\\-100\\8\n"
      "(0088,0200) SQ\n  item 1\n    (0028,0103) US 0\n    (0028,0106) US 63536\n");
}

TEST(Converting, SaysWhichElementFailedUnlessItMaySkipIt) {
  const auto source = Parse(kExplicitLittle, "0900 0110 'SQ' 0000 00000000  1000 1000 'PN' 0000");
  // A sequence takes only items, so this bare element makes one that can't be converted. It is
  // appended by hand because the reader would refuse it on the wire.
  source->At(0).AsSequence()->Append(TanDDEFactory(kExplicitLittle).Get()->MakeByTag(0x0008, 0x0060));
  const TanIODFactory factory(kExplicitBig);
  TanIOD target;
  EXPECT_FALSE(factory.Get()->CopySet(target, *source, false));
  EXPECT_EQ(factory.Get()->GetLastError(), "Cannot make DDE[0009,1001].");
  const TanDDESet* const sources[] = {source.get()};
  // Merging from a list of sets stops at the same element, but its message doesn't name the tag.
  EXPECT_FALSE(factory.Get()->AddDDEsFromSets(target, sources));
  EXPECT_EQ(factory.Get()->GetLastError(), "Unable to make DDE.");
  // The target is the one that both failed calls were given. The dump shows the PN once and
  // nothing of the sequence.
  EXPECT_TRUE(factory.Get()->CopySet(target, *source, true));
  EXPECT_EQ(Dump(target), "(0010,0010) PN\n");
}

// The sources differ in encoding and arrive as PN, US, CS, while the dump must be in tag order.
// The big endian bytes 0102 are 258 and must stay 258 in a little endian target.
TEST(Converting, MergesSetsInTagOrder) {
  const auto name = Parse(kExplicitLittle, "1000 1000 'PN' 0200 'AB'");
  const auto modality = Parse(kExplicitBig, "0008 0060 'CS' 0002 'CT'");
  const auto rows = Parse(kExplicitBig, "0028 0010 'US' 0002 0102");
  const TanIODFactory factory(kImplicitLittle);
  const TanDDESet* const sources[] = {rows.get(), modality.get()};
  TanIOD target;
  EXPECT_TRUE(factory.Get()->AddDDEsFromSet(target, *name, false));
  EXPECT_TRUE(factory.Get()->AddDDEsFromSets(target, sources));
  EXPECT_EQ(Dump(target), "(0008,0060) CS CT\n(0010,0010) PN AB\n(0028,0010) US 258\n");
}

// RLE frames of one pixel.
const std::string kGrey16 =
    "FEFF00E0 44000000 02000000 40000000 42000000" + std::string(104, '0') + "0012 0034";
// The RLE header is 64 bytes: the number of segments, their offsets (64, 66 and 68 here) and
// zeros. Each segment is a control byte 00, meaning one literal byte, and that byte. So the item
// is 64 + 3 * 2 = 70 (46 hex) bytes long. The grey frame above has two segments, the high byte 12
// before the low byte 34.
const std::string kYbr =
    "FEFF00E0 46000000 03000000 40000000 42000000 44000000" + std::string(96, '0') + "0050 0080 0080";
// Rows and columns, both 1.
const std::string kOnePixel = "2800 1000 'US' 0200 0100  2800 1100 'US' 0200 0100";

// Wraps items as pixel data of undefined length. The empty item put before them is the offset
// table, which has to come first even when it holds nothing.
std::string Fragments(const std::string& items) {
  return "E07F 1000 'OB' 0000 FFFFFFFF  FEFF00E0 00000000" + items + "FEFFDDE0 00000000";
}

// Two grey frames, and a colour icon.
std::string RleImage(const std::string& second_frame) {
  // The image has one sample of 16 bits and the icon three of 8, so decoding either by the other's
  // description would give wrong bytes.
  return "2800 0200 'US' 0200 0100  2800 0400 'CS' 0C00 'MONOCHROME2 '  2800 0800 'IS' 0200 '2 '" +
         kOnePixel +
         "2800 0001 'US' 0200 1000  2800 0101 'US' 0200 0800  8800 0002 'SQ' 0000 FFFFFFFF FEFF00E0 FFFFFFFF"
         "2800 0200 'US' 0200 0300  2800 0400 'CS' 0800 'YBR_FULL'" +
         kOnePixel + "2800 0001 'US' 0200 0800" + Fragments(kYbr) + "FEFF0DE0 00000000 FEFFDDE0 00000000" +
         Fragments(kGrey16 + second_frame);
}

TEST(Converting, DecodesTheImageAndItsIconEachByItsOwnDescription) {
  const auto converted = Convert(*Parse(kRle, RleImage(kGrey16)), kExplicitBig);
  ASSERT_TRUE(converted);
  // Each frame decodes to the word 0x1234, and the two are joined into one value of 4 bytes.
  EXPECT_EQ(Encoded(*converted->Last()), Wire("7FE0 0010 'OW' 0000 00000004 1234 1234"));
  EXPECT_EQ(DescribePixels(*converted).photometric, "MONOCHROME2");
  EXPECT_FALSE(converted->Find(tags::kPlanarConfiguration));

  const TanDDESet& icon = *TanItems(converted->Find(0x0088'0200)->AsSequence()).Item(0);
  // Y is 50 and both chroma values are 80 hex, their neutral point, so red, green and blue are all
  // 50. The three bytes are padded with 00 to an even length.
  EXPECT_EQ(Encoded(*icon.Last()), Wire("7FE0 0010 'OB' 0000 00000004 505050 00"));
  EXPECT_EQ(DescribePixels(icon).photometric, "RGB");
  // The source icon has no planar configuration. The conversion has to add it, since there are now
  // three samples whose order must be told.
  EXPECT_EQ(FirstUShort(icon.Find(tags::kPlanarConfiguration)), 0);
}

TEST(Converting, DecodesAnIconWhosePixelsStandBeforeTheirDescription) {
  // The icon's pixel data precedes the rows, columns and bits that are needed to decode it, so the
  // conversion can't rely on having passed them already.
  const auto converted =
      Convert(*Parse(kRle, "8800 0002 'SQ' 0000 FFFFFFFF FEFF00E0 FFFFFFFF" + Fragments(kGrey16) +
                               "2800 0400 'CS' 0C00 'MONOCHROME2 '" + kOnePixel +
                               "2800 0001 'US' 0200 1000  FEFF0DE0 00000000 FEFFDDE0 00000000"),
              kExplicitLittle);
  ASSERT_TRUE(converted);
  EXPECT_EQ(ToBlob(TanItems(converted->Last()->AsSequence()).Item(0)->Last()->Data()), Wire("3412"));
}

// 0C00 is 12 bits allocated. The decoded pixel fills a 16-bit word, so the description has to
// change along with the data.
TEST(Converting, TwelveBitsAllocatedAreDecodedIntoWordsAndSaySo) {
  const auto converted = Convert(*Parse(kRle, "2800 0400 'CS' 0C00 'MONOCHROME2 '" + kOnePixel +
                                                  "2800 0001 'US' 0200 0C00" + Fragments(kGrey16)),
                                 kExplicitLittle);
  ASSERT_TRUE(converted);
  EXPECT_EQ(ToBlob(converted->Last()->Data()), Wire("3412"));
  EXPECT_EQ(DescribePixels(*converted).bits_allocated, 16);
}

TEST(Converting, ADecodedLossyImageSaysSoAndKeepsNothingOfItsCoding) {
  const Blob file = Sample("SC_rgb_dcmtk_+eb+cr.dcm");
  TanIOD meta, source;
  // The data set begins behind the preamble of 128 bytes, the 4 characters "DICM" and the meta
  // group, which is parsed here up to (0002,FFFF) just to learn its size.
  const std::size_t start =
      132 + TanIODFactory(kExplicitLittle)
                .Get()
                ->ParseBufferUpTo(meta, std::span(file).subspan(132), 0x0002'FFFF, false)
                .consumed;
  source.SetTransferSyntaxKind(kLossy);
  ASSERT_TRUE(TanIODFactory(kLossy).Get()->ParseBuffer(source, std::span(file).subspan(start), false));
  // Without this element the source no longer says that it is lossy, so the "01" expected below
  // must come from its transfer syntax.
  source.Delete(tags::kLossyImageCompression);
  const TanTag stale[] = {tags::kLossyImageCompressionRatio, tags::kExtendedOffsetTable,
                          tags::kExtendedOffsetTableLengths};
  // Empty elements are enough here, because only their absence after the conversion is tested.
  for (const TanTag tag : stale) source.Replace(MakeElement(EncodingOf(kLossy), tag, "OB"));

  const auto converted = Convert(source, kExplicitLittle);
  ASSERT_TRUE(converted && converted->Find(tags::kLossyImageCompression));
  EXPECT_EQ(converted->Find(tags::kLossyImageCompression)->AsText(), "01");
  for (const TanTag tag : stale) EXPECT_FALSE(converted->Find(tag)) << FormatTagText(tag);
}

// Only a sequence can stand where implicit VR promises one.
TEST(Converting, RefusesInImplicitVrWhatAReaderWouldTakeForASequence) {
  // (0008,1140) is a sequence in the dictionary, so four arbitrary bytes can't go there without a
  // VR. An empty value can, and so can a UN whose bytes form an empty item. The private
  // (0009,1140) promises nothing and takes the bytes.
  for (const auto& [element, converts] : {std::pair{"0800 4011 'OB' 0000 04000000 01020304", false},
                                          {"0800 4011 'OB' 0000 00000000", true},
                                          {"0900 4011 'OB' 0000 04000000 01020304", true},
                                          {"0800 4011 'UN' 0000 04000000 01020304", false},
                                          {"0800 4011 'UN' 0000 08000000 FEFF00E0 00000000", true}}) {
    const auto source = Parse(kExplicitLittle, element);
    EXPECT_EQ(Convert(*source, kImplicitLittle) != nullptr, converts) << element;
    // Explicit VR writes the VR beside the tag, so every one of these elements converts.
    EXPECT_TRUE(Convert(*source, kExplicitBig));
  }
}

TEST(Converting, NeverMislabelsOrHalfFillsPixelData) {
  // The second frame has just two bytes, too few for an RLE header. One good frame mustn't yield
  // half an image, whether the target is native or another codec.
  EXPECT_FALSE(Convert(*Parse(kRle, RleImage("FEFF00E0 02000000 0000")), kImplicitLittle));
  EXPECT_FALSE(Convert(*Parse(kRle, RleImage("FEFF00E0 02000000 0000")), kJpegLossless));
  // Here rows, columns and bits are missing, so there is nothing to encode the pixels by. The next
  // line has float pixel data, which must not pass under an RLE syntax either.
  EXPECT_FALSE(Convert(*Parse(kExplicitLittle, "E07F 1000 'OB' 0000 02000000 0102"), kRle));
  EXPECT_FALSE(Convert(*Parse(kExplicitLittle, "E07F 0800 'OF' 0000 04000000 00000000"), kRle));
  const auto source = Parse(kRle, RleImage(kGrey16));
  source->Insert(MakeElement(EncodingOf(kRle), tags::kExtendedOffsetTable, "OV"));
  // With the same kind on both sides the fragments stay encapsulated, yet the extended offset
  // table isn't carried over.
  const auto same = Convert(*source, kRle);
  ASSERT_TRUE(same);
  EXPECT_TRUE(same->Last()->AsEPD());
  EXPECT_FALSE(same->Find(tags::kExtendedOffsetTable));
}

TEST(Converting, TheGenericLosslessKindChoosesItsCodecByTheColours) {
  const struct {
    const char* photometric;
    const char* pixels;
    // FF D8 opens a JPEG stream, while an RLE frame opens with its number of segments: 1 for
    // palette indices, 3 for RGB at 8 bits. RLE stores the colours in separate segments, hence
    // planar configuration 1.
    std::string_view start;
    std::optional<std::uint16_t> planar;
  } cases[] = {{"0C00 'MONOCHROME1 '", "02000000 0700", "\xFF\xD8", std::nullopt},
               {"0E00 'PALETTE COLOR '", "02000000 0700", "\1", std::nullopt},
               {"0400 'RGB '", "04000000 07080900", "\3", 1}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.photometric);
    const auto converted =
        Convert(*Parse(kExplicitLittle, std::string("2800 0400 'CS'") + c.photometric + kOnePixel +
                                            "2800 0001 'US' 0200 0800  E07F 1000 'OB' 0000" + c.pixels),
                kLossless);
    ASSERT_TRUE(converted);
    EXPECT_TRUE(platform::AsChars(converted->Last()->AsEPD()->Fragment(0).Data()).starts_with(c.start));
    EXPECT_EQ(FirstUShort(converted->Find(tags::kPlanarConfiguration)), c.planar);
  }
}

TEST(Converting, FramesOfAnUnknownKindAreTakenAsTheyAreInOneFragmentEach) {
  // The first frame has two fragments, 0102 and 0304, and the second a single byte.
  const auto source = MakeEncapsulatedPixelData();
  TanEPDValue& fragments = *source->AsEPD();
  ASSERT_TRUE(fragments.AddFrame(Wire("0102"), true) && fragments.AddFragment(Wire("0304"), true) &&
              fragments.AddFrame(Wire("05"), true));
  for (const TransferSyntaxKind kind : {kLossless, kJpegLossless, kRle, kLossy}) {
    const auto packed = TanDDEFactory(kind).Get()->MakeFromDDE(*source);
    ASSERT_TRUE(packed);
    // The fragments of the first frame are joined to 01020304, and 05 is padded to 0500. The
    // offset table has an entry for each frame: 0, and 12 (0C hex) for the item header of 8 bytes
    // plus 4 bytes of data.
    EXPECT_EQ(Encoded(*packed),
              Wire("E07F 1000 'OB' 0000 FFFFFFFF  FEFF00E0 08000000 00000000 0C000000"
                   "FEFF00E0 04000000 01020304  FEFF00E0 02000000 0500  FEFFDDE0 00000000"));
  }
}

TEST(Converting, AFactoryAsksItsOwnerAboutTheSource) {
  const auto source =
      Parse(kExplicitLittle, "2800 0301 'US' 0200 0100  2800 2001 'US' 0200 FFFF  2800 2101 'SS' 0200 1000");
  TanDDEFactoryBasis factory(kExplicitLittle);
  // No callback is installed yet, so each question about the source is answered with "absent".
  EXPECT_FALSE(factory.PixelPaddingRange() || factory.IsLossyCompressed() || factory.SamplesPerPixel());
  // Nothing is found in the target, so the answers below come from the source alone. The lookup
  // runs at each call, which is why later changes to the source show.
  factory.OnFindDDE = [&](TanTag tag, bool in_target) { return in_target ? nullptr : source->Find(tag); };
  factory.OnSourceTransferSyntaxKind = [] { return kLossy; };
  // The padding value is FFFF on the wire as US, but pixel representation 1 makes it -1. The
  // range's other limit is 0x0010, 16. Once the representation is deleted, the same bits read as
  // 65535.
  EXPECT_TRUE(factory.PixelPaddingRange()->first == -1 && factory.PixelPaddingRange()->last == 16);
  source->Delete(tags::kPixelRepresentation);
  EXPECT_EQ(factory.PixelPaddingRange()->first, 65535);
  EXPECT_TRUE(factory.IsLossyCompressed());
  // An explicit "00" in the data set outweighs the lossy transfer syntax.
  source->Insert(factory.MakeByTag(0x0028, 0x2110, "00"));
  EXPECT_FALSE(factory.IsLossyCompressed());
}

}  // namespace
}  // namespace NUV_dicom
