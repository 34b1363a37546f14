// What the parts of the component's object have in common. Each part serves one interface.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <new>

#include "include/components/dynamic_operations.h"
#include "platform/geometry.h"

namespace dynamic_operations {

using platform::Rect;
using platform::Size;

inline bool IsUsableFactor(double factor) { return std::isfinite(factor) && factor > 0; }

// The pixels of one of the component's classes.
struct Layout {
  std::int32_t planes = 1;
  std::int32_t channels = 1;      // of a pixel within its plane
  std::int32_t source_bytes = 1;  // of a sample that isn't windowed yet

  std::int32_t samples() const { return planes * channels; }
  std::size_t PlaneSize(Size size) const { return size.Area() * channels; }
  // 0 for a picture that is empty, or larger than an answer can say.
  std::int32_t PictureSize(Size size) const {
    return size.Area() <= std::numeric_limits<std::int32_t>::max() / samples() ? size.Area() * samples() : 0;
  }
};

inline constexpr char kBadBuffer[] = "A buffer is missing or too small.";
inline constexpr char kBadSize[] = "The picture has no usable size.";
inline constexpr char kBadSamples[] = "The number of samples is not that of this class.";
inline constexpr char kBadWindow[] = "The window is not usable.";
inline constexpr char kBadFactor[] = "The zoom factor is not usable.";
inline constexpr char kOutOfMemory[] = "Cannot allocate memory.";

template <typename Interface>
class Part : public Interface {
 public:
  void SetLayout(const Layout& layout) { layout_ = layout; }
  const char* GetLastErrorText() final { return error_text_; }

 protected:
  ~Part() = default;

  // Answers `condition`, and keeps the text when that is false.
  bool Require(bool condition, const char* text) {
    if (!condition) error_text_ = text;
    return condition;
  }
  std::int32_t RequireSize(Size size) {
    const std::int32_t bytes = layout_.PictureSize(size);
    Require(bytes > 0, kBadSize);
    return bytes;
  }
  // Answers whether `work` found the memory that it needs.
  template <typename Work>
  bool Attempt(Work work) {
    try {
      work();
      return true;
    } catch (const std::bad_alloc&) {
      return Require(false, kOutOfMemory);
    }
  }

  Layout layout_;

 private:
  const char* error_text_ = "";
};

}  // namespace dynamic_operations
