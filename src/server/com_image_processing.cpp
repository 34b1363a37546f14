/*
 * Passes the host's calls on to the image processor, turning raw arrays into owned copies and
 * exceptions into 0 or null. Calls that wait for threads go through `Alone`, which admits one at a
 * time and keeps the object alive meanwhile; the rest are only fenced.
 */
#include "server/com_image_processing.h"

#include "platform/system/swallowed.h"

namespace NUV_image {
namespace {

struct NullArray {};

// What `call` answers; 0 or null when it throws.
template <typename Call>
auto Fenced(Call call) noexcept {
  try {
    return call();
  } catch (NullArray) {
  } catch (...) {
    platform::ReportSwallowed();
  }
  // Value-initialised: false for a bool, 0 for a number, null for a pointer.
  return decltype(call()){};
}

// One of the host's arrays. Throws `NullArray` for one that isn't there.
template <typename T>
std::span<const T> Array(const T* first, std::int32_t count) {
  // The count is tested first, so a null pointer with a count of 0 is an empty array, not an
  // error.
  if (count <= 0) return {};
  if (!first) throw NullArray();
  return {first, static_cast<std::size_t>(count)};
}

std::vector<std::string> Names(std::span<const char* const> names) {
  std::vector<std::string> copies;
  // A null entry becomes an empty name instead of being skipped, so the later names keep their
  // positions.
  for (const char* name : names) copies.emplace_back(name ? name : "");
  return copies;
}

}  // namespace

// The last close waits too, and what a window procedure borrows then, and gives back, mustn't end it again.
TgbComImageProcessing::~TgbComImageProcessing() {
  // `processor_` is destroyed after this body, and calls to `Alone` that arrive during that time
  // are refused.
  busy_ = true;
  AddRef();
}

template <typename Call>
std::int32_t TgbComImageProcessing::Alone(Call call) {
  if (busy_) return false;
  // Holds a reference until after `busy_` is reset. Without it, a release during the call could
  // destroy the object whose members are still used here.
  const auto self = platform::Query<IImageProcessing>(this);
  busy_ = true;
  const bool answer = Fenced(call);
  busy_ = false;
  return answer;
}

std::int32_t TgbComImageProcessing::LoadImageSet(
    const char* pool_name, const char* const* files, std::int32_t file_count, const char* const* state_files,
    std::int32_t state_file_count, const std::int32_t* frame_numbers, std::int32_t frame_number_count,
    platform::WindowHandle window, platform::FontHandle cell_font, double pixel_width_mm,
    double pixel_height_mm) {
  return Alone([&] {
    // The arrays are read inside the fence, so a missing one makes the load answer 0.
    const auto frames = Array(frame_numbers, frame_number_count);
    const ndl::ImageSetFiles set{Names(Array(files, file_count)),
                                 {frames.begin(), frames.end()},
                                 Names(Array(state_files, state_file_count))};
    return processor_.LoadImageSet(set, pool_name ? pool_name : "",
                                   {window, cell_font, pixel_width_mm, pixel_height_mm});
  });
}

std::int32_t TgbComImageProcessing::Open(platform::WindowHandle window, platform::FontHandle cell_font,
                                         double pixel_width_mm, double pixel_height_mm) {
  return Alone([&] { return processor_.Open({window, cell_font, pixel_width_mm, pixel_height_mm}); });
}

std::int32_t TgbComImageProcessing::Close() {
  return Alone([&] { return processor_.Close(); });
}

std::int32_t TgbComImageProcessing::SelectPresentationState(std::int32_t image, std::int32_t state) {
  // Not run through `Alone`, so it is let in even while a load or close is waiting.
  return Fenced([&] { return processor_.SelectPresentationState(image, state); });
}

const char* TgbComImageProcessing::GetPresentationStateLabel(std::int32_t image, std::int32_t state) {
  return Fenced([&] { return processor_.GetPresentationStateLabel(image, state); });
}

std::int32_t TgbComImageProcessing::HandleCopyData(std::uint32_t message, platform::WParam wparam,
                                                   const platform::CopyData* data) {
  return Fenced([&] { return processor_.HandleCopyData(message, wparam, data); });
}

}  // namespace NUV_image
