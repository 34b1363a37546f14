// What one presentation state says about one image.
#pragma once

#include <string>
#include <string_view>

#include "module/presentation/displayed_area.h"
#include "module/presentation/graphic_annotation.h"
#include "module/presentation/modality_lut.h"
#include "module/presentation/overlay.h"
#include "module/presentation/palette_color_lut.h"
#include "module/presentation/presentation_lut.h"
#include "module/presentation/shutter.h"
#include "module/presentation/spatial_transformation.h"
#include "module/presentation/voi_lut.h"
#include "stack/states/lookup_table_view.h"
#include "stack/states/mask_operations.h"

namespace ndl {

struct TanDICOMStackViewSettings {
  ndl_impl::TanStackViewActiveTemplateContainer<iDISPLAYED_AREA> DisplayedArea;
  ndl_impl::TanStackViewActiveTemplateContainer<iSPATIAL_TRANSFORMATION> SpatialTransformation;
};

struct TanDICOMStackViewLookupTables {
  ndl_impl::TanDICOMStackViewLookupTablesImpl<iDICOM_VOI_LUT> VOILUT;
  ndl_impl::TanDICOMStackViewLookupTablesImpl<iDICOM_MODALITY_LUT> ModalityLUT;
  ndl_impl::TanDICOMStackViewLookupTablesImpl<iDICOM_PRESENTATION_LUT> PresentationLUT;
  ndl_impl::TanDICOMStackViewLookupTablesImpl<iPALETTE_COLOR_LUT> PaletteColorLUT;
};

struct TanDICOMStackViewObjects {
  ndl_impl::TanStackViewTemplateContainer<iDICOM_OVERLAY> Overlay;
  ndl_impl::TanStackViewTemplateContainer<iGRAPHIC_ANNOTATION> GraphicAnnotation;
  ndl_impl::TanStackViewTemplateContainer<iSHUTTER> Shutter;
};

struct TanDICOMStackViewOperations {
  ndl_impl::TanDICOMPresentationStateMaskOperations MaskOperations;
};

// A value; its copies list the same items. Displayed areas and annotations that come from a
// presentation-state file are listed without being switched on: ask those views for their count.
struct TanStackViewPresentationState {
  static constexpr char kLatestDate[] = "99991231";
  static constexpr char kLatestTime[] = "235959.999999";

  // These keep the text, and make the key of its digits; those that it lacks are the latest possible.
  TanStackViewPresentationState& SetCreationDate(std::string_view date);
  TanStackViewPresentationState& SetCreationTime(std::string_view time);

  TanDICOMStackViewSettings Settings;
  TanDICOMStackViewLookupTables LookupTables;
  TanDICOMStackViewObjects Objects;
  TanDICOMStackViewOperations Operations;

  std::string Label;
  std::u16string Description;
  std::string CreationDate;
  std::string CreationTime;
  std::string CreationDateKey = kLatestDate;
  std::string CreationTimeKey = kLatestTime;
};

// Whether `a` is the older one.
bool PresentationStateLess(const TanStackViewPresentationState& a, const TanStackViewPresentationState& b);

}  // namespace ndl
