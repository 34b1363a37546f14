// The attributes by which modules are found, and those that several of them share. A module names the rest at
// the top of its source.
#pragma once

#include "element/tag.h"

namespace NUV_dicom::tags {

// The upper 16 bits are the group and the lower 16 the element, with the digit mark between them:
// this one is group 0008, element 0005. The list ascends by the whole number, as the elements of a
// data set do, so a new tag goes in by its value.
inline constexpr TanTag kSpecificCharacterSet = 0x0008'0005;
inline constexpr TanTag kImageType = 0x0008'0008;
inline constexpr TanTag kSOPClassUID = 0x0008'0016;
inline constexpr TanTag kSOPInstanceUID = 0x0008'0018;
inline constexpr TanTag kContentDate = 0x0008'0023;
inline constexpr TanTag kContentTime = 0x0008'0033;
inline constexpr TanTag kReferencedSeriesSequence = 0x0008'1115;
inline constexpr TanTag kReferencedImageSequence = 0x0008'1140;
inline constexpr TanTag kSliceThickness = 0x0018'0050;
inline constexpr TanTag kShutterShape = 0x0018'1600;
inline constexpr TanTag kSeriesInstanceUID = 0x0020'000E;
inline constexpr TanTag kInstanceNumber = 0x0020'0013;
// Says where the first pixel of a slice lies. The row and column directions come from the
// orientation below, and it takes both to place a slice in the patient.
inline constexpr TanTag kImagePositionPatient = 0x0020'0032;
inline constexpr TanTag kImageOrientationPatient = 0x0020'0037;
inline constexpr TanTag kPixelSpacing = 0x0028'0030;
inline constexpr TanTag kWindowCenter = 0x0028'1050;
inline constexpr TanTag kRecommendedViewingMode = 0x0028'1090;
inline constexpr TanTag kVOILUTSequence = 0x0028'3010;
inline constexpr TanTag kSoftcopyVOILUTSequence = 0x0028'3110;
inline constexpr TanTag kMaskSubtractionSequence = 0x0028'6100;
inline constexpr TanTag kGraphicAnnotationSequence = 0x0070'0001;
inline constexpr TanTag kTextObjectSequence = 0x0070'0008;
inline constexpr TanTag kGraphicObjectSequence = 0x0070'0009;
inline constexpr TanTag kImageHorizontalFlip = 0x0070'0041;
inline constexpr TanTag kDisplayedAreaSelectionSequence = 0x0070'005A;
inline constexpr TanTag kPresentationLUTSequence = 0x2050'0010;
inline constexpr TanTag kPresentationLUTShape = 0x2050'0020;
// Of the first overlay only. Further overlays repeat the same elements in the even groups after
// it, so the second has its rows at 0x6002'0010.
inline constexpr TanTag kOverlayRows = 0x6000'0010;

}  // namespace NUV_dicom::tags

namespace ndl_impl {

namespace tags = NUV_dicom::tags;
using NUV_dicom::TanTag;

}  // namespace ndl_impl
