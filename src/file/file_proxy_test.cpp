/*
 * Runs the local proxy and the broker proxy against a scratch folder that plays the broker's
 * store. It covers how names are shared out between the two, what each failure answers, and how
 * much of an object is fetched to describe it. The last tests swap the process's proxy while
 * threads read, and read while the process exits.
 */
#include "file/file_proxy.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <thread>

#include "dataset/factories.h"
#include "file/broker_proxy.h"
#include "tests/dump.h"
#include "tests/scratch_folder.h"
#include "tests/wire.h"

namespace NUV_dicom {
namespace {

class Proxies : public testing::Test {
 protected:
  Proxies() {
    // Overwrites any earlier value, so each test's broker looks into that test's own folder.
    setenv("DICOM_ENGINE_BROKER_FOLDER", folder_.Path("objects").c_str(), 1);
    Put("ct", Sample("CT_small.dcm"));
  }

  std::string Put(const std::string& name, const Blob& bytes) {
    return folder_.Write("objects/" + name, platform::AsChars(bytes));
  }

  const ScratchFolder folder_;
  TanDicomFileObject file_;
};

// An image whose private element ends at byte `end`, with Rows behind it. `index` is a meta element.
Blob LongDescription(std::uint32_t end, const std::string& index = "") {
  Blob bytes = Wire(std::string(256, '0') + "'DICM' 0200 1000 'UI' 1400 '1.2.840.10008.1.2.1' 00" + index +
                    "0900 0110 'OB' 0000 00000000");
  // The length field is the last four bytes so far. Without an index there are 160 + 12 = 172
  // bytes, so an `end` of 1000 gives a length of 828, and the resize below adds that many zeros.
  platform::Store<std::uint32_t>(end - bytes.size(), &bytes[bytes.size() - 4]);
  bytes.resize(end);
  for (const std::uint8_t byte : Wire("2800 1000 'US' 0200 0002  E07F 1000 'OB' 0000 02000000 0102"))
    bytes.push_back(byte);
  return bytes;
}

TEST_F(Proxies, ReadRangesWholeOrNotAtAll) {
  const std::pair<ProxyPointer, std::string> cases[] = {
      {GetDICOMFileObjectProxy(), SamplePath("CT_small.dcm")}, {std::make_shared<BrokerProxy>(1, 2), "ct"}};
  for (const auto& [proxy, name] : cases) {
    Blob buffer(4);
    EXPECT_EQ(proxy->ReadRange(name, 128, buffer), kProxyOk);
    EXPECT_EQ(buffer, Wire("'DICM'"));
    EXPECT_EQ(proxy->ReadRange(name, Sample("CT_small.dcm").size() - 3, buffer), kProxyCannotRead);
    // Cut to 32 bits this offset would be 128 again, and the read would wrongly find the prefix.
    EXPECT_EQ(proxy->ReadRange(name, (std::uint64_t{1} << 32) + 128, buffer), kProxyCannotRead);
    EXPECT_EQ(proxy->ReadRange("", 0, buffer), kProxyEmptyName);
  }
}

TEST_F(Proxies, OnlyNamesWithoutADotGoToTheBrokerAndNoneLeavesItsFolder) {
  BrokerProxy proxy(1, 2);
  Put("1.2.3", Sample("CT_small.dcm"));
  folder_.Write("outside", platform::AsChars(Sample("CT_small.dcm")));
  EXPECT_EQ(proxy.ReadWhole("ct", file_), kProxyOk);
  EXPECT_EQ(file_.GetFileName(), "ct");
  EXPECT_EQ(proxy.ReadWhole("missing", file_), ENOENT);
  EXPECT_FALSE(file_.HasContent());
  // Nothing behind the last separator has a dot, so this goes to the broker, which must not find
  // the file although it exists.
  EXPECT_EQ(proxy.ReadWhole("../outside", file_), ENOENT);
  EXPECT_EQ(proxy.ReadWhole("1.2.3", file_), kProxyCannotRead);
  EXPECT_EQ(proxy.ReadWhole(folder_.Path("objects/1.2.3"), file_), kProxyOk);
}

TEST_F(Proxies, WithoutABrokerOnlyLocalFilesAreRead) {
  unsetenv("DICOM_ENGINE_BROKER_FOLDER");
  BrokerProxy proxy(1, 2);
  EXPECT_FALSE(proxy.IsConnected());
  EXPECT_EQ(proxy.ReadUpToPixelData("ct", file_), kProxyNoBroker);
  EXPECT_EQ(proxy.ReadUpToPixelData(SamplePath("CT_small.dcm"), file_), kProxyOk);
}

TEST_F(Proxies, TheBrokerGivesTheWholeDescriptionWhereverTheProbeEnds) {
  BrokerProxy proxy(1, 2);
  // A cut at 102'400 bytes would fall into the pixel data's header, into the tag of Rows, or just
  // before Rows for the three middle values.
  for (const std::uint32_t end : {1'000, 102'384, 102'398, 102'400, 200'000}) {
    Put("long", LongDescription(end));
    ASSERT_EQ(proxy.ReadUpToPixelData("long", file_), kProxyOk) << end;
    EXPECT_TRUE(file_.GetContent().Find(tags::kRows)) << end;
    // Rows takes 8 bytes of header and 2 of value, and the pixel data follows it.
    EXPECT_EQ(file_.GetPixelDataLocation().value().tag_position, end + 10);
  }
  Put("plan", Sample("rtplan.dcm"));
  EXPECT_EQ(proxy.ReadUpToPixelData("plan", file_), kProxyOk);
  EXPECT_EQ(file_.GetFileName(), "plan");
}

TEST_F(Proxies, AFrameIndexSparesTheBrokerThePixels) {
  // The value has 0x2A = 42 bytes: 28 of title, a zero, 4 fixed ones, the offset, a length of 2
  // and a last zero. The right offset is 0x20016, which is `end` plus 10 for Rows and 12 for the
  // pixel data's header.
  const auto index = [](const std::string& first_offset) {
    return "0200 0201 'OB' 0000 2A000000 'NUV_PRIVATE_PIXEL_DATA_TITLE' 00 0100 0100" + first_offset +
           "02000000 00";
  };
  BrokerProxy proxy(1, 2);
  // So large that fetching all of it would be refused.
  std::filesystem::resize_file(Put("indexed", LongDescription(0x20000, index("16000200"))),
                               std::uint64_t{1} << 32);
  EXPECT_EQ(proxy.ReadUpToPixelData("indexed", file_), kProxyOk);
  EXPECT_EQ(proxy.ReadWhole("indexed", file_), kProxyCannotRead);

  // These are 0, then 0x20000, where Rows begins, and 0x10000000, far behind the end of the file.
  // Trusting any of them would lose Rows or fail.
  for (const char* wrong : {"00000000", "00000200", "00000010"}) {
    Put("misindexed", LongDescription(0x20000, index(wrong)));
    EXPECT_EQ(proxy.ReadUpToPixelData("misindexed", file_), kProxyOk);
    EXPECT_TRUE(file_.GetContent().Find(tags::kRows)) << wrong;
  }
}

TEST_F(Proxies, AProxyCanBeReplacedWhileOthersReadThroughIt) {
  // Has to come before the readers start, since the local proxy can't find `ct`.
  ASSERT_TRUE(SetDataBrokerProxy(1, 2)->IsConnected());
  std::vector<std::jthread> readers;
  for (int i = 0; i < 4; ++i) {
    readers.emplace_back([] {
      TanDicomFileObject file;
      for (int round = 0; round < 50; ++round)
        EXPECT_EQ(GetDICOMFileObjectProxy()->ReadWhole("ct", file), kProxyOk);
    });
  }
  // A reader's temporary pointer keeps its proxy alive until ReadWhole returns. The threads are
  // joined when `readers` goes, before the fixture's folder does.
  for (int round = 0; round < 50; ++round) SetDataBrokerProxy(round, 2);
}

TEST_F(Proxies, TheBrokerGetsItsTwoValuesInOrder) {
  BrokerProxy proxy(4, 2, "TestBroker.dll");
  Blob buffer(1);
  // The result shows the 4 before the 2.
  EXPECT_EQ(proxy.ReadWhole("ct", file_), 42);
  EXPECT_EQ(proxy.ReadRange("ct", 0, buffer), 42);
}

TEST_F(Proxies, TheLocalOneCanComeBack) {
  const ProxyPointer broker = SetDataBrokerProxy(1, 2);
  EXPECT_EQ(GetCurrentDICOMFileObjectProxy(), broker);
  const ProxyPointer local = CreateLocalDICOMFileObjectProxy();
  EXPECT_EQ(GetDICOMFileObjectProxy(), local);
  // Without the broker `ct` is just a relative path, and no such file is there.
  EXPECT_EQ(local->ReadWhole("ct", file_), kProxyCannotRead);
}

bool ReadAndDecode(const char* sample) {
  TanDicomFileObject file;
  TanIOD decoded;
  return GetDICOMFileObjectProxy()->ReadWhole(SamplePath(sample), file) == kProxyOk &&
         TanIODFactory(TransferSyntaxKind::kImplicitLittle).Get()->CopySet(decoded, file.GetContent(), false);
}

TEST(ProxiesDeathTest, AThreadStillReadsWhileTheProcessExits) {
  // This style starts the program afresh for the child, so nothing that earlier tests made is
  // there when the exit handler is registered.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  static constexpr auto kRead = [] {
    for (const char* sample :
         {"rtplan.dcm", "JPEG-lossy.dcm", "SC_rgb_dcmtk_+eb+cr.dcm", "MR_small_RLE.dcm"}) {
      if (!ReadAndDecode(sample)) std::abort();
    }
  };
  const auto run = [] {
    std::atexit([] { std::thread(kRead).join(); });  // runs after the end of whatever is made later
    // Makes whatever is made on first use after the handler was registered, so that exit ends it
    // before the handler's thread reads again. A failed read aborts, and the exit code is no
    // longer 0.
    kRead();
    std::exit(0);
  };
  EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace NUV_dicom
