// A slice of a new stack, as it stands in its file: the fields in their order, without padding.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/bytes.h"

namespace NUV_pelorin {

struct TanPixelMacro {
  struct Numbers {
    std::uint16_t rows = 0;
    std::uint16_t columns = 0;
    std::uint16_t samples_per_pixel = 0;
    std::uint16_t bits_allocated = 0;
    std::uint16_t bits_stored = 0;
    std::uint16_t high_bit = 0;
    std::uint16_t spare = 0;
    std::uint16_t pixel_representation = 0;
  };

  Numbers numbers;
  std::string photometric_interpretation;  // a zero ends it
};
static_assert(sizeof(TanPixelMacro::Numbers) == 16);

struct TanPoint3d {
  double x = 0, y = 0, z = 0;
};

struct TanImageOrientation {
  TanPoint3d row, column;
};

struct TanPixelSpacing {
  double column_spacing = 0;
  double row_spacing = 0;
};

// In the patient's coordinates, and in mm.
struct TanImagePlane {
  TanPoint3d position;  // of the first pixel
  TanImageOrientation orientation;
  TanPixelSpacing spacing;
  double thickness = 0;
  double offset = 0;  // from the plane that was on show
};
static_assert(sizeof(TanImagePlane) == 104);

// The images that it was made from.
struct TanSourceImageIndxes {
  bool IsEmpty() const { return count == 0; }
  // -1 beyond the last.
  std::int32_t GetSourceIndex(std::uint32_t i) const {
    return i < static_cast<std::uint32_t>(count) ? static_cast<std::int32_t>(first + i) : -1;
  }

  std::int32_t first = 0;
  std::int32_t count = 0;
};

struct TanWindowLevel {
  double width = 0;
  double centre = 0;
};

// Its size in four bytes goes before it.
using TanPixelData = std::vector<std::uint8_t>;

struct TanSecondaryMprData {
  // False, with nothing changed, when the bytes end too soon.
  bool Read(platform::ByteCursor& cursor);
  std::vector<std::uint8_t> Write() const;

  TanPixelMacro description;
  TanImagePlane plane;
  TanSourceImageIndxes sources;
  TanWindowLevel window;
  TanPixelData pixels;
};

// The file appears only when it is whole.
bool WriteMprDataRecords(const TanSecondaryMprData& record, const std::string& path);

}  // namespace NUV_pelorin
