#pragma once

#include <cstdint>
#include <span>

#include "module/presentation/modality_lut.h"
#include "stack/images/snapshots.h"

namespace ndl {

// The modality's values that an image can have, and how far apart neighbours are.
struct ValueSpread {
  // Of whatever the stored bits can hold, through `item`; that may be null.
  static ValueSpread Of(const iDICOM_MODALITY_LUT* item, const TanDICOMImageViewImagePixelMacro& pixels);

  double lowest;
  double highest;
  double step;
};

// What the samples of a frame mean: value = step x sample + base, in the modality's values. Only a VOI table
// makes something else of them.
struct ValueScale {
  // The identity, unless whole numbers of a sample's width can't hold the values, or too few of them. Then a
  // step is the greatest of the images', and the value 0 is the sample 0 if that leaves room for the others.
  static ValueScale For(std::span<const ValueSpread> images, std::int32_t bits_allocated);

  bool IsIdentity() const { return step == 1 && base == 0; }
  // Whether whole numbers of a sample's width stand for the values, and for enough of them.
  bool Holds(const ValueSpread& values, std::int32_t bits_allocated) const;
  double ToValue(double sample) const { return step * sample + base; }
  double ToSample(double value) const { return (value - base) / step; }

  friend bool operator==(const ValueScale&, const ValueScale&) = default;

  double step = 1;
  double base = 0;
};

}  // namespace ndl
