// The pixels inside a figure, and what their values come to. Rows are counted as they lie in memory.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "display/instance/frame_layout.h"
#include "display/instance/view_settings.h"
#include "platform/bytes.h"

namespace NUV_image {

struct RegionStatistics {
  double minimum = 0;
  double maximum = 0;
  double mean = 0;
  double deviation = 0;  // of the population
};

// A region as runs of pixels in rows.
class TgbPixelDataFunctorBasis {
 public:
  // The region lies inside the frame, which has one sample for each pixel. Nothing when it holds no pixel.
  std::optional<RegionStatistics> Measure(const FrameLayout& layout, platform::Bytes pixels) const;

 protected:
  // The columns from `first` up to `end`, as far as they lie inside `clip`.
  void AddRun(std::int32_t row, std::int32_t first, std::int32_t end, const platform::Rect& clip);

 private:
  struct Run {
    std::int32_t row;
    std::int32_t first;
    std::int32_t end;
  };

  std::vector<Run> runs_;
};

struct TgbPixelDataFunctorRect : TgbPixelDataFunctorBasis {
  explicit TgbPixelDataFunctorRect(const platform::Rect& rect);
};

// The pixels of `clip` whose centres lie inside the ellipse that fills `bounds`.
struct TgbPixelDataFunctorEllipse : TgbPixelDataFunctorBasis {
  TgbPixelDataFunctorEllipse(const platform::Rect& clip, const platform::RealRect& bounds);
};

// The pixels of `clip` that are enclosed an odd number of times.
struct TgbPixelDataFunctorPolygon : TgbPixelDataFunctorBasis {
  TgbPixelDataFunctorPolygon(const platform::Rect& clip, std::span<const TgbRealValuePoint> vertices);
};

// One sample of a pixel inside the frame.
std::int32_t SampleAt(const FrameLayout& layout, platform::Bytes pixels, platform::Point pixel,
                      std::int32_t channel = 0);

}  // namespace NUV_image
