// The engine as a host sees it: one class, with one interface. docs/hosting.md leads through its use.
#pragma once

#include <cstdint>

#include "include/engine/commands.h"
#include "include/engine/measurement_type.h"
#include "include/engine/notices.h"
#include "include/engine/plane_records.h"
#include "include/engine/records.h"
#include "platform/com/com.h"
#include "platform/drawing/font.h"
#include "platform/windows/window_messages.h"

namespace NUV_image {

inline constexpr char kEngineLibrary[] = "NUVImageProcessing.so";
inline constexpr platform::Guid CLSID_ImageProcessing{
    0x6B1D52C4, 0x93E7, 0x4F0A, {0xA5, 0x3C, 0x21, 0x8E, 0x70, 0xD9, 0x4B, 0x16}};
inline constexpr platform::Guid IID_IImageProcessing{
    0xC84A07F1, 0x2D5B, 0x4E68, {0x91, 0xF4, 0x5A, 0x03, 0xBE, 0x67, 0xC2, 0x8D}};

// A set of images and, while it is open, the viewer that shows them. It is called by one thread, the one that
// made its window. A failure or a "no" is 0, success or "yes" 1. Images and states are counted from 0.
class IImageProcessing : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = IID_IImageProcessing;

  // Closes the viewer, replaces the images, and opens it again. There is one file and one frame number for
  // each image, in slice order. Frames go on loading in the background, with a Notice::kProgress for each.
  // Processes that give the same `pool_name` share their pixels; null keeps them private.
  virtual std::int32_t LoadImageSet(const char* pool_name, const char* const* files, std::int32_t file_count,
                                    const char* const* state_files, std::int32_t state_file_count,
                                    const std::int32_t* frame_numbers, std::int32_t frame_number_count,
                                    platform::WindowHandle window, platform::FontHandle cell_font,
                                    double pixel_width_mm, double pixel_height_mm) = 0;
  // Opens a new viewer on the loaded images. The font stays the host's, and must outlive the viewer; without
  // one nothing opens. Nothing is painted before Command::kAttach.
  virtual std::int32_t Open(platform::WindowHandle window, platform::FontHandle cell_font,
                            double pixel_width_mm, double pixel_height_mm) = 0;
  // 1 when all threads of the viewer have ended. The images stay loaded.
  virtual std::int32_t Close() = 0;
  virtual std::int32_t IsOpen() = 0;

  // Where the host posts mouse messages and each `Command`. It changes with every opening.
  virtual platform::ThreadId GetListenerThreadId() = 0;
  virtual platform::WindowHandle GetViewerWindow() = 0;
  virtual std::int32_t IsImageMode() = 0;
  virtual std::int32_t IsMPRMode() = 0;
  // Of the images on show.
  virtual std::int32_t GetImageCount() = 0;
  virtual std::int32_t GetSharedValue1() = 0;  // columns of cells
  virtual std::int32_t GetSharedValue2() = 0;  // rows of cells
  virtual std::int32_t GetSharedValue3() = 0;  // the index of the current image

  // For an image that isn't loaded, or isn't there, these four answer 0, -1, 0 and null.
  virtual std::int32_t GetPresentationStateCount(std::int32_t image) = 0;
  virtual std::int32_t GetActivePresentationState(std::int32_t image) = 0;
  // 1 when the image has to be shown again, by Command::kSelectState (0, -1). For another rescale it is
  // decoded anew, and isn't loaded until then.
  virtual std::int32_t SelectPresentationState(std::int32_t image, std::int32_t state) = 0;
  // The text is the engine's, and lasts until the next load.
  virtual const char* GetPresentationStateLabel(std::int32_t image, std::int32_t state) = 0;

  // The number of fragments that hold the image's pixels.
  virtual std::int32_t GetImageObjectValue(std::int32_t image) = 0;
  // Between the first two images, in mm; 0 when it isn't known.
  virtual double GetImageSpacing() = 0;
  // The image's frame time, in ms.
  virtual double GetImageRealValue(std::int32_t image) = 0;

  // Takes a `Record`. 0 when it is refused; what isn't meant for the viewer is passed over with 1.
  virtual std::int32_t HandleCopyData(std::uint32_t message, platform::WParam wparam,
                                      const platform::CopyData* data) = 0;
  // Always empty.
  virtual const char* GetLastErrorText() = 0;

 protected:
  ~IImageProcessing() = default;
};

// The other exports of the library, beside "DllGetClassObject".
using DllCanUnloadNowFunction = platform::Result();  // S_OK when no object lives and no lock is held
using DllRegisterServerFunction = platform::Result();
using DllUnregisterServerFunction = platform::Result();
// From then on names without a dot go to the data broker, together with the two values.
using DllSetDataBrokerFunction = platform::Result(std::uint32_t first, std::uint32_t second);

}  // namespace NUV_image
