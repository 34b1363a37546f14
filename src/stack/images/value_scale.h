#pragma once

namespace ndl {

// What the samples of a stack's frames mean: value = step x sample + base, in the modality's values, whatever
// the image. Only a VOI table makes something else of them.
struct ValueScale {
  double ToValue(double sample) const { return step * sample + base; }
  double ToSample(double value) const { return (value - base) / step; }

  friend bool operator==(const ValueScale&, const ValueScale&) = default;

  double step = 1;
  double base = 0;
};

}  // namespace ndl
