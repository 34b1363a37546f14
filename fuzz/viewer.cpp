// An image file, and behind it a presentation state, in the hands of a host: loaded, shown and worked with.
#include <sys/mman.h>

#include <cstdlib>

#include "fuzz/extreme_values.h"
#include "platform/system/file.h"
#include "platform/system/file_system.h"
#include "platform/system/program.h"
#include "tests/test_host.h"

using namespace NUV_image;
using namespace platform;

namespace {

constexpr Size kWindowSize = {98, 82};
constexpr std::int32_t kFrames[] = {0, 1, 2, 3};

struct Step {
  MessageNumber number;
  WParam wparam = 0;
  LParam lparam = 0;
};

std::vector<Step> Measuring(MeasurementType type) {
  constexpr LParam kFrom = PackPoint({45, 40}), kTo = PackPoint({55, 45});
  return {{Command::kMeasurementMode, 0, true},
          {Command::kSetMeasurementType, 0, static_cast<LParam>(type)},
          {WM_LBUTTONDOWN, kLeftButton, kFrom},
          {WM_MOUSEMOVE, kLeftButton, kTo},
          {WM_LBUTTONUP, 0, kTo}};
}

// What follows the first picture, which shows the state if there is one. To be quick, a run takes only one
// row.
const std::vector<Step> kSequels[] = {
    {{Command::kShowImage, 0, 2}, {Command::kSelectVoi, 0, 1}},
    {{Command::kTurnRight}, {Command::kZoom, 0, ToFixedPoint(2.5)}, {Command::kTrueSizeMode}},
    Measuring(MeasurementType::kLength),
    Measuring(MeasurementType::kEllipse),
    Measuring(MeasurementType::kPixelValue),
    {{Command::kMagnifierMode, 0, true}, {Command::kLensZoom, 0, 200}},
    {{Command::kListStates}, {Command::kSelectState, 0, 0}, {Command::kSetLayout, 0, PackWords(2, 2)}},
};

// A file that has a name, but never reaches a disk.
class MemoryFile {
 public:
  explicit MemoryFile(std::string_view content) {
    if (!file_.WriteAt(0, AsBytes(content))) std::abort();
  }
  const char* name() const { return name_.c_str(); }

 private:
  const File file_{memfd_create("input", 0)};
  const std::string name_ = file_.LastingPath();
};

// The second file begins with its preamble.
std::size_t SizeOfFirstFile(std::string_view files) {
  constexpr std::size_t kPreambleSize = 128;
  const std::size_t prefix = files.find("DICM", kPreambleSize + 1);
  return prefix == files.npos ? files.size() : prefix - kPreambleSize;
}

}  // namespace

// The fuzzer takes its counters from the libraries that are there when it begins, and never lets go of them.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
  static auto& kept_loaded = *new std::vector<Library>;
  for (const std::string& name : SearchFolder(ProgramFolder(), "*.so").files) kept_loaded.emplace_back(name);
  return 0;
}

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t room);

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t room,
                                               unsigned seed) {
  constexpr std::size_t kMostChanges = 4;
  ExtremeValues extremes(seed);
  const std::size_t changes = extremes.Below(kMostChanges + 1);
  if (changes == 0) return LLVMFuzzerMutate(data, size, room);
  std::string files(AsChars({data, size}));
  for (std::size_t i = 0; i < changes; ++i) extremes.Plant(files);
  return files.copy(reinterpret_cast<char*>(data), room);
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view files = AsChars({data, size});
  const MemoryFile image(files.substr(0, SizeOfFirstFile(files))),
      state(files.substr(SizeOfFirstFile(files)));
  const std::vector images(std::size(kFrames), image.name());
  const char* const states[] = {state.name()};

  bool is_volume = false;
  std::size_t loaded = 0;
  TestHost host(kWindowSize, [&](const Message& message) {
    if (message.Is(Notice::kMprAllowed)) is_volume = message.lparam;
    loaded += message.Is(Notice::kProgress);
    return 0;
  });
  const WindowHandle window = host.window.handle();
  if (!host.engine->LoadImageSet(nullptr, images.data(), images.size(), states, std::size(states), kFrames,
                                 std::size(kFrames), window, host.font, host.kPixelSize, host.kPixelSize)) {
    return 0;
  }
  host.Attach();
  host.Post(Command::kListVois, window);
  for (const auto& [number, wparam, lparam] : kSequels[size % std::size(kSequels)])
    host.Post(number, wparam, lparam);
  host.Barrier();
  if (is_volume && loaded == images.size()) {
    host.Post(Command::kMprMode, 0, true);
    host.Barrier();
  }
  return 0;
}
