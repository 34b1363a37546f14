// The two stacks of a hybrid study, such as NM and CT, may have been taken at different table heights. One of
// them is then shifted to meet the other.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>

#include "include/engine/fixed_point.h"
#include "module/attribute_reader.h"

namespace ndl {

// By how many millimetres the images of a volume are moved for a partner: toward higher columns, and toward
// the rows that come later in memory. Any thread may call.
class TanHybridImageShift {
 public:
  // Here `downward` is as the image is shown.
  void Set(double horizontal, double downward, bool enabled) {
    SetHorizontal(horizontal);
    SetVertical(-downward);
    SetEnabled(enabled);
  }
  void SetHorizontal(double millimetres) { horizontal_ = NUV_image::ToFixedPoint(millimetres); }
  void SetVertical(double millimetres) { vertical_ = NUV_image::ToFixedPoint(millimetres); }
  double HorizontalShift() const { return NUV_image::FromFixedPoint(horizontal_); }
  double VerticalShift() const { return NUV_image::FromFixedPoint(vertical_); }
  bool HasShift() const { return horizontal_ != 0 || vertical_ != 0; }

  // Whether the images are shown as a volume. Else each is shifted for itself.
  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool enabled) { enabled_ = enabled; }

 private:
  std::atomic<std::int32_t> horizontal_ = 0;
  std::atomic<std::int32_t> vertical_ = 0;
  std::atomic<bool> enabled_ = false;
};

struct HybridInfo {
  double height = 0;        // of the table, in millimetres
  std::string hybridValue;  // the same in the stacks that belong together
};

// Empty for an image without a hybrid value.
HybridInfo ReadHybridInfo(const ndl_impl::AttributeReader& image);

}  // namespace ndl
