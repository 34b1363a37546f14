// The library as a host meets it: its exports, its objects, and how a viewer begins and ends.
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <malloc.h>
#include <poll.h>

#include <fstream>
#include <set>

#include "platform/system/memory.h"
#include "platform/system/program.h"
#include "platform/system/registry.h"
#include "tests/command.h"
#include "tests/image_files.h"
#include "tests/test_host.h"

namespace NUV_image {
namespace {

using namespace platform;
using namespace std::chrono_literals;

const std::string kCt = SAMPLE_FOLDER "/test_files/CT_small.dcm";
// The engine refuses pixels of 32 bits, which the tests of failed loads count on.
const std::string kDose32Bits = SAMPLE_FOLDER "/test_files/rtdose_1frame.dcm";

// One file named many times: each mention counts as an image of its own, so a series of 2000 needs
// no more disk space than one.
std::vector<std::string> Slices(int count) { return std::vector(count, kCt); }

// Counts threads under /proc/self/task and open files under /proc/self/fd. The latter includes the
// descriptor that the listing itself opens, which cancels out when two counts are compared.
std::ptrdiff_t EntriesOf(const char* folder) {
  return std::distance(std::filesystem::directory_iterator(folder), {});
}

// A thread that has been joined may be listed for a moment longer.
bool ThreadsFallTo(std::ptrdiff_t count) {
  // The deadline turns a thread that never ends into a failed test instead of a hang; the count
  // taken after the loop decides.
  const auto end = std::chrono::steady_clock::now() + 10s;
  while (EntriesOf("/proc/self/task") > count && std::chrono::steady_clock::now() < end)
    std::this_thread::yield();
  return EntriesOf("/proc/self/task") <= count;
}

// Less than a round would take that gives nothing back. Sanitizers keep room for what was there.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr std::int64_t kGrowth = 1 << 30;
#else
constexpr std::int64_t kGrowth = 1 << 20;
#endif

// The first number in statm is the size of the whole address space in pages, whether or not they
// are in memory. At 4096 bytes a page, 256 pages make 1 MiB.
std::int64_t AddressSpace() {
  std::int64_t pages = 0;
  std::ifstream("/proc/self/statm") >> pages;
  return pages * static_cast<std::int64_t>(PageSize());
}

// First of all, while this thread has never used the library.
TEST(UnloadedLibrary, IsGoneAndCanComeAgain) {
  constexpr int kRounds = 12;
  std::int64_t before = 0;
  for (int round = 0; round < kRounds; ++round) {
    // The first six rounds let caches and allocator arenas reach their size; only growth over the
    // last six counts.
    if (round == kRounds / 2) before = AddressSpace();
    // The system keeps it for as long as a thread lives that has loaded images.
    std::optional<Library> library(std::in_place, kEngineLibrary);
    std::thread([] {
      TestHost host;
      ASSERT_TRUE(host.Load(Slices(2)) && host.Attach());
      host.Barrier();
    }).join();
    // Only after the join, since a living thread that has loaded images would keep the library in
    // memory.
    library.reset();
    // RTLD_NOLOAD loads nothing and answers a handle only if the library is still there, so null
    // proves that it has gone.
    EXPECT_EQ(dlopen((ProgramFolder() + kEngineLibrary).c_str(), RTLD_NOW | RTLD_NOLOAD), nullptr);
  }
  EXPECT_LT(AddressSpace() - before, kGrowth);
}

// Each test loads the library anew. The locals of a test's body end before these members do, so
// hosts and engines are released while the library's code is still there.
class EngineLibrary : public testing::Test {
 protected:
  // Fits only exports that take no arguments and answer a Result.
  Result Call(const char* name) { return reinterpret_cast<Result (*)()>(library_.Find(name))(); }
  Result GetFactory(const Guid& class_id, const Guid& interface_id, void** out) {
    return reinterpret_cast<GetClassObject*>(library_.Find("DllGetClassObject"))(class_id, interface_id, out);
  }

  const Library library_{kEngineLibrary};
  const ScratchFolder folder_;
};

TEST_F(EngineLibrary, ExportsFiveFunctionsAndNothingElse) {
  // nm sorts by name, so the expected list is alphabetical.
  EXPECT_EQ(OutputOf("nm --dynamic --defined-only --just-symbols " + ProgramFolder() + kEngineLibrary),
            "DllCanUnloadNow\nDllGetClassObject\nDllRegisterServer\nDllSetDataBroker\nDllUnregisterServer\n");
}

TEST_F(EngineLibrary, MakesOnlyItsOwnClassAndStaysWhileItIsUsed) {
  // Starts as something other than null, to show that a failed call clears it.
  void* out = this;
  EXPECT_EQ(GetFactory(IID_IUnknown, IID_IClassFactory, &out), CLASS_E_CLASSNOTAVAILABLE);
  // Checks for null and sets the marker again for the next call.
  EXPECT_EQ(std::exchange(out, this), nullptr);
  EXPECT_EQ(GetFactory(CLSID_ImageProcessing, IID_IImageProcessing, &out), E_NOINTERFACE);
  EXPECT_EQ(out, nullptr);

  ComPtr<IClassFactory> factory;
  ASSERT_EQ(GetFactory(CLSID_ImageProcessing, IID_IClassFactory, factory.Out()), S_OK);
  EXPECT_EQ(factory->CreateInstance(factory.get(), IID_IImageProcessing, &out), CLASS_E_NOAGGREGATION);
  EXPECT_EQ(factory->CreateInstance(nullptr, IID_IClassFactory, &out), E_NOINTERFACE);
  // A factory in use doesn't hold the library, and an unlock without a lock must not count. If it
  // counted as -1, the lock further down would only bring the total back to 0, and the library
  // would seem free to go.
  factory->LockServer(false);
  EXPECT_EQ(Call("DllCanUnloadNow"), S_OK);

  ComPtr<IImageProcessing> engine;
  ASSERT_EQ(factory->CreateInstance(nullptr, IID_IImageProcessing, engine.Out()), S_OK);
  EXPECT_EQ(Call("DllCanUnloadNow"), S_FALSE);
  // Locked while the engine still lives and the engine released after that, so the next answer
  // depends on the lock alone.
  factory->LockServer(true);
  engine = {};
  EXPECT_EQ(Call("DllCanUnloadNow"), S_FALSE);
  factory->LockServer(false);
  EXPECT_EQ(Call("DllCanUnloadNow"), S_OK);
}

TEST_F(EngineLibrary, RegistersSoThatAHostFindsIt) {
  // Sends the registry to a file in the scratch folder before the first call, so that the test
  // leaves the user's own entries alone.
  setenv(registry::kFileSetting, folder_.Path("registry").c_str(), true);
  // Taking away what isn't there counts as success.
  EXPECT_EQ(Call("DllUnregisterServer"), S_OK);
  ASSERT_EQ(Call("DllRegisterServer"), S_OK);

  const std::string id = "{6B1D52C4-93E7-4F0A-A53C-218E70D94B16}", key = "CLSID\\" + id;
  // Each row is a key, a value's name and its content. The class leads to both program IDs and
  // each of them leads back to the class, so a host may start from any of the three.
  const std::string entries[][3] = {
      {key, "", "NUV Image Processing"},
      {key + "\\InprocServer32", "", ProgramFolder() + kEngineLibrary},
      {key + "\\InprocServer32", "ThreadingModel", "Apartment"},
      {key + "\\ProgID", "", "NUVImageProcessing.1"},
      {key + "\\VersionIndependentProgID", "", "NUVImageProcessing"},
      {"NUVImageProcessing", "", "NUV Image Processing"},
      {"NUVImageProcessing\\CLSID", "", id},
      {"NUVImageProcessing\\CurVer", "", "NUVImageProcessing.1"},
      {"NUVImageProcessing.1", "", "NUV Image Processing"},
      {"NUVImageProcessing.1\\CLSID", "", id},
  };
  for (const auto& [path, name, value] : entries) EXPECT_EQ(registry::GetValue(path, name), value) << path;
  // Goes the host's way: takes the library's path from the registry and makes an engine from it.
  const nuv_com::com_client<IImageProcessing> found(registry::GetValue(key + "\\InprocServer32").value_or(""),
                                                    CLSID_ImageProcessing);
  EXPECT_TRUE(found.IsCreated());

  EXPECT_EQ(Call("DllUnregisterServer"), S_OK);
  for (const auto& [path, name, value] : entries)
    EXPECT_EQ(registry::GetValue(path, name), std::nullopt) << path;

  // A plain file stands where the path needs a folder, so nobody can write this registry, whatever
  // their rights.
  setenv(registry::kFileSetting, (folder_.Write("no folder", "") + "/registry").c_str(), true);
  EXPECT_EQ(Call("DllRegisterServer"), MakeResult(0x80040201));
  unsetenv(registry::kFileSetting);
}

TEST_F(EngineLibrary, AnswersBeforeAnythingIsLoaded) {
  TestHost host;
  IImageProcessing& engine = *host.engine.get();
  EXPECT_THAT((std::array{engine.IsOpen(), engine.IsImageMode(), engine.IsMPRMode(), engine.GetImageCount(),
                          engine.GetSharedValue1(), engine.GetSharedValue2(), engine.GetSharedValue3()}),
              testing::ElementsAre(0, 1, 0, 0, 1, 1, 0));
  EXPECT_EQ(engine.GetViewerWindow(), 0);
  EXPECT_EQ(engine.GetImageSpacing(), 0);
  EXPECT_STREQ(engine.GetLastErrorText(), "");
  // A palette record without any data is accepted even with no viewer open.
  const CopyData palette{MessageNumber(Record::kPalette).value, {}};
  EXPECT_EQ(engine.HandleCopyData(WM_COPYDATA, 0, &palette), 1);
  EXPECT_EQ(engine.Close(), 1);
}

TEST_F(EngineLibrary, TellsOfItsImages) {
  // The slices differ only in position. Their rows run along x and their columns along y, so the
  // series is stacked along z.
  const auto slice = [&](const char* name, const char* position) {
    return WriteDicomFile(
        folder_, name,
        GreyImage(2, 2, "1\\2\\3\\4") +
            Attributes{{0x0020'0032, position}, {0x0020'0037, "1\\0\\0\\0\\1\\0"}, {0x0028'0030, "1\\1"}});
  };
  TestHost host;
  ASSERT_TRUE(host.Load({slice("first", "0\\0\\1"), slice("second", "0\\0\\3.5")}));
  host.AwaitAllImages();
  IImageProcessing& engine = *host.engine.get();
  EXPECT_EQ(engine.GetViewerWindow(), host.window.handle());
  // The distance between z = 1 and z = 3.5.
  EXPECT_EQ(engine.GetImageSpacing(), 2.5);
  EXPECT_EQ(engine.GetImageObjectValue(1), 1);
  EXPECT_EQ(engine.GetPresentationStateCount(1), 1);
  EXPECT_NE(engine.GetPresentationStateLabel(1, 0), nullptr);

  // The nearest numbers outside the valid 0 and 1, one on each side.
  for (const std::int32_t outside : {-1, 2}) {
    EXPECT_EQ(engine.GetPresentationStateCount(outside), 0);
    EXPECT_EQ(engine.GetActivePresentationState(outside), -1);
    EXPECT_EQ(engine.GetImageObjectValue(outside), 0);
    EXPECT_EQ(engine.GetImageRealValue(outside), 0);
    // Tries the bad number first as the image, then as a state of an image that exists.
    for (const auto& [image, state] : {std::pair(outside, 0), std::pair(0, outside)}) {
      EXPECT_EQ(engine.SelectPresentationState(image, state), 0);
      EXPECT_EQ(engine.GetPresentationStateLabel(image, state), nullptr);
    }
  }

  EXPECT_TRUE(engine.Close());
  // Closing ends the viewer but keeps the series, which can then be opened again without a load.
  EXPECT_EQ(engine.GetImageCount(), 2);
  // A font is required, while a window is not.
  EXPECT_FALSE(engine.Open(host.window.handle(), 0, 1, 1));
  EXPECT_TRUE(engine.Open(0, host.font, 1, 1));
}

TEST_F(EngineLibrary, RefusesWhatItCannotShow) {
  const char* const files[] = {kCt.c_str()};
  const char* const no_name[] = {nullptr};
  const std::int32_t frames[] = {0};
  TestHost host;
  // The names and frame numbers are `auto` so that a case can pass a plain nullptr. Apart from the
  // first three, each case spoils one argument of a call that would otherwise do.
  const auto load = [&](auto names, int count, int states, auto numbers, int number_count, FontHandle font) {
    return host.engine->LoadImageSet(nullptr, names, count, nullptr, states, numbers, number_count,
                                     host.window.handle(), font, 1, 1);
  };
  const std::pair<const char*, std::function<bool()>> cases[] = {
      {"32 bits", [&] { return host.Load({kDose32Bits}); }},
      {"no such file", [&] { return host.Load({folder_.Path("missing")}); }},
      {"no files", [&] { return host.Load({}); }},
      {"null files", [&] { return load(nullptr, 1, 0, frames, 1, host.font); }},
      {"null name", [&] { return load(no_name, 1, 0, frames, 1, host.font); }},
      {"null states", [&] { return load(files, 1, 1, frames, 1, host.font); }},
      {"null frames", [&] { return load(files, 1, 0, nullptr, 1, host.font); }},
      {"no frames", [&] { return load(files, 1, 0, frames, 0, host.font); }},
      {"no font", [&] { return load(files, 1, 0, frames, 1, 0); }},
  };
  for (const auto& [name, attempt] : cases) {
    SCOPED_TRACE(name);
    // Each case starts from a viewer that shows a series, so there is a picture which the failed
    // load may keep or clear.
    ASSERT_TRUE(host.Load(Slices(3)) && host.Attach());
    host.Barrier();
    EXPECT_FALSE(attempt());
    const Bitmap picture = *ReadWindow(host.window.handle());
    const bool is_blank = std::ranges::all_of(picture.bytes(), [](std::uint8_t byte) { return byte == 0; });
    // A refused load may leave the old viewer open or close it, but the window must agree: a
    // picture while it is open, black once it is closed.
    EXPECT_NE(is_blank, static_cast<bool>(host.engine->IsOpen()));
  }
  // The last case may have left a viewer open; after this refusal none may be.
  EXPECT_FALSE(host.Load({kDose32Bits}) || host.engine->IsOpen());
}

constexpr int kFloodRounds = 2000;

void Flood(TestHost& host) {
  host.Attach();
  for (int i = 0; i < kFloodRounds; ++i) {
    // The columns go through 1, 2, 3 and 4, so no round asks for the layout that the round before
    // has set.
    host.Post(Command::kSetLayout, 0, PackWords(1 + i % 4, 3));
    host.Post(Command::kTurnRight);
    host.Post(Command::kListStates);
    host.Post(Command::kExportView, 0, host.window.handle());
  }
  // Until the engine is in the midst of it.
  while (host.engine->GetSharedValue1() == 1) PumpMessages(1ms);
}

// Answers only once the engine is in MPR mode. The wait pumps messages, so those for the host's
// window are handled meanwhile.
void BeginProjecting(TestHost& host) {
  host.AwaitAllImages();
  host.Post(Command::kOpenNavigation, 0, host.window.handle());
  host.Post(Command::kMprMode, 0, 1);
  while (!host.engine->IsMPRMode()) PumpMessages(1ms);
}

TEST_F(EngineLibrary, ClosesAtOnceWhateverItIsDoing) {
  // Each function brings the engine into the midst of something and returns without waiting for
  // its end.
  const std::pair<const char*, void (*)(TestHost&)> cases[] = {
      {"loading", [](TestHost&) {}},
      {"attaching", [](TestHost& host) { host.Attach(); }},
      {"loading is held", [](TestHost& host) { host.Post(Command::kHoldLoading), host.Attach(); }},
      {"flooded", Flood},
      {"entering MPR",
       [](TestHost& host) { host.Post(Command::kHoldLoading), host.Post(Command::kMprMode, 0, 1); }},
      {"projecting", BeginProjecting},
  };
  for (const auto& [name, begin] : cases) {
    SCOPED_TRACE(name);
    int views_exported = 0;
    TestHost host({1024, 768}, [&](const Message& message) {
      // The kind of message is tested first, because only WM_COPYDATA carries a record that can be
      // read.
      views_exported +=
          message.Is(WM_COPYDATA) && CopyData::Of(message).kind == MessageNumber(Record::kView).value;
      return 0;
    });
    ASSERT_TRUE(host.Load(Slices(2000)));
    begin(host);
    // The barrier goes in behind all other work, and the engine writes to this variable through
    // its address. Close must therefore settle the barrier before the variable ends, even if it
    // drops the work ahead of it; otherwise a waiting host would hang.
    std::atomic<std::int32_t> waiting = 1;
    host.Post(Command::kBarrier, 0, reinterpret_cast<LParam>(&waiting));

    EXPECT_TRUE(host.engine->Close());  // it gives up on threads that wait for each other
    // The flood asks for 2000 views. Fewer than 1000 shows that Close threw work away instead of
    // finishing it.
    EXPECT_LT(views_exported, kFloodRounds / 2);
    EXPECT_EQ(waiting, 0);
  }
}

// Sends this thread a record, which it gets when it waits.
class Sender {
 public:
  // Returns with the record in this thread's queue but not yet handled. `on_record` then runs
  // inside the next call that handles messages, which is how a test gets to act in the middle of
  // an engine's call.
  explicit Sender(std::function<void()> on_record)
      : host_({130, 130}, [=, this](const Message& message) {
          is_loaded_ |= message.Is(Notice::kProgress);
          if (message.Is(WM_COPYDATA)) on_record();
          return 0;
        }) {
    EXPECT_TRUE(host_.Load(Slices(1)));
    while (!is_loaded_) PumpMessages(10ms);
    host_.Post(Command::kSendLens, 0, host_.window.handle());
    // Waits on the queue's descriptor without taking anything out; pumping here would run
    // `on_record` too early.
    pollfd sent{QueueDescriptor(), POLLIN, 0};
    EXPECT_EQ(poll(&sent, 1, -1), 1);
  }

 private:
  // Must stand before host_, whose callback writes to it: so it is set up before the first message
  // can come and lasts until the host has gone.
  bool is_loaded_ = false;
  TestHost host_;
};

TEST_F(EngineLibrary, RefusesToChangeAViewerWithinAnotherChange) {
  const std::pair<const char*, std::function<bool(TestHost&)>> changes[] = {
      {"load", [](TestHost& host) { return host.Load(Slices(5)); }},
      {"open", [](TestHost& host) { return host.Open(); }},
      {"close", [](TestHost& host) { return host.engine->Close(); }},
  };
  // Tries all nine pairs of an outer change and one that a record starts within it.
  for (const auto& [name, change] : changes) {
    for (const auto& [name_within, change_within] : changes) {
      SCOPED_TRACE(std::string(name_within) + " within " + name);
      TestHost host;
      ASSERT_TRUE(host.Load(Slices(5)));
      if (name != std::string("close")) host.engine->Close();  // or the record would arrive within that
      // Empty until the record has arrived, so that "not yet" differs from "refused".
      std::optional<bool> changed_within;
      const Sender sender([&] { changed_within = change_within(host); });
      while (!changed_within) ASSERT_TRUE(change(host) && host.Open());  // which waits if that didn't
      // An empty optional would not equal false, so this also proves that the inner change was
      // tried.
      EXPECT_EQ(changed_within, false);
      EXPECT_EQ(host.engine->GetImageCount(), 5);
    }
  }
}

TEST_F(EngineLibrary, OutlastsACallInWhichItIsReleased) {
  const nuv_com::com_class engines(kEngineLibrary, CLSID_ImageProcessing);
  // Lends only its window and font; the engine under test is made apart from it, so that `engine`
  // holds the sole reference.
  const TestHost place;
  ComPtr<IImageProcessing> engine;
  ASSERT_EQ(engines.Create(engine), S_OK);
  const char* const files[] = {kCt.c_str()};
  const std::int32_t frames[] = {0};
  {
    // The record gives up the last reference while LoadImageSet is still running. The engine must
    // stay alive until that call returns, and the call must still succeed.
    const Sender sender([&] { engine = {}; });
    // A raw pointer, since a second ComPtr would keep the engine alive and spoil the test. The
    // loop ends when the record has emptied `engine`.
    while (IImageProcessing* used = engine.get())
      EXPECT_TRUE(used->LoadImageSet(nullptr, files, 1, nullptr, 0, frames, 1, place.window.handle(),
                                     place.font, 1, 1));
  }
}

TEST_F(EngineLibrary, TellsNothingOfAnOlderSeries) {
  std::set<int> totals;
  TestHost host({130, 130}, [&](const Message& message) {
    // The high word is the number of images in the series, which tells the two series apart.
    if (message.Is(Notice::kProgress)) totals.insert(HighWord(message.lparam));
    return 0;
  });
  ASSERT_TRUE(host.Load(Slices(3)));
  while (host.engine->GetActivePresentationState(2) < 0) std::this_thread::yield();
  // The wait above yields without pumping, so notices of the first series are still in the queue.
  // This load must discard them, or a 3 would turn up among the totals.
  ASSERT_TRUE(host.Load(Slices(5)));
  host.AwaitAllImages();
  host.Barrier();
  EXPECT_THAT(totals, testing::ElementsAre(5));
}

TEST_F(EngineLibrary, AttachesWithOneLastNotice) {
  std::vector<std::uint32_t> notices;
  TestHost host({1900, 1000}, [&](const Message& message) {
    notices.push_back(message.number);
    return 0;
  });
  ASSERT_TRUE(host.Load(Slices(5)));
  host.AwaitAllImages();
  host.Attach();
  host.Barrier();
  ASSERT_FALSE(notices.empty());
  // Whatever else is sent, nothing may follow this notice.
  EXPECT_EQ(notices.back(), MessageNumber(Notice::kAttached).value);
}

TEST_F(EngineLibrary, TellsThatTheNextSeriesHasNoMeasurements) {
  LParam selected = 0, count = 0;
  TestHost host({130, 130}, [&](const Message& message) {
    if (message.Is(Notice::kMeasurementSelected)) selected = message.lparam;
    if (message.Is(Notice::kMeasurementCount)) count = message.lparam;
    return 0;
  });
  ASSERT_TRUE(host.Load(Slices(1)) && host.Attach());
  host.Post(Command::kMeasurementMode, 0, true);
  host.Post(Command::kSetMeasurementType, 0, static_cast<LParam>(MeasurementType::kLength));
  // The press alone begins a measurement, which is counted and selected at once; no release is
  // needed.
  host.Post(WM_LBUTTONDOWN, kLeftButton, PackWords(60, 60));
  host.Barrier();
  EXPECT_TRUE(selected == 1 && count == 1);
  // Both variables still hold 1, so only new notices that say 0 can satisfy the last check.
  ASSERT_TRUE(host.Load(Slices(1)) && host.Attach());
  host.Barrier();
  EXPECT_TRUE(selected == 0 && count == 0);
}

TEST_F(EngineLibrary, FindsItsFilesAfterTheHostHasChangedItsFolder) {
  const std::filesystem::path before = std::filesystem::current_path();
  std::vector<std::string> names;
  for (int i = 0; i < 5; ++i) {
    names.push_back(std::to_string(i));
    std::filesystem::copy_file(kCt, folder_.Path(names.back()));
  }
  std::filesystem::current_path(folder_.path());
  TestHost host;
  ASSERT_TRUE(host.Load(Slices(1)));
  // Loading is held before the next series comes, so that its files are still unread when the
  // folder changes back.
  host.Post(Command::kHoldLoading);
  host.Barrier();
  // Kept and checked later, so that the old folder is restored even if the load fails.
  const bool loaded = host.Load(names);
  std::filesystem::current_path(before);
  // Asking for image 4 makes the engine read that file now, by a relative name that no longer fits
  // the current folder.
  ASSERT_TRUE(loaded && host.Attach() && host.Post(Command::kShowImage, 0, 4));
  host.Barrier();
  // An image that isn't loaded answers -1, as the next tests but one relies on too.
  EXPECT_EQ(host.engine->GetActivePresentationState(4), 0);
}

TEST_F(EngineLibrary, ShowsTheStateThatTheHostSelects) {
  const auto image = WriteDicomFile(folder_, "image", GreyImage(2, 2, "10\\60\\120\\240"));
  // The state refers to the image by the class and instance UIDs that GreyImage writes. It turns
  // the image by 90 degrees and sets a window of 300 around 50, so that it can't look like the
  // plain one.
  const auto state = WriteDicomFile(
      folder_, "state",
      {{0x0008'0016, "1.2.840.10008.5.1.4.1.1.11.1"},
       {NUV_dicom::tags::kInstanceNumber, "1"},
       {0x0070'0080, "TURNED"},
       {0x0070'0082, "20240101"},
       {0x0070'0083, "120000"},
       Sequence(
           0x0008'1115,
           {{{0x0020'000E, "1.2"},
             Sequence(0x0008'1140, {{{0x0008'1150, "1.2.840.10008.5.1.4.1.1.7"}, {0x0008'1155, "1.2.3"}}})}}),
       Sequence(0x0028'3110, {{{0x0028'1050, "50"}, {0x0028'1051, "300"}}}),
       {0x0070'0041, "N"},
       {0x0070'0042, "90"}});
  TestHost plain, host;
  // Passes a barrier first, so that the window is read after the work asked for so far. The bytes
  // are copied because the bitmap ends with this function.
  const auto picture = [](TestHost& of) {
    of.Barrier();
    const Bitmap shown = *ReadWindow(of.window.handle());
    return std::vector<std::uint8_t>(shown.bytes().begin(), shown.bytes().end());
  };
  ASSERT_TRUE(plain.Load({image}) && plain.Attach());
  ASSERT_TRUE(host.Load({image}, nullptr, state.c_str()) && host.Attach());
  const auto as_acquired = picture(plain), turned = picture(host);
  // If the two were alike, the comparisons below would prove nothing.
  EXPECT_TRUE(as_acquired != turned);
  // State 0 is the image as acquired and state 1 the one from the file.
  for (const auto& [number, wanted] : {std::pair(0, as_acquired), std::pair(1, turned)}) {
    EXPECT_TRUE(host.engine->SelectPresentationState(0, number));
    // The call only makes the choice; this command follows to have it shown.
    host.Post(Command::kSelectState, 0, -1);
    EXPECT_TRUE(picture(host) == wanted) << number;
  }
}

TEST_F(EngineLibrary, HoldsLoadingButStillShowsWhatIsAskedFor) {
  TestHost host;
  ASSERT_TRUE(host.Load(Slices(2)) && host.Post(Command::kHoldLoading));
  host.Barrier();
  // The hold outlasts the change of series: of nine images the one that is asked for gets loaded,
  // while image 5 stays unread.
  ASSERT_TRUE(host.Load(Slices(9)) && host.Attach() && host.Post(Command::kShowImage, 0, 8));
  host.Barrier();
  EXPECT_EQ(host.engine->GetActivePresentationState(8), 0);
  EXPECT_EQ(host.engine->GetActivePresentationState(5), -1);
  // Without this the wait for all images would never end.
  host.Post(Command::kResumeLoading);
  host.AwaitAllImages();
}

TEST_F(EngineLibrary, PassesABarrierDuringADrag) {
  TestHost host;
  // The button goes down and never comes up; the test passes if the barrier returns.
  ASSERT_TRUE(host.Load(Slices(2)) && host.Attach() && host.Post(WM_LBUTTONDOWN, kLeftButton));
  host.Barrier();
}

TEST_F(EngineLibrary, PaintsGreysOnADisplayOfEightBits) {
  TestHost host;
  // Set before the load, so that the viewer opens on a display of this depth.
  host.window.SetColorDepth(8);
  ASSERT_TRUE(host.Load({SAMPLE_FOLDER "/test_files/SC_rgb_rle.dcm"}) && host.Attach());
  host.Barrier();
  // The sample has bands of colour; the fifth of ten is blue, and a pixel's first byte too.
  EXPECT_EQ(ReadWindow(host.window.handle())->canvas().At({126, 58}), kWhite);
  EXPECT_EQ(ReadWindow(host.window.handle())->canvas().At({126, 3}), kBlack);
}

TEST_F(EngineLibrary, LeavesNothingBehindAfterAHundredViewers) {
  const auto view = [] {
    TestHost host;
    ASSERT_TRUE(host.Load(Slices(8), "a hundred viewers") && host.Attach());
    host.Post(Command::kSetLayout, 0, PackWords(2, 2));
    host.Barrier();
    // Posted without a wait, so that Close finds work in the queue.
    for (int i = 0; i < 10; ++i) host.Post(Command::kNextImage);
    EXPECT_TRUE(host.engine->Close());
  };
  // Shared files go to the scratch folder, where the end of the test can look for leftovers.
  setenv("DICOM_ENGINE_SHARED_FOLDER", folder_.path().c_str(), true);
  view();  // fonts, components and the dictionary stay
  PumpMessages();
  const auto threads = EntriesOf("/proc/self/task"), descriptors = EntriesOf("/proc/self/fd");
  // Large blocks are mapped apart from the heap, and hblkhd counts those.
  const auto in_use = [] { return static_cast<std::int64_t>(mallinfo2().uordblks + mallinfo2().hblkhd); };
  const std::int64_t bytes = in_use();

  for (int i = 0; i < 100; ++i) view();
  PumpMessages();
  EXPECT_TRUE(ThreadsFallTo(threads));
  EXPECT_EQ(EntriesOf("/proc/self/fd"), descriptors);
  // Over 100 viewers this allows less than 1000 bytes each, so even a small block lost by every
  // viewer shows.
  EXPECT_LT(in_use() - bytes, 100'000);
  EXPECT_TRUE(std::filesystem::is_empty(folder_.path()));
  EXPECT_EQ(Call("DllCanUnloadNow"), S_OK);
  unsetenv("DICOM_ENGINE_SHARED_FOLDER");
}

}  // namespace
}  // namespace NUV_image
