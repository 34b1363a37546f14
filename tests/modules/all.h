// All modules, for the programs that go through them.
#pragma once

#include "tests/modules/graphics.h"
#include "tests/modules/image.h"
#include "tests/modules/tables.h"

// Calls `visit` with a new, empty set of each module, in the order of their numbers.
void ForEachModule(auto visit) {
  using enum ndl::ModuleNumber;
  using ndl_impl::TanDICOMObjectModuleSet;
  visit(TanDICOMObjectModuleSet<kOverlay>());
  visit(TanDICOMObjectModuleSet<kDisplayedArea>());
  visit(TanDICOMObjectModuleSet<kGraphicAnnotation>());
  visit(TanDICOMObjectModuleSet<kSpatialTransformation>());
  visit(TanDICOMObjectModuleSet<kVOILUT>());
  visit(TanDICOMObjectModuleSet<kSoftcopyVOILUT>());
  visit(TanDICOMObjectModuleSet<kModalityLUT>());
  visit(TanDICOMObjectModuleSet<kPresentationLUT>());
  visit(TanDICOMObjectModuleSet<kPaletteColorLUT>());
  visit(TanDICOMObjectModuleSet<kPixelData>());
  visit(TanDICOMObjectModuleSet<kImagePixel>());
  visit(TanDICOMObjectModuleSet<kMultiFrame>());
  visit(TanDICOMObjectModuleSet<kImagePlane>());
  visit(TanDICOMObjectModuleSet<kGeneralImage>());
  visit(TanDICOMObjectModuleSet<kSOPCommon>());
  visit(TanDICOMObjectModuleSet<kRelationship>());
  visit(TanDICOMObjectModuleSet<kIdentification>());
  visit(TanDICOMObjectModuleSet<kShutter>());
  visit(TanDICOMObjectModuleSet<kMask>());
  visit(TanDICOMObjectModuleSet<kFunctionalGroups>());
}

// "NUMBER COUNT" and the items, parted by " |".
template <typename Item>
std::string DescribeSet(const ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<Item>& set) {
  std::string text = Shown(set.GetModuleNumber()) + ' ' + Shown(set.Count());
  for (const Item& item : set) text += (&item == &set.Front() ? "" : " |") + Describe(item);
  return text;
}
