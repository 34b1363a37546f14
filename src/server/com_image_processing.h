#pragma once

#include "include/engine/image_processing.h"
#include "platform/com/com_server.h"
#include "server/image_processor.h"

namespace NUV_image {

// What a host holds: an image processor behind the interface, and a fence that no exception crosses.
class TgbComImageProcessing final : public platform::ComObject<IImageProcessing> {
 public:
  ~TgbComImageProcessing() override;

  // How many are alive.
  static std::int32_t ObjectCount() { return Counted::alive; }

  std::int32_t LoadImageSet(const char* pool_name, const char* const* files, std::int32_t file_count,
                            const char* const* state_files, std::int32_t state_file_count,
                            const std::int32_t* frame_numbers, std::int32_t frame_number_count,
                            platform::WindowHandle window, platform::FontHandle cell_font,
                            double pixel_width_mm, double pixel_height_mm) override;
  std::int32_t Open(platform::WindowHandle window, platform::FontHandle cell_font, double pixel_width_mm,
                    double pixel_height_mm) override;
  std::int32_t Close() override;
  std::int32_t IsOpen() override { return processor_.IsOpen(); }

  platform::ThreadId GetListenerThreadId() override { return processor_.GetListenerThreadId(); }
  platform::WindowHandle GetViewerWindow() override { return processor_.GetViewerWindow(); }
  std::int32_t IsImageMode() override { return processor_.IsImageMode(); }
  std::int32_t IsMPRMode() override { return processor_.IsMPRMode(); }
  std::int32_t GetImageCount() override { return processor_.GetImageCount(); }
  std::int32_t GetSharedValue1() override { return processor_.GetSharedValue1(); }
  std::int32_t GetSharedValue2() override { return processor_.GetSharedValue2(); }
  std::int32_t GetSharedValue3() override { return processor_.GetSharedValue3(); }

  std::int32_t GetPresentationStateCount(std::int32_t image) override {
    return processor_.GetPresentationStateCount(image);
  }
  std::int32_t GetActivePresentationState(std::int32_t image) override {
    return processor_.GetActivePresentationState(image);
  }
  std::int32_t SelectPresentationState(std::int32_t image, std::int32_t state) override;
  const char* GetPresentationStateLabel(std::int32_t image, std::int32_t state) override;

  std::int32_t GetImageObjectValue(std::int32_t image) override {
    return processor_.GetImageObjectValue(image);
  }
  double GetImageSpacing() override { return processor_.GetImageSpacing(); }
  double GetImageRealValue(std::int32_t image) override { return processor_.GetImageRealValue(image); }

  std::int32_t HandleCopyData(std::uint32_t message, platform::WParam wparam,
                              const platform::CopyData* data) override;
  const char* GetLastErrorText() override { return ""; }

 private:
  struct Counted {
    Counted() { ++alive; }
    ~Counted() { --alive; }

    static inline std::atomic<std::int32_t> alive = 0;
  };

  // For what waits for threads. Meanwhile the host's window procedures run: what they want of the same kind
  // is refused, and if they give up the last reference, the object ends afterwards.
  template <typename Call>
  std::int32_t Alone(Call call);

  bool busy_ = false;
  Counted counted_;  // the last to go: the library must stay until the processor's threads have ended
  TgbNUVImageProcessor processor_;
};

}  // namespace NUV_image
