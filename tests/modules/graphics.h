// As text: what names a presentation state, and what it draws on its images or hides of them.
#pragma once

#include "module/presentation/graphic_annotation.h"
#include "module/presentation/identification.h"
#include "module/presentation/mask.h"
#include "module/presentation/overlay.h"
#include "module/presentation/relationship.h"
#include "module/presentation/shutter.h"
#include "tests/modules/fields.h"

// Each `Field` begins with its own space, so the parts are simply added up without separators, and
// the whole text begins with a space too. The date and the time share one field, parted by a
// comma.
inline std::string Describe(const ndl::iPRESENTATION_STATE_IDENTIFICATION& item) {
  return Field("number", item.GetInstanceNumber()) + Field("label", item.GetContentLabel()) +
         Field("description", item.GetContentDescription()) +
         Field("creator", item.GetContentCreatorsName()) +
         Field("created", item.GetPresentationCreationDate(), item.GetPresentationCreationTime());
}

// The images add one `image` field each through the overload in fields.h. Without referenced
// images only the series remains.
inline std::string Describe(const ndl::iPRESENTATION_STATE_RELATIONSHIP& item) {
  return Field("series", item.GetSeriesInstanceUID()) + Describe(item.ReferencedImages());
}

inline std::string Describe(const ndl::iDICOM_OVERLAY& item) {
  // `GetBitmap8` fills a buffer that the caller provides, so this must have its full size, one
  // byte per pixel, before the call.
  std::vector<std::uint8_t> pixels(item.GetPixelCount());
  item.GetBitmap8(pixels);
  // `Shown` would print a bare character as its number, 71 for a G, so it is wrapped in a string
  // of length 1. The pixels are summed up as the count of bytes that equal 1, not listed.
  return Field("plane", item.GetPlaneIndex()) + Field("type", std::string(1, item.GetType())) +
         Field("rows", item.GetRows()) + Field("columns", item.GetColumns()) +
         Field("origin", item.GetOriginRow(), item.GetOriginColumn()) +
         Field("set", std::ranges::count(pixels, 1)) + Field("description", item.GetDescription()) +
         Field("label", item.GetLabel());
}

// Flattens the points into one list, x before y: (1,2) and (3,4) become `points=1,2,3,4`. The
// factor 1.0 turns coordinates of any number type into doubles, so that points of different types
// can share this function.
inline std::string PointsField(const auto& points) {
  std::vector<double> coordinates;
  for (const auto& point : points) coordinates.insert(coordinates.end(), {1.0 * point.x, 1.0 * point.y});
  return Field("points", coordinates);
}

inline std::string Describe(const ndl::iSHUTTER& item) {
  // Only one of two fields is written: the overlay plane if there are no vertices, otherwise the
  // points. So a shutter with vertices doesn't show its overlay index.
  return Field("shape", item.GetShape()) +
         (item.Vertices().IsEmpty() ? Field("plane", item.GetOverlayIndex()) : PointsField(item.Vertices())) +
         Field("grey", item.Presentation().grey) + Field("color", item.Presentation().color);
}

inline std::string Describe(const ndl::iMASK& item) {
  std::string text =
      Field("operation", item.GetMaskOperation()) + Field("mode", item.GetRecommendedViewingMode());
  // Mask frames and ranges get a field each, with the name repeated, and none at all when the list
  // is empty. A reader must therefore expect several `mask` and `range` fields in one item.
  for (const auto& frame : item.MaskFrameNumbers()) text += Field("mask", frame.GetFrameNumber());
  for (const auto& range : item.ApplicableFrameRanges())
    text += Field("range", range.GetFirstFrame(), range.GetLastFrame());
  return text + Field("offset", item.GetTIDOffset()) + Field("averaging", item.GetContrastFrameAveraging()) +
         Field("shift", item.SubPixelShift().GetRowShift(), item.SubPixelShift().GetColumnShift()) +
         Field("id", item.GetSubtractionItemID()) + Field("explanation", item.GetMaskOperationExplanation());
}

inline std::string Describe(const ndl::iGRAPHIC_OBJECT& object) {
  return Field("graphic", object.GetGraphicType()) + Field("units", object.GetUnits()) +
         Field("filled", object.IsFilled()) + PointsField(object.GetPoints());
}

// A placement begins with its units.
inline std::string Describe(const ndl::iTEXTUAL_OBJECT& object) {
  std::string text = Field("text", object.GetText());
  // An empty box is left out entirely, rather than shown with meaningless zeros.
  if (const ndl::iBOUNDING_BOX& box = object.GetBoundingBox(); !box.IsEmpty()) {
    text += Field("box", box.GetUnits(), box.GetTopLeftX(), box.GetTopLeftY(), box.GetBottomRightX(),
                  box.GetBottomRightY()) +
            Field("justification", box.GetJustification());
  }
  // This isn't an alternative to the box: a text can have both placements, and then the box comes
  // first.
  if (const ndl::iANCHOR_POINT& anchor = object.GetAnchorPoint(); !anchor.IsEmpty()) {
    text += Field("anchor", anchor.GetUnits(), anchor.GetX(), anchor.GetY()) +
            Field("visible", anchor.GetVisibility());
  }
  return text;
}

// Graphic objects come before text objects, and nothing marks where one ends except the `graphic`
// or `text` field that begins the next. As this is no template, the overloads for both kinds of
// object must be declared above it.
inline std::string Describe(const ndl::iGRAPHIC_ANNOTATION& item) {
  std::string text = Field("layer", item.GetLayer()) + Describe(item.GetReferencedImages());
  for (const auto& object : item.GetGraphicObjects()) text += Describe(object);
  for (const auto& object : item.GetTextObjects()) text += Describe(object);
  return text;
}
