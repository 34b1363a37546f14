// What a viewer posts to the host's window. The comments are written as those of `Command` are; a stack index
// counts all images, whatever the subset.
#pragma once

#include <cstdint>

#include "include/engine/fixed_point.h"

namespace NUV_image {

enum class Notice : std::uint32_t {
  // Loading and attaching.
  kProgress = 33792,    // (0, decoded|total): after each decoded image
  kMprAllowed = 32787,  // (0, allowed); the loader says 0 when it finds the slices irregular
  kImageCount = 32818,  // (0, images on show)
  kFrameRate = 33797,   // (0, frames a second, or 0)
  kStackAxis = 33798,   // ('X', 'Y' or 'Z', fixed distance between slices)
  kAttached = 32861,    // the last notice of Command::kAttach
  kDone = 32859,        // the engine has done all that was asked before; no command leads to it

  // What is shown.
  kCurrentImage = 32817,   // (stack index, index)
  kShownRange = 32796,     // (last stack index, first stack index), once planes were asked for
  kLayout = 32790,         // (0, columns|rows)
  kSingleCell = 32785,     // (0, 1 while one cell fills the view)
  kImageAt = 32799,        // (the wParam of Command::kAskImageAt, stack index)
  kGraphicsShown = 33795,  // (0, index): Command::kHideGraphics brought them back

  // How it is shown.
  kReset = 32772,           // the parameters of Command::kReset
  kZoom = 32800,            // (0, fixed zoom)
  kWindow = 32801,          // (fixed width, fixed centre)
  kPan = 32802,             // (y, x)
  kFlipHorizontal = 32803,  // (0, on)
  kFlipVertical = 32804,    // (0, on)
  kRotation = 32805,        // (0, degrees clockwise)
  kInverted = 32807,        // (0, on)

  // Measuring.
  kOverMeasurement = 32851,      // (0, 1 while the mouse is over one)
  kMeasurementSelected = 32857,  // (0, 1 while one is)
  kMeasurementCount = 32858,     // (0, those of the image, or of all MPR views)
  kCanCalibrate = 32894,  // without pixel spacing: (0|twice its length on the screen, 1 for a selected line)
  kTextSelected = 32895,  // (1 when it has just been made, 1 while the selected one's text can be set)

  // Presentation states.
  kHasStates = 32788,      // (stack index, 1 when that image is shown alone and has a choice)
  kHasMask = 32789,        // (0, 1 when a shown image has a mask to subtract)
  kStateSelected = 32863,  // (0, state)
  kVoiSelected = 32865,    // (1 while it is in use, VOI)

  // MPR mode.
  kMprValueRange = 32901,  // (largest, smallest value), to the first window that a slab command names
  kMprWindow = 32848,      // (centre, width), to that window too
  kMprHover = 32849,       // (x|y of the line's pivot or 0, 1 while the mouse is over a line)
  kMprSlabAtEnd = 32945,   // (0, 1 or -1): the wheel can move the slab no further that way

  // To the window that has asked for a video of n frames. Frame n - 1 says that the file is there.
  kVideoProgress = 32778,  // (n - 1, the frame that was written or a failure)

  // For a partner: pass each on as the `Command` of that name.
  kPartnerAxisX = 32879,  // (fixed extent, fixed centre) of the volume, in mm
  kPartnerAxisY = 32880,
  kPartnerAxisZ = 32878,
  kPartnerZoom = 32882,     // (0, fixed zoom) at which the MPR views fill their cells
  kShowImage = 32816,       // (1, stack index): the partner has paged beyond this stack, and is to come back
  kMprRestoreTool = 32838,  // the mouse is over no line
};

// The failures of `Notice::kVideoProgress`.
inline constexpr std::int32_t kVideoFailed = -1;    // or it was cancelled
inline constexpr std::int32_t kVideoNotBegun = -2;  // no temporary file, or no rate

}  // namespace NUV_image
