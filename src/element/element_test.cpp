/*
 * Builds elements in implicit, explicit little-endian and explicit big-endian encodings and
 * compares their bytes with expected wire dumps. `Make` takes values in little-endian order, so
 * the big-endian cases also check the swapping. Further tests grow and shrink nested items to see
 * that a change reaches the lengths of the containers around it. The last test has `dcmdump` read
 * whole data sets, as a judge independent of this code.
 */
#include "element/element.h"

#include <gmock/gmock.h>

#include "element/registry.h"
#include "element/value_classes.h"
#include "tests/command.h"
#include "tests/scratch_folder.h"
#include "tests/wire.h"

namespace NUV_dicom {
namespace {

using enum TransferSyntaxKind;

std::unique_ptr<iDDE> Make(TransferSyntaxKind kind, TanTag tag, TanVR vr,
                           std::string_view little_endian = "") {
  auto element = MakeElement(EncodingOf(kind), tag, vr);
  if (element->AsBuffer()) element->AsBuffer()->Assign(Wire(little_endian), std::endian::little);
  return element;
}

TEST(Element, WritesAndReadsAllSixHeaders) {
  // Reading back the implicit case takes "US" from the registry, since those bytes hold no VR.
  nuv_dicom_impl::RequireDDERegistry();
  const struct {
    TransferSyntaxKind kind;
    TanTag tag;
    TanVR vr;
    const char* value;
    const char* wire;
  } cases[] = {
      {kImplicitLittle, tags::kRows, "US", "0002", "2800 1000 02000000 0002"},
      {kExplicitBig, tags::kItemDelimiter, "no", "", "FFFE E00D 00000000"},
      {kExplicitLittle, tags::kModality, "CS", "'CT'", "0800 6000 'CS' 0200 'CT'"},
      {kExplicitBig, tags::kRows, "US", "0002", "0028 0010 'US' 0002 0200"},
      {kExplicitLittle, tags::kPixelData, "OW", "01020304", "E07F 1000 'OW' 0000 04000000 01020304"},
      {kExplicitBig, tags::kPixelData, "OW", "01020304", "7FE0 0010 'OW' 0000 00000004 02010403"},
  };
  // In the big-endian OW case the swap works within 16-bit words: 01 02 03 04 becomes 02 01 04 03.
  for (const auto& c : cases) {
    SCOPED_TRACE(c.wire);
    const auto element = Make(c.kind, c.tag, c.vr, c.value);
    Blob exported(element->EncodedLength());
    element->ExportToBuffer(exported.data());
    EXPECT_EQ(exported, Wire(c.wire));
    std::ostringstream stream;
    element->WriteToStream(stream);
    EXPECT_EQ(stream.str(), platform::AsChars(exported));

    const auto header = TanDDEHeader::ReadFromBuffer(exported, EncodingOf(c.kind));
    EXPECT_TRUE(header.valid && header.tag == c.tag && header.vr == c.vr &&
                header.length == element->Length());
    exported.resize(element->HeaderSize() - 1);
    EXPECT_FALSE(TanDDEHeader::ReadFromBuffer(exported, EncodingOf(c.kind)).valid);
  }
}

TEST(Element, AValueTooLongForTheShortFormIsWrittenAsLittleEndianUN) {
  const auto item = Make(kExplicitBig, tags::kItem, "no");
  item->AsItem()->Append(Make(kExplicitBig, 0x0028'3006, "US"));
  iDDE& table = item->AsItem()->At(0);
  // 32767 numbers make 65534 bytes, the longest even length that the 16-bit field can hold, behind
  // an 8-byte header.
  for (int i = 0; i < 32767; ++i) table.PushUShort(0x0102);
  EXPECT_EQ(item->Length(), 8 + 65534u);
  // One more makes 65536 bytes, so the item gains 6: 2 for the number and 4 because the header
  // grows to 12.
  table.PushUShort(0x0102);
  EXPECT_EQ(item->Length(), 12 + 65536u);
  // The first 14 bytes are the header and one number. Tag and length stay big-endian, while 0102h
  // is written low byte first.
  EXPECT_EQ(ToBlob(platform::Bytes(Encoded(table)).first(14)), Wire("0028 3006 'UN' 0000 00010000 0201"));
}

TEST(Element, LengthsClimbThroughItemsAndSequences) {
  const auto sequence = Make(kExplicitLittle, 0x0008'1140, "SQ");
  sequence->AsSequence()->Append(Make(kExplicitLittle, tags::kItem, "no"));
  TanDDESet& item = *TanItems(sequence->AsSequence()).Item(0);
  item.Insert(Make(kExplicitLittle, tags::kModality, "CS", "'CT'"));
  // 8 for the item header, 8 for the element header and 2 for the text; the six letters below make
  // it 22.
  EXPECT_EQ(sequence->Length(), 18u);
  item.At(0).SetText("RTDOSE");
  EXPECT_EQ(sequence->Length(), 22u);

  const auto removed = item.RemoveAt(0);
  // Once removed, the element must not pass its changes on: the sequence keeps just the 8 bytes of
  // the empty item.
  removed->SetText("no longer counted");
  EXPECT_EQ(sequence->Length(), 8u);

  sequence->MakeLengthUndefined();
  // `Insert` places the new item ahead of the delimiter, as the bytes below show, and `Count`
  // leaves the delimiter out.
  sequence->AsSequence()->Insert(Make(kExplicitLittle, tags::kItem, "no"));
  EXPECT_EQ(sequence->LengthText(), "FFFFFFFFh");
  EXPECT_EQ(TanItems(sequence->AsSequence()).Count(), 2);
  EXPECT_EQ(Encoded(*sequence), Wire("0800 4011 'SQ' 0000 FFFFFFFF  FEFF00E0 00000000  FEFF00E0 00000000"
                                     "FEFFDDE0 00000000"));
  sequence->AsSequence()->Clear();
  EXPECT_EQ(sequence->LengthText(), "0");
}

TEST(Element, DcmdumpReadsANestedDataSetInEveryEncoding) {
  const ScratchFolder folder;
  for (const auto& [kind, option] :
       {std::pair{kImplicitLittle, "-ti"}, {kExplicitLittle, "-te"}, {kExplicitBig, "-tb"}}) {
    auto inner = Make(kind, 0x0040'A730, "SQ");
    inner->AsSequence()->Append(Make(kind, tags::kItem, "no"));
    inner->AsSequence()->At(0).AsItem()->Append(Make(kind, 0x0040'A161, "FD", "000000000000F83F"));
    auto item = Make(kind, tags::kItem, "no");
    item->MakeLengthUndefined();
    item->AsItem()->Insert(std::move(inner));
    // This later (0010,0010) must still come out before (0040,A730), since `Insert` sorts by tag.
    item->AsItem()->Insert(Make(kind, 0x0010'0010, "PN", "'Doe^Joe'"));
    EXPECT_EQ(TanTags(item->AsItem()).Count(), 2);
    auto outer = Make(kind, 0x0008'1140, "SQ");
    outer->MakeLengthUndefined();
    outer->AsSequence()->Insert(std::move(item));
    TanDDEItemValue data_set;
    data_set.Insert(Make(kind, tags::kRows, "US", "0002"));
    data_set.Insert(std::move(outer));

    const std::string path = folder.Write("set", platform::AsChars(Encoded(data_set)));
    // The `sed` script removes comment lines, empty lines, delimiters and trailing remarks, so
    // that one expected text serves all three encodings.
    EXPECT_EQ(OutputOf("dcmdump -f " + std::string(option) + " " + path +
                       " 2>&1 | sed -E '/^#|^$|Delimitation/d; s/ +#  .*| +# u.*| \\((Seq|Item).*//'"),
              "(0008,1140) SQ\n"
              "  (fffe,e000) na\n"
              "    (0010,0010) PN [Doe^Joe]\n"
              "    (0040,a730) SQ\n"
              "      (fffe,e000) na\n"
              "        (0040,a161) FD 1.5\n"
              "(0028,0010) US 512\n")
        << option;
  }
}

}  // namespace
}  // namespace NUV_dicom
