// Telling a partner where the images lie. A send waits until the window has taken it.
#pragma once

#include <vector>

#include "include/engine/records.h"
#include "operation/coupling/stack_geometry.h"

namespace NUV_image {

class TgbImagePlaneDataSender : private StackGeometry {
 public:
  using StackGeometry::StackGeometry;

  // One record for each run of images; no bytes without any plane. Answers how many images had been read: the
  // others are only supposed to go on as their run began.
  std::int32_t SendPlaneData(platform::WindowHandle window) const;

 private:
  struct Run {
    std::int32_t start;
    std::int32_t count;
    PatientVector step;  // 0 for an image that stands alone
  };

  std::vector<Run> FindRuns() const;
  bool Continues(const Run& run, std::int32_t index) const;
  IMAGE_PLANE_DATA Describe(const Run& run) const;
};

class TgbTandemDataSender : private StackGeometry {
 public:
  using StackGeometry::StackGeometry;

  // False, with the record as it was, without an image.
  bool Fill(TandemRecord& record) const;
  // What the window answers.
  platform::LParam Send(platform::WindowHandle window) const;
  // An empty record, after which the partner no longer shifts its images.
  static void TakeLeave(platform::WindowHandle window);
  // Where in the stack that image is. False when that isn't known, or when the tandem record doesn't tell how
  // it is turned.
  bool FillPlace(std::int32_t image, ViewStateRecord& record) const;
};

}  // namespace NUV_image
