/*
 * Gives modules fixed numbers, which select the `TanDICOMObjectModule` specialization at compile
 * time and let `CreateCopy` refuse a set of another module at run time.
 */
#pragma once

#include <cstdint>

namespace ndl {

enum class ModuleNumber : std::uint8_t {
  kOverlay = 1,
  kDisplayedArea = 3,
  kGraphicAnnotation = 4,
  kSpatialTransformation = 5,
  kVOILUT = 7,
  kSoftcopyVOILUT = 8,
  kModalityLUT = 9,
  kPresentationLUT = 10,
  kPaletteColorLUT = 11,
  kPixelData = 13,
  kImagePixel = 14,
  kMultiFrame = 15,
  kImagePlane = 16,
  kGeneralImage = 17,
  kSOPCommon = 18,
  kRelationship = 20,
  kIdentification = 21,
  kShutter = 22,
  kMask = 23,
  kFunctionalGroups = 28,
};

}  // namespace ndl
