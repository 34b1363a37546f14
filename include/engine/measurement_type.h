#pragma once

#include <cstdint>

namespace NUV_image {

// What a press on an empty spot makes, and what the drag that follows does with it.
enum class MeasurementType : std::uint8_t {
  kLength = 0,      // a line from the press to the release
  kEllipse = 1,     // a circle around the press; its rim follows the cursor
  kRectangle = 2,   // a square, likewise
  kAngle = 3,       // the press is the vertex, and the drag draws one arm; the other points to the right
  kCobbAngle = 4,   // the drag draws one line; the other lies level below the press
  kNone = 5,        // nothing
  kPixelValue = 6,  // a cross; the drag moves it
  kCallout = 7,     // a text whose leader points at the press; the drag moves the text
  kText = 8,        // a text centred on the press; the drag moves it
  kArrow = 9,       // points at the press; the drag draws its shaft
  kPolygon = 10,    // every press adds a corner, and one with the control key closes it
};

}  // namespace NUV_image
