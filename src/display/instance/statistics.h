#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <utility>

#include "display/instance/pixel_regions.h"
#include "pixel/samples.h"
#include "stack/images/value_scale.h"

namespace NUV_image {

// The kinds of measurement that enclose pixels.
enum class RegionKind : std::uint8_t { kEllipse = 15, kRectangle = 16, kPolygon = 23 };

// What the samples of a grey picture tell.
struct SampleMeaning {
  ndl::ValueScale scale = {};
  // Others are no values: they were clipped, or lie where there is no image.
  ValueRange known = {std::numeric_limits<std::int32_t>::min(), std::numeric_limits<std::int32_t>::max()};
  double error = 0;        // by which a value can differ from that of its file
  double stored_step = 1;  // how far apart the file's values are
};

// Makes the texts that measurements show about the pixels under them. Rows are counted as they lie in memory.
class TgbStatisticsFunctions {
 public:
  // Borrows the pixels until the next call. Grey ones are told as the values that they mean.
  // False, and no image, when there are fewer than `layout` has.
  bool SetImage(platform::Bytes pixels, const FrameLayout& layout, const SampleMeaning& meaning = {});

  // A line for each statistic that is shown, over the part of the figure inside `clip`. An ellipse fills
  // `bounds`, a polygon has `vertices`, and a rectangle is the clip itself. False, and no text, when the clip
  // leaves the image, holds no pixel of the figure, or one without a value. A line that an error could change
  // by more than 1 % and a stored step is left out.
  bool Compute(const platform::Rect& clip, RegionKind kind, const platform::RealRect& bounds = {},
               std::span<const TgbRealValuePoint> vertices = {});
  // "-1000", "0.807" or "r:1,g:2,b:3". False, and no text, outside the image, and
  // without a value.
  bool PixelValueText(platform::Point pixel);

  const std::u16string& GetText() const { return text_; }
  bool IsTextEmpty() const { return text_.empty(); }
  void ClearText() { text_.clear(); }

  void SetShowMin(bool shown) { minimum_.shown = shown; }
  void SetShowMax(bool shown) { maximum_.shown = shown; }
  void SetShowMean(bool shown) { mean_.shown = shown; }
  void SetShowStdDev(bool shown) { deviation_.shown = shown; }
  void SetMinName(std::u16string name) { minimum_.name = std::move(name); }
  void SetMaxName(std::u16string name) { maximum_.name = std::move(name); }
  void SetMeanName(std::u16string name) { mean_.name = std::move(name); }
  void SetStdDevName(std::u16string name) { deviation_.name = std::move(name); }
  // Divides every statistic. A factor other than 1 is announced in a heading when SUV is enabled.
  void SetSUVFactor(double factor) { suv_factor_ = factor; }
  void SetSUVEnabled(bool enabled) { suv_enabled_ = enabled; }

 private:
  struct Line {
    std::u16string name;
    bool shown;
  };

  std::optional<RegionStatistics> Measure(const platform::Rect& clip, RegionKind kind,
                                          const platform::RealRect& bounds,
                                          std::span<const TgbRealValuePoint> vertices) const;
  bool AreKnown(double minimum, double maximum) const {
    return minimum >= meaning_.known.minimum && maximum <= meaning_.known.maximum;
  }
  bool IsTrue(double value, double error) const {
    return error <= std::max(std::abs(value) / 100, meaning_.stored_step);
  }
  std::u16string Describe(const RegionStatistics& samples) const;
  int DecimalsOf(double value, double unit) const;

  Line minimum_{u"Min.", false};
  Line maximum_{u"Max.", false};
  Line mean_{u"Mean", true};
  Line deviation_{u"Std.Dev.", true};
  double suv_factor_ = 1;
  bool suv_enabled_ = false;
  platform::Bytes pixels_;
  FrameLayout layout_;
  SampleMeaning meaning_;
  std::u16string text_;
};

using iSTATISTICS_FUNCTIONS = TgbStatisticsFunctions;

}  // namespace NUV_image
