/*
 * Checks the registry against a fixed table, against dcmdump's reading of a sample file, and
 * through failed and repeated starts. The first two tests use the registry of the test process;
 * the last one needs a process where it hasn't started, since a running registry doesn't start
 * again or fail.
 */
#include "element/registry.h"

#include <gmock/gmock.h>

#include <thread>

#include "platform/system/program.h"
#include "tests/command.h"
#include "tests/scratch_folder.h"
#include "tests/wire.h"

namespace nuv_dicom_impl {
namespace {

using namespace NUV_dicom;
using testing::HasSubstr;

TEST(Registry, HasOneAnswerForEveryTag) {
  RequireDDERegistry();
  // The private rows mark the edges: 0009,0000 is below the creator range, 0009,00FF is its last
  // element, and 6001,3000 is an odd group beside the overlays.
  const std::pair<TanTag, const char*> cases[] = {
      {0x0010'0010, "PN Patient's Name"},       {0x0008'0001, "UL RETIRED - Length to End"},
      {0x0028'0120, "US Pixel Padding Value"},  {0x0028'3006, "OW LUT Data"},
      {0x601E'3000, "OW Overlay Data"},         {0x7FE0'0010, "OW Pixel Data"},
      {0x0008'1190, "UN Retrieve URL"},         {0xFFFE'E000, "no Item"},
      {0x1234'0000, "UL Group Length"},         {0x1234'0001, "UN Unknown Data Element"},
      {0x0009'0000, "UN Private Data Element"}, {0x0009'00FF, "LO Private Creator Data Element"},
      {0x6001'3000, "UN Private Data Element"},
  };
  for (const auto& [tag, answer] : cases) {
    const auto element = MakeElement({.tag = tag, .vr = TanDDERegistry().VR(tag)});
    EXPECT_EQ(element->VRText() + ' ' + element->Name(), answer);
    // The AND is 0xFFFF only when both are, so no tag here has either number.
    EXPECT_EQ(TanDDERegistry().AttributeA(tag) & TanDDERegistry().AttributeB(tag), 0xFFFF);
  }
}

TEST(Registry, AgreesWithDcmdumpOnAnImplicitFile) {
  RequireDDERegistry();
  std::istringstream lines(OutputOf("dcmdump " + SamplePath("rtplan.dcm")));
  int compared = 0;
  for (std::string line; std::getline(lines, line);) {
    std::uint16_t group = 0, element = 0;
    char vr[3] = {};
    // Takes lines with a tag and a VR, at any indentation, and skips items and delimiters, which
    // have no VR.
    if (std::sscanf(line.c_str(), " (%4hx,%4hx) %2s", &group, &element, vr) != 3 || group == 0xFFFE) continue;
    EXPECT_EQ(TanDDERegistry().VR(MakeTag(group, element)).Text(), vr) << line;
    ++compared;
  }
  // Without this the test would pass when dcmdump printed nothing.
  EXPECT_GT(compared, 100);
}

void FailThenStart() {
  const ScratchFolder folder;
  const std::string library = folder.Path("Catalog.dll");
  EXPECT_FALSE(InitializeDDERegistry(library, StandardDDEFilePath()));
  EXPECT_THAT(DDERegistryErrorText(), AllOf(HasSubstr("Catalog.so"), HasSubstr("No such file")));
  EXPECT_THROW(TanDDERegistry(), std::runtime_error);

  // Now the library is there, and the next failure is the dictionary's.
  std::filesystem::copy_file(platform::ProgramFolder() + "ElementCatalogComponent.so",
                             folder.Path("Catalog.so"));
  EXPECT_FALSE(InitializeDDERegistry(library, platform::Widen(folder.Write("damaged", "00100010 PN"))));
  EXPECT_THAT(DDERegistryErrorText(), HasSubstr("damaged"));

  // Four threads race for the first successful start. They are joined before `library` and
  // `folder` are destroyed, being declared after them.
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      ASSERT_TRUE(InitializeDDERegistry(library, StandardDDEFilePath()));
      EXPECT_EQ(TanDDERegistry().VR(tags::kRows).Text(), "US");
    });
  }
}

TEST(RegistryDeathTest, AFailedStartCanBeTriedAgain) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a new process, whose registry hasn't started
  // The child's failed expectations reach the parent through its exit code.
  EXPECT_EXIT((FailThenStart(), std::exit(HasFailure())), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace nuv_dicom_impl
