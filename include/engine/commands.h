// What a host posts to the listener thread of a viewer, beside the mouse messages that it forwards unchanged.
//
// A comment in brackets gives (wParam, lParam); a command without one takes none. "a|b" is `PackWords(a, b)`,
// and "fixed" is `ToFixedPoint`. An index counts the images that are on show, which are only the marked ones
// while the subset is on. Those marked * are dropped while a newer one of their number waits, unless an
// export is to show them. A number without a name does nothing, but changes the mode where it lies among
// those that do.
#pragma once

#include <cstdint>
#include <optional>

#include "include/engine/fixed_point.h"

namespace NUV_image {

enum class Command : std::uint32_t {
  // In either mode.
  kPrintMatrix = 32769,      // * one copy of the view on the default printer
  kRepaint = 32770,          // * paints the window again without rendering
  kResize = 32771,           // * (right|bottom, left|top)
  kReset = 32772,            // (any, any): the view as it began; in image mode Notice::kReset echoes the two
  kSetMouseTool = 32773,     // (0, MouseTool); 0 to 3 and 9 to 13 select their mode. In MPR for one drag
  kSetPartner = 32774,       // (partner's window, secondary window or 0): sends it axes and Record::kTandem,
                             // and an empty one to the former partner
  kRedraw = 32776,           // renders and paints again
  kExportView = 32777,       // (0, window): it gets Record::kView
  kMagnifierMode = 32779,    // (0, on)
  kSpareSwitch = 32780,      // accepted, without effect
  kShowOverlays = 32781,     // (0, on)
  kShowAnnotations = 32782,  // (0, on)
  kShowCurves = 32783,       // (0, on): only redraws
  kApplyDisplayedArea = 32784,  // the area, turn and flip of the presentation state
  kMeasurementMode = 32785,     // (keep the type, on)
  kHideGraphics = 32786,        // (0, hide): overlays, annotations, reference lines and view notices
  kMprMode = 32787,             // (0, on)
  kCancelJob = 32797,           // stops a print, also on paper, a video or a new stack
  kCapture = 32798,             // (width|height, window): it gets Record::kCapture
  kShowImage = 32816,           // * (1 when lParam counts all images, index); ignored in MPR mode

  // The others from 32790 to 32829 leave MPR mode.
  kSetLayout = 32790,        // (0, columns|rows)
  kSetFusionWindow = 32791,  // (0, window): where fused pictures are painted
  kSendView = 32794,         // (0, window): it gets Record::kViewState
  kSendPlanes = 32795,       // (0, window or 0 to stop): it gets Record::kPlanes, once MPR mode has ended
  kLinkedPlane = 32796,      // the partner's Notice::kShownRange, with kPageToPlane or without
  kAskImageAt = 32799,       // (any, x|y): answered by Notice::kImageAt
  kZoom = 32800,             // (0, fixed zoom), held between 0.1 and 10, unless the image fits beyond
  kWindow = 32801,           // (0, width|centre)
  kPan = 32802,              // (0, dx|dy), in pixels of a single view
  kFlipHorizontal = 32803,   // left and right change places
  kFlipVertical = 32804,     // top and bottom change places
  kTurnRight = 32805,        // a quarter turn, clockwise
  kTurnLeft = 32806,         // a quarter turn back
  kInvert = 32807,           // (0, on)
  kAutoWindow = 32808,       // each image's own range of values in place of its VOI
  kNextImage = 32810,        // every cell moves on by one
  kPreviousImage = 32811,    // and back
  kLastPage = 32812,         // the last images
  kFirstPage = 32813,        // the first images
  kNextPage = 32814,         // on by as many images as there are cells
  kPreviousPage = 32815,     // and back
  kBarrier = 32817,          // (0, address of an atomic int32): 0 once all before it is painted
  kSubsetOn = 32822,         // only the marked images
  kSubsetOff = 32823,        // all images again
  kToggleMark = 32824,       // (0, x|y)
  kToggleOwnView = 32825,    // (0, x|y): the image stops or resumes following the others
  kFitAll = 32826,           // every image fills its cell
  kTrueSizeMode = 32827,     // only redraws
  kClearMarks = 32828,       // of all images
  kClearOwnViews = 32829,    // of all images

  // Only while the magnifier is on.
  kLensZoom = 32830,     // (0, per cent), held between 100 and 1000
  kLensWindow = 32831,   // (0, width|centre)
  kLensSize = 32832,     // (0, pixels)
  kLensShape = 32833,    // (0, 1 for an ellipse)
  kLensFollows = 32834,  // (0, on): it takes the window of the image

  // These enter MPR mode: all from 32835 to 32849, and from 32899 to 32908.
  kMprFusionWindow = 32835,   // (0, window): where fused pictures are painted
  kMprFusionPartner = 32836,  // (fusion without one, partner's window or 0): both volumes start over
  kMprFusionTool = 32837,     // a drag changes the weight; the lines go
  kMprRestoreTool = 32838,    // the chosen tool again, after a hover over a line
  kMprWindow = 32839,         // (1 for Notice::kMprWindow, width|centre)
  kMprSlabMiddle = 32840,     // (0, window for notices or 0): a slab shows its middle slice
  kMprSlabMinimum = 32841,    // the same for its smallest values
  kMprSlabMean = 32842,       // its means
  kMprSlabMaximum = 32843,    // its largest values
  kMprPanTool = 32844,        // each of these chooses a mouse tool for good
  kMprPositionTool = 32845,
  kMprThicknessTool = 32846,
  kMprZoomTool = 32847,
  kMprWindowTool = 32848,
  kMprPointTool = 32900,
  kMprPartnerHover = 32849,  // (mouse x|y or 0, pivot x|y): the next drag turns the line there
  kMprInvert = 32899,        // (0, on)
  kMprFit = 32902,           // the views fill their cells, unless a partner has other spacings
  kLastMprSwitch = 32908,    // does no more

  // Measuring.
  kSetMeasurementType = 32850,   // (0, MeasurementType)
  kClearMeasurements = 32853,    // of the image
  kDeleteMeasurement = 32854,    // the selected one
  kDeselectMeasurement = 32855,  // none is selected afterwards
  kShowMeasurements = 32856,     // (0, on)
  kSpareMeasurement = 32892,     // accepted, without effect
  kKeepMeasurementType = 32893,  // (0, on): the type stays chosen for the next press
  kSendMeasurementText = 32896,  // (0, window): it gets Record::kMeasurementText

  // The host's window, and presentation states. Attaching and selecting leave MPR mode.
  kDropWindow = 32859,           // nothing is painted or told any more
  kAttach = 32860,               // (0, window or 0): the first picture; Notice::kAttached ends its notices
  kListStates = 32862,           // (0, index): answered by Record::kStateLabels and Notice::kStateSelected
  kSelectState = 32863,          // (0, state); 0 is the image as it was acquired, -1 the state that it has
  kListVois = 32864,             // (window, index): it gets Record::kVoiLabels and Notice::kVoiSelected
  kSelectVoi = 32865,            // (0, VOI)
  kSendLens = 32866,             // (0, window): it gets Record::kLens
  kShowInformation = 32868,      // (0, on): the texts in the corners
  kMprRenew = 32869,             // in MPR mode: reads the volume again, and windows all its values
  kPauseNotices = 33059,         // the viewer goes on working, but neither paints nor tells
  kResumeNotices = 33060,        // until this
  kHoldLoading = 33069,          // frames are loaded no further
  kResumeLoading = 33070,        // until this
  kCancelStackCreation = 32981,  // as kCancelJob
  kSpare = 33801,                // accepted, without effect

  // The geometry of a partner's volume, in MPR mode. Lengths are fixed, in mm.
  kPartnerSpacingX = 32870,  // (0, spacing)
  kPartnerSpacingY = 32871,
  kPartnerSpacingZ = 32872,
  kPartnerBoxX = 32873,  // (extent, centre): slabs start over, inside a smaller x and y; z holds both
  kPartnerBoxY = 32874,
  kPartnerBoxZ = 32875,
  kPartnerAxisZ = 32878,  // the partner's Notice of the same name
  kPartnerAxisX = 32879,
  kPartnerAxisY = 32880,
  kPartnerZoom = 32882,
  kSendVolumeBox = 32876,  // (0, window), in either mode: it gets Record::kVolumeBox
  kSendSpacings = 32877,   // (0, window), in either mode: it gets Notice::kStackAxis and Record::kSpacings

  // The navigation view of MPR mode, and which view is large.
  kOpenNavigation = 32919,      // (0, its window): the first one stays until the viewer closes
  kNavigationRedraw = 32920,    // renders and paints it again
  kNavigationResize = 32921,    // to the client area of its window
  kNavigationAngle = 32922,     // (0, degrees): the nearest projection
  kNavigationNext = 32923,      // the next projection
  kNavigationPrevious = 32924,  // and back
  kNavigationRepaint = 32925,   // without rendering
  kNavigationPick = 32926,      // (0, x|y): the planes move to the brightest voxel behind that point
  kNavigationTarget = 32928,    // (0, keep): repaints, with 0 without the cross of the last pick
  kNavigationInvert = 32929,    // (0, on)
  kMprShowAxial = 32941,        // that view becomes the large one, and the wheel's
  kMprShowCoronal = 32942,
  kMprShowSagittal = 32943,
  kMprShowAll = 32944,   // four cells of one size
  kMprSnapshot = 32979,  // * (0, width|height), in MPR mode: the host's window gets Record::kMprSnapshot

  // The engine's own. Only the first is for hosts too: in MPR mode (number, window) asks for its record.
  kTriangulationPoint = 32927,
  kLinkedImageSet = 33061,
  kViewTaken = 33062,
  kFollowPartner = 33063,
  kImageTried = 33064,
  kHostRequest = 33065,
  kFittingZoom = 33066,
  kReady = 33080,
};

// In the lParam of `kLinkedPlane`: show the nearest parallel image, and lines only when there is none.
inline constexpr std::uint32_t kPageToPlane = 0x80000000;

// What a drag with the left button does.
enum class MouseTool : std::uint8_t {
  kZoom = 0,
  kWindow = 1,
  kPan = 2,
  kPage = 3,
  kMaskWeight = 4,
  kLensZoom = 5,
  kLensWindow = 6,
  kLensMove = 7,
  kLensSize = 8,
  kMprZoom = 9,
  kMprWindow = 10,
  kMprPan = 11,
  kMprThickness = 12,
  kMprPosition = 13,
  kMprTurnLine = 14,
  kMprFusion = 15,
  kMprPoint = 16,
  kSharpen = 17,
};

// True for a command that enters MPR mode, or stays there, and false for one of image mode. Those that serve
// either mode give nothing, and so does `kAttach`, which begins anew with the images.
constexpr std::optional<bool> ChoosesMpr(Command command, std::int64_t lparam) {
  using enum Command;
  constexpr auto is_within = [](auto value, auto first, auto last) {
    return value >= first && value <= last;
  };
  switch (command) {
    case kMprMode:
      return lparam != 0;
    case kSetMouseTool:
      if (is_within(MouseTool(lparam), MouseTool::kZoom, MouseTool::kPage)) return false;
      if (is_within(MouseTool(lparam), MouseTool::kMprZoom, MouseTool::kMprPosition)) return true;
      return std::nullopt;
    case kSelectState:
    case kSelectVoi:
      return false;
    case kSendPlanes:
    case kLinkedPlane:
    case kCancelJob:
    case kCapture:
    case kShowImage:
      return std::nullopt;
    default:
      if (is_within(command, kSetLayout, kClearOwnViews)) return false;
      if (is_within(command, kMprFusionWindow, kMprPartnerHover) ||
          is_within(command, kMprInvert, kLastMprSwitch)) {
        return true;
      }
      return std::nullopt;
  }
}

}  // namespace NUV_image
