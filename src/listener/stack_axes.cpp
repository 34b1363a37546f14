/*
 * Works out spacing, axes and box afresh from the images on each call and passes them to a window.
 * Notices carry single numbers in fixed point, while records carry the bytes of a whole structure.
 */
#include "listener/stack_axes.h"

#include <algorithm>

#include "include/engine/notices.h"
#include "mpr/view_orientation.h"
#include "mpr/volume_shape.h"
#include "platform/windows/window.h"

namespace NUV_image {
namespace {

// The axes are numbers from 0, added to 'X' to make a letter: 1 gives 'Y'. Image 0 speaks for the
// whole stack. The record starts zeroed because its bytes are sent as they are.
SpacingsRecord SpacingsOf(const TgbImageInstanceStack& images) {
  const TgbViewImageOrientation orientation(*images.GetImageSet(), 0);
  SpacingsRecord record{};
  std::ranges::copy(VolumeShape(images).spacing(), record.spacing);

  const TgbViewImageOrientation::Axes& axes = orientation.axes();
  record.row_axis = 'X' + axes.row;
  record.column_axis = 'X' + axes.column;
  record.normal_axis = 'X' + axes.slice;
  return record;
}

}  // namespace

void TellStackAxis(platform::WindowHandle window, const TgbImageInstanceStack& images) {
  const SpacingsRecord spacings = SpacingsOf(images);
  platform::PostToWindow(window, Notice::kStackAxis, spacings.normal_axis,
                         ToFixedPoint(spacings.spacing[kAxisZ]));
}

void SendSpacings(platform::WindowHandle window, const TgbImageInstanceStack& images) {
  TellStackAxis(window, images);
  platform::SendCopyData(window, Record::kSpacings, platform::BytesOf(SpacingsOf(images)));
}

void SendVolumeBox(platform::WindowHandle window, const TgbImageInstanceStack& images) {
  platform::SendCopyData(window, Record::kVolumeBox, platform::BytesOf(VolumeShape(images).Box()));
}

// Extent first, centre second, as TakePartnerExtent and HandlePartnerCommand read them. Keep z
// last: a new z centre makes the receiver fit its zoom, and the other two should be there by then.
void TellVolumeAxes(platform::WindowHandle window, const TgbImageInstanceStack& images) {
  constexpr Notice kNotices[] = {Notice::kPartnerAxisX, Notice::kPartnerAxisY, Notice::kPartnerAxisZ};
  const VolumeBoxRecord box = VolumeShape(images).Box();
  for (std::size_t axis = 0; axis < std::size(kNotices); ++axis) {
    platform::PostToWindow(window, kNotices[axis], ToFixedPoint(box.extent[axis]),
                           ToFixedPoint(box.centre[axis]));
  }
}

}  // namespace NUV_image
