#include "listener/stack_axes.h"

#include "include/engine/notices.h"
#include "mpr/view_orientation.h"
#include "mpr/volume_box.h"
#include "platform/windows/window.h"

namespace NUV_image {
namespace {

SpacingsRecord SpacingsOf(const TgbImageInstanceStack& images) {
  const TgbImageInstanceModule& module = images.GetModule();
  const TgbViewImageOrientation orientation(*images.GetImageSet(), 0);
  SpacingsRecord record{};
  record.spacing[0] = module.GetColumnSpacing();
  record.spacing[1] = module.GetRowSpacing();
  record.spacing[2] = module.GetSliceDistance();

  const TgbViewImageOrientation::Axes& axes = orientation.axes();
  record.row_axis = 'X' + axes.row;
  record.column_axis = 'X' + axes.column;
  record.normal_axis = 'X' + axes.slice;
  return record;
}

}  // namespace

void TellStackAxis(platform::WindowHandle window, const TgbImageInstanceStack& images) {
  platform::PostToWindow(window, Notice::kStackAxis, SpacingsOf(images).normal_axis,
                         ToFixedPoint(images.GetModule().GetSliceDistance()));
}

void SendSpacings(platform::WindowHandle window, const TgbImageInstanceStack& images) {
  TellStackAxis(window, images);
  platform::SendCopyData(window, Record::kSpacings, platform::BytesOf(SpacingsOf(images)));
}

void SendVolumeBox(platform::WindowHandle window, const ImageSetDescription& volume) {
  platform::SendCopyData(window, Record::kVolumeBox, platform::BytesOf(VolumeBoxOf(volume)));
}

void TellVolumeAxes(platform::WindowHandle window, const ImageSetDescription& volume) {
  constexpr Notice kNotices[] = {Notice::kPartnerAxisX, Notice::kPartnerAxisY, Notice::kPartnerAxisZ};
  const VolumeBoxRecord box = VolumeBoxOf(volume);
  for (std::size_t axis = 0; axis < std::size(kNotices); ++axis) {
    platform::PostToWindow(window, kNotices[axis], ToFixedPoint(box.extent[axis]),
                           ToFixedPoint(box.centre[axis]));
  }
}

}  // namespace NUV_image
