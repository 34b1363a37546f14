/*
 * Checks that the readers of a file object agree with each other and with the bytes they were
 * given, from a file, a stream, memory or an image. The input is either a sample file or a short
 * text that Wire turns into bytes, bare digits being hex and quoted parts characters. Results are
 * judged by message and name, and by encoding or dumping the data sets again. Several tests use
 * one object for read after read, so they also rely on each reader emptying it first.
 */
#include "file/dicom_file.h"

#include <gmock/gmock.h>

#include "tests/dump.h"
#include "tests/scratch_folder.h"
#include "tests/wire.h"

namespace NUV_dicom {
namespace {

// 256 hex digits make the 128 zero bytes before the prefix, 132 bytes in all.
const std::string kPreamble = std::string(256, '0') + "'DICM'";
// Adds the transfer syntax: 8 bytes of header and 0x14 = 20 of value, which are the 19 characters
// of the UID and a zero to make the length even. Content appended to this starts at byte 160.
const std::string kExplicit = kPreamble + "0200 1000 'UI' 1400 '1.2.840.10008.1.2.1' 00";

TEST(DicomFile, EveryReaderGivesTheSameAndWritesBackTheFilesBytes) {
  for (const char* name : {"CT_small.dcm", "MR_small_bigendian.dcm", "rtplan.dcm", "SC_rgb_rle_2frame.dcm",
                           "waveform_ecg.dcm"}) {
    SCOPED_TRACE(name);
    const Blob bytes = Sample(name);
    std::istringstream stream = StreamOf(bytes);
    TanDicomFileObject file;
    // The name has to follow the latest read, so the path of the read before must be gone after
    // one from memory or a stream.
    const auto check = [&](const std::string& message, const std::string& file_name) {
      EXPECT_EQ(message, "");
      EXPECT_EQ(file.GetFileName(), file_name);
      Blob written = ToBlob(file.GetPreamble().bytes);
      for (const Blob& part : {Encoded(file.GetMetaGroup()), Encoded(file.GetContent())}) {
        written.insert(written.end(), part.begin(), part.end());
      }
      EXPECT_TRUE(written == bytes);
    };
    const std::string path = SamplePath(name);
    check(file.ReadFromFile(path), path);
    check(file.ReadFromMemory(bytes), "");
    check(file.ReadWholeFile(path), path);
    check(file.ReadFromStream(stream), "");
    check(file.ReadFromFileImage(path, /*use_virtual_memory=*/false), path);
  }
}

TEST(DicomFile, NotesWhereThePixelDataIs) {
  for (const char* name :
       {"MR_small_implicit.dcm", "MR_small_bigendian.dcm", "ExplVR_BigEnd.dcm", "MR_small_RLE.dcm"}) {
    SCOPED_TRACE(name);
    TanDicomFileObject whole, part, streamed;
    std::istringstream stream = StreamOf(Sample(name));
    ASSERT_EQ(whole.ReadFromFile(SamplePath(name)) + part.ReadFromFileUpToPixelData(SamplePath(name)) +
                  streamed.ReadFromStreamUpToPixelData(stream),
              "");
    EXPECT_FALSE(part.GetContent().Find(tags::kPixelData) || streamed.GetContent().Find(tags::kPixelData));
    const Blob element = Encoded(*whole.GetContent().Find(tags::kPixelData));
    for (const auto& at :
         {whole.GetPixelDataLocation(), part.GetPixelDataLocation(), streamed.GetPixelDataLocation()}) {
      ASSERT_TRUE(at);
      EXPECT_TRUE(ToBlob(platform::Bytes(Sample(name)).subspan(at->tag_position, element.size())) == element);
      EXPECT_EQ(at->length, whole.GetContent().Find(tags::kPixelData)->Length());
    }
  }
  TanDicomFileObject file;
  // An element of the same group stands before the pixel data and has to be passed over. It takes
  // 12 + 8 bytes from 160 on, so the pixel data's tag is at 180 and its value, behind a header of
  // 12, at 192. The 0x1000 bytes of value aren't there and aren't needed to find the place.
  file.ReadFromMemoryUpToPixelData(
      Wire(kExplicit + "E07F 0100 'OV' 0000 08000000 0000000000000000  E07F 1000 'OW' 0000 00100000"));
  EXPECT_EQ(file.GetPixelDataLocation().value().value_position, 192u);
}

TEST(DicomFile, EachKindOfReaderHasItsOwnWords) {
  const ScratchFolder folder;
  const std::string f = '"' + folder.Path("f") + '"';
  // `=` stands for the words of `from_stream`, which ReadFromFile uses too. Only the image reader
  // names the file. An empty file never becomes an image, so there the message is about opening
  // it.
  const struct {
    std::string wire, from_stream, from_memory, from_image;
  } cases[] = {
      {std::string(256, '0') + "'dicm'", "Preamble does not correspond with DICOM 3.0.", "=",
       "Preamble of the file " + f + " does not correspond with DICOM 3.0."},
      {kPreamble + "0200 1000 0000 0000 00000000", "Unable to read a header (Unable to make DDE[0002,0010]).",
       "=", "Unable to read a header of the file " + f + " (Unable to make DDE[0002,0010])."},
      {kPreamble, "Transfer Syntax UID is not presented.", "=",
       "Transfer Syntax UID is not presented for the file " + f + " ."},
      {kPreamble + "0200 1000 'UI' 0400 '1.2' 00", "Unsupported representation type (1.2).",
       "Unsupported representation type (1.2) .",
       "The file " + f + " has an unsupported representation type (1.2) ."},
      {kExplicit + "0800 6000 0000 0000 00000000",
       "Unable to read a content (Unable to make DDE[0008,0060]).", "=",
       "Unable to read a content of the file " + f + " (Unable to make DDE[0008,0060])."},
      {"", "Preamble does not correspond with DICOM 3.0.", "=", "Unable to open the file " + f + " to read."},
      {kExplicit, "", "=", ""},
  };
  for (const auto& c : cases) {
    const std::string path = folder.Write("f", platform::AsChars(Wire(c.wire)));
    TanDicomFileObject file;
    EXPECT_EQ(file.ReadFromFile(path), c.from_stream);
    EXPECT_EQ(file.ReadFromMemory(Wire(c.wire)), c.from_memory == "=" ? c.from_stream : c.from_memory);
    EXPECT_EQ(file.ReadWholeFile(path), c.from_image);
  }
  std::istringstream failed;
  // eofbit alone leaves fail() false, so the reader has to notice more than a failed stream.
  failed.setstate(std::ios::eofbit);
  EXPECT_EQ(TanDicomFileObject().ReadFromStream(failed), "Input stream is not good.");
}

TEST(DicomFile, AFailedReadEmptiesTheObjectAndKeepsItsName) {
  TanDicomFileObject file;
  file.ReadFromFile(SamplePath("MR_small_bigendian.dcm"));
  EXPECT_EQ(file.GetContent().Count(), 72);
  EXPECT_EQ(file.GetModality(), "MR");
  EXPECT_EQ(file.ReadWholeFile("/missing"), "No such file or directory (/missing).");
  EXPECT_FALSE(file.HasContent() || file.GetPixelDataLocation());
  EXPECT_EQ(file.GetFileName(), SamplePath("MR_small_bigendian.dcm"));
}

TEST(DicomFile, ReadsOnlyTheMetaGroupWhenAskedTo) {
  TanDicomFileObject file;
  std::optional<FileImage> image;
  EXPECT_EQ(file.ReadHeaderFromFileImage(SamplePath("JPEG2000.dcm"), true, image), "");
  EXPECT_TRUE(file.GetMetaGroup().Find(tags::kTransferSyntaxUID) && !file.HasContent());
  EXPECT_EQ(ToBlob(image.value().bytes()), Sample("JPEG2000.dcm"));
  EXPECT_EQ(file.ReadHeaderFromMemory(image->bytes()), "");
  EXPECT_TRUE(file.GetMetaGroup().Find(tags::kTransferSyntaxUID) && !file.HasContent());
  // The image held until now is replaced, and the limit still leaves room for the whole meta
  // group.
  EXPECT_EQ(file.ReadHeaderFromFileImage(SamplePath("JPEG2000.dcm"), false, image, 1000), "");
  EXPECT_EQ(image.value().bytes().size(), 1000);
  EXPECT_NE(file.ReadHeaderFromFileImage(SamplePath("no_meta.dcm"), false, image), "");
  EXPECT_FALSE(image);
}

TEST(DicomFile, KeepsItsElementsInAVectorThatGrows) {
  std::vector<TanDicomFileObject> files(1);
  ASSERT_EQ(files[0].ReadFromFile(SamplePath("CT_small.dcm")), "");
  const iDDE* pixel_data = files[0].GetContent().Find(tags::kPixelData);
  // One more than the capacity forces a reallocation. The vector moves its objects because their
  // move constructor is noexcept; copying would make new elements and leave `pixel_data` dangling.
  files.resize(files.capacity() + 1);
  EXPECT_EQ(files[0].GetContent().Find(tags::kPixelData), pixel_data);
}

TEST(DicomFile, RefusesFourGibibytes) {
  const ScratchFolder folder;
  const std::string path = folder.Write("huge", platform::AsChars(Sample("CT_small.dcm")));
  // 2^32 bytes are one more than kMaxObjectSize. The start is still that of a readable file, so
  // only the size can be the reason to refuse.
  std::filesystem::resize_file(path, std::uint64_t{1} << 32);
  EXPECT_THAT(TanDicomFileObject().ReadFromFileUpToPixelData(path), testing::HasSubstr("4 GiB"));
  EXPECT_THAT(TanDicomFileObject().ReadWholeFile(path), testing::HasSubstr("too large"));
}

TEST(DicomFile, ACutFileIsRefusedUnlessItEndsBetweenElements) {
  for (const char* name : {"rtplan.dcm", "reportsi.dcm", "rtdose_expb_1frame.dcm", "UN_sequence.dcm",
                           "SC_rgb_rle_2frame.dcm", "SC_rgb_small_odd_jpeg.dcm"}) {
    const Blob bytes = Sample(name);
    TanDicomFileObject file;
    ASSERT_EQ(file.ReadFromMemory(bytes), "");
    const std::string whole = Dump(file.GetContent());
    for (std::size_t size = 0; size < bytes.size(); ++size) {
      const Blob cut(bytes.begin(), bytes.begin() + size);
      std::istringstream stream = StreamOf(cut);
      const bool read = file.ReadFromStream(stream).empty();
      ASSERT_EQ(file.ReadFromMemory(cut).empty(), read) << name << " cut at " << size;
      if (!read) continue;
      const std::string part = Dump(file.GetContent());
      // An accepted cut may only have lost whole elements: its dump is a prefix of the full one,
      // and the next character opens another element. If nothing were missing, that character
      // would be the terminating zero and the check would fail.
      ASSERT_TRUE(whole.starts_with(part) && whole[part.size()] == '(') << name << " cut at " << size;
    }
  }
}

TEST(DicomFile, ACopyHasTheSourcesSyntaxAndElementsOfItsOwn) {
  for (const char* name : {"MR_small_bigendian.dcm", "rtplan.dcm", "SC_rgb_jpeg_dcmtk.dcm"}) {
    SCOPED_TRACE(name);
    auto source = std::make_unique<TanDicomFileObject>();
    source->ReadFromFile(SamplePath(name));
    const TanDicomFileObject copy = *source;
    EXPECT_EQ(copy.GetTransferSyntaxUID(), source->GetTransferSyntaxUID());
    EXPECT_EQ(copy.GetFileName(), SamplePath(name));
    EXPECT_EQ(Encoded(copy.GetMetaGroup()), Encoded(source->GetMetaGroup()));
    const Blob content = Encoded(source->GetContent());
    // The copy is encoded only after its source is gone, so it can't lean on the source's
    // elements.
    source.reset();
    EXPECT_TRUE(Encoded(copy.GetContent()) == content);
  }
}

TEST(DicomFile, ACopyIsNeverHalfFilled) {
  TanDicomFileObject cut, unconvertible;
  cut.ReadFromFile(SamplePath("rtplan_truncated.dcm"));
  ASSERT_EQ(
      unconvertible.ReadFromMemory(Wire(kExplicit + "0800 6000 'CS' 0000  E07F 1000 'OB' 0000 FFFFFFFF")),
      "");
  // The second source was read without a message, though its pixel data has an undefined length
  // and nothing behind it. Only the conversion fails, and the element before the pixel data must
  // not stay behind in the copy.
  for (const TanDicomFileObject& copy : {TanDicomFileObject(cut), TanDicomFileObject(unconvertible)}) {
    EXPECT_TRUE(copy.GetMetaGroup().IsEmpty() && copy.GetContent().IsEmpty());
    EXPECT_NE(copy.GetMessage(), "");
  }
}

}  // namespace
}  // namespace NUV_dicom
