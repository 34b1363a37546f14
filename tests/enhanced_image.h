// The data set of an enhanced CT image, and functional groups to put into it.
#pragma once

#include "tests/data_sets.h"

namespace enhanced {

namespace tags = NUV_dicom::tags;

// Like the other groups here, a sequence with a single item that holds the values.
inline Attribute Laterality(std::string side) { return Sequence(0x0020'9071, {{{0x0020'9072, side}}}); }
// Takes three numbers with backslashes between them, such as "0\0\1.5".
inline Attribute Position(std::string xyz) {
  return Sequence(0x0020'9113, {{{tags::kImagePositionPatient, xyz}}});
}
inline Attribute Content(std::string stack, std::string place, std::string time) {
  return Sequence(0x0020'9111, {{{0x0020'9056, stack}, {0x0020'9057, place}, {0x0020'9128, time}}});
}
// With the values of kShared, a stored 1064 becomes 1 * 1064 - 1024 = 40, the centre of its
// window.
inline Attribute Rescale(std::string slope, std::string intercept) {
  return Sequence(0x0028'9145, {{{tags::kRescaleIntercept, intercept}, {0x0028'1053, slope}}});
}
inline Attribute Window(std::string center, std::string width) {
  return Sequence(0x0028'9132, {{{tags::kWindowCenter, center}, {0x0028'1051, width}}});
}

// Groups that hold for all frames; what differs from frame to frame goes into `per_frame` of
// Image.
inline const Attributes kShared = {
    Laterality("LEFT"),
    Content("1", "", ""),
    Rescale("1", "-1024"),
    Window("40", "400"),
    Sequence(0x0018'9329, {{{0x0008'9007, "ORIGINAL\\PRIMARY\\AXIAL\\NONE"}}}),
    Sequence(0x0028'9110, {{{tags::kPixelSpacing, "0.5\\0.25"}, {tags::kSliceThickness, "2"}}}),
};

// `per_frame` has one entry for each frame, in order. The number of frames is written as given and
// not counted from that list, so the caller keeps the two in step.
inline Attributes Image(std::int64_t frames, std::vector<Attributes> per_frame) {
  return {{tags::kContentDate, "20240229"},
          {tags::kContentTime, "1200"},
          {tags::kInstanceNumber, "1"},
          {tags::kNumberOfFrames, std::to_string(frames)},
          Sequence(tags::kSharedFunctionalGroupsSequence, {kShared}),
          Sequence(0x5200'9230, std::move(per_frame))};
}

}  // namespace enhanced
