// The parts that only move pixels: quarter turns and flips.
#pragma once

#include "components/dynamic_operations/part.h"

namespace dynamic_operations {

// Configure keeps just the size of the rectangle, so neither its position nor the last two
// arguments matter. GetOutputSize ignores the angle, as a quarter turn swaps the sides but keeps
// the number of pixels.
class Turner : public Part<components::IRotation> {
 public:
  bool Configure(std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom, std::int32_t,
                 std::int32_t) final {
    size_ = Rect{left, top, right, bottom}.size();
    return RequireSize(size_) > 0;
  }
  std::int32_t Rotate(const std::uint8_t* source, std::uint8_t* destination, double angle) final;
  bool GetOutputRect(double angle, Rect* rect) final;
  std::int32_t GetOutputSize(double) final { return RequireSize(size_); }

 protected:
  ~Turner() = default;

 private:
  Size size_;
};

void ReverseRows(std::uint8_t* plane, Size size, std::int32_t channels);
void ReverseColumns(std::uint8_t* plane, Size size, std::int32_t channels);

template <typename Interface, auto kReverse>
class Flipper : public Interface {
 public:
  // Comes before Configure, which measures the picture by this layout.
  void SetLayout(const Layout& layout) { layout_ = layout; }

  bool Configure(std::int32_t rows, std::int32_t columns) final {
    size_ = {columns, rows};
    return layout_.PictureSize(size_) > 0;
  }
  std::int32_t Flip(std::uint8_t* picture, std::int32_t size) final {
    const std::int32_t needed = layout_.PictureSize(size_);
    // A buffer larger than the picture is accepted. The answer 0 stands for a missing buffer, a
    // size that makes no picture, and a buffer that is too small.
    if (!picture || needed == 0 || size < needed) return 0;
    for (std::int32_t plane = 0; plane < layout_.planes; ++plane) {
      // Planes lie one behind the other and are reversed one at a time: with planes of 100 bytes
      // the third starts at 200.
      kReverse(picture + plane * layout_.PlaneSize(size_), size_, layout_.channels);
    }
    return needed;
  }

 protected:
  ~Flipper() = default;

 private:
  Layout layout_;
  Size size_;
};

using VerticalFlipper = Flipper<components::IVerticalFlip, ReverseRows>;
using HorizontalFlipper = Flipper<components::IHorizontalFlip, ReverseColumns>;

}  // namespace dynamic_operations
