// The least of a host, for tests and benchmarks that go through the library itself.
#pragma once

#include <atomic>
#include <string>
#include <thread>
#include <vector>

#include "include/engine/image_processing.h"
#include "platform/com/com_client.h"
#include "platform/windows/window.h"

struct TestHost {
  // `procedure` gets what the engine tells the window, which is off screen.
  explicit TestHost(platform::Size size = {130, 130}, platform::Window::Procedure procedure = {})
      : window(platform::OffScreen{size}, std::move(procedure)) {}
  ~TestHost() {
    engine->Close();
    platform::DeleteFont(font);
  }

  // The first frame of each file.
  bool Load(const std::vector<std::string>& files, const char* pool_name = nullptr,
            const char* state_file = nullptr) {
    std::vector<const char*> names;
    for (const std::string& file : files) names.push_back(file.c_str());
    const std::vector<std::int32_t> frames(files.size());
    return engine->LoadImageSet(pool_name, names.data(), names.size(), &state_file, state_file != nullptr,
                                frames.data(), frames.size(), window.handle(), font, kPixelSize, kPixelSize);
  }
  bool Open() { return engine->Open(window.handle(), font, kPixelSize, kPixelSize); }

  bool Post(platform::MessageNumber number, platform::WParam wparam = 0, platform::LParam lparam = 0) {
    return platform::PostToThread(engine->GetListenerThreadId(), number, wparam, lparam);
  }
  bool Attach() { return Post(NUV_image::Command::kAttach, 0, window.handle()); }

  // Until all that was posted is painted. It leaves MPR mode.
  void Barrier() {
    std::atomic<std::int32_t> busy = 1;
    if (!Post(NUV_image::Command::kBarrier, 0, reinterpret_cast<platform::LParam>(&busy))) return;
    for (; busy; std::this_thread::sleep_for(std::chrono::microseconds(50))) platform::PumpMessages();
    platform::PumpMessages();
  }

  // None of them may fail.
  void AwaitAllImages() {
    for (std::int32_t image = 0; image < engine->GetImageCount(); ++image) {
      while (engine->GetActivePresentationState(image) < 0)
        platform::PumpMessages(std::chrono::milliseconds(10));
    }
  }

  static constexpr double kPixelSize = 0.25;

  const platform::FontHandle font = platform::CreateFont({.height = -13});
  platform::Window window;
  nuv_com::com_client<NUV_image::IImageProcessing> engine{NUV_image::kEngineLibrary,
                                                          NUV_image::CLSID_ImageProcessing};
};
