// What a measurement says, on the screen and in an export.
#pragma once

#include "include/components/visual_object.h"

namespace visual_object {

// A format holds units and names that users have typed, so it never goes near `printf`: `value` takes the
// place of the first "%.Nf", and the rest stands as it is.
std::u16string WithValue(std::u16string_view format, double value);
// A format that has none is a finished text, for axes of different units.
bool HasPlaceForValue(std::u16string_view format);

std::u16string XmlElement(NUV_image::MeasurementKind kind, std::span<const platform::RealPoint> points,
                          std::u16string_view text, const NUV_image::ExportMapping& mapping);

}  // namespace visual_object
