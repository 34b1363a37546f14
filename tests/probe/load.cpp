// The command that loads files into an instance stack.
#include <iostream>

#include "platform/windows/window.h"
#include "stack/instance_stack.h"
#include "tests/dump.h"
#include "tests/probe/probe.h"
#include "tests/probe/sha1.h"

namespace probe {
namespace {

using namespace ndl;

// A name that can't be read still gets one entry, for frame 0, so that it reaches the stack's own
// loading instead of vanishing here. The two lists are filled in step: entry n of one belongs to
// entry n of the other.
void AddAllFrames(const std::string& name, ImageSetFiles& files) {
  const auto source = ImageSource::Read(name);
  for (std::int32_t frame = 0; frame < (source ? source->FrameCount() : 1); ++frame) {
    files.fileNames.push_back(name);
    files.frameNumbers.push_back(frame);
  }
}

void PrintImage(TanDICOMInstanceStack& stack, std::int32_t index) {
  const TanDICOMInstanceStackImage& image = stack.GetImage(index);
  const auto range = image.valueRange();
  std::cout << index << ' ' << static_cast<int>(image.state());
  if (range) {
    const TanDICOMImageViewImagePixelMacro& pixels = image.pixelMacro();
    // Bytes per pixel: 16 bits allocated make 2 for grey, anything else counts as 3. A grey
    // picture of 512 by 512 is thus hashed over its first 2 * 512 * 512 = 524288 bytes, and the
    // frame must hold at least that many.
    const std::size_t pixel_size = pixels.IsGrey() ? pixels.bitsAllocated / 8 : 3;
    std::cout << ' ' << range->minimum << ' ' << range->maximum << ' '
              << Sha1(
                     stack.AcquireFrame(index)->GetPixels().first(pixel_size * pixels.columns * pixels.rows));
  } else {
    std::cout << " 0 0 -";
  }
  const auto lock = image.Lock();
  for (const auto& record : image.Records) std::cout << " \"" << Printable(record.Label) << '"';
  std::cout << '\n';
}

void Load(const ImageSetFiles& files) {
  // Made before the stack and so destroyed after it: the handle stays good for as long as the
  // stack lives.
  const platform::Window window(platform::OffScreen{{1, 1}}, [](const platform::Message& message) {
    std::cout << "message " << message.number << ' ' << message.wparam << ' ' << message.lparam << '\n';
    return 0;
  });
  TanDICOMInstanceStack stack;
  const bool loaded = stack.Load(files, "", window.handle());
  Require(loaded, stack.GetLastErrorText());
  stack.WaitUntilIdle();
  for (std::int32_t index = 0; index < stack.GetImageCount(); ++index) PrintImage(stack, index);
  platform::PumpMessages();
}

}  // namespace

ImageSetFiles FilesOf(Arguments args) {
  ImageSetFiles files;
  // A "--state" that is the last word has no file behind it and is taken for a file name.
  for (; args.size() > 1 && args[0] == "--state"; args = args.subspan(2)) {
    files.presentationStateFiles.push_back(args[1]);
  }
  for (const std::string& name : args) AddAllFrames(name, files);
  return files;
}

int LoadCommand(Arguments args) {
  if (args.empty()) return kWrongUsage;
  return Attempt(args.back(), [&] { Load(FilesOf(args)); });
}

}  // namespace probe
