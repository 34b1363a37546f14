// Telling a partner where the images lie. A send waits until the window has taken it.
#pragma once

#include <vector>

#include "operation/coupling/stack_geometry.h"

namespace NUV_image {

class TgbImagePlaneDataSender : private StackGeometry {
 public:
  using StackGeometry::StackGeometry;

  // One record for each run of images; no bytes without any plane. Answers the last image that had been read,
  // or -1: those behind it are only supposed to go on as their run began.
  std::int32_t SendPlaneData(platform::WindowHandle window) const;

 private:
  std::vector<std::int32_t> FindRunStarts() const;
  bool Continues(std::int32_t start, std::int32_t index) const;
  IMAGE_PLANE_DATA DescribeRun(std::int32_t start, std::int32_t end) const;
};

class TgbTandemDataSender : private StackGeometry {
 public:
  using StackGeometry::StackGeometry;

  // False, with the record as it was, without an image.
  bool Fill(TandemRecord& record) const;
  // What the window answers.
  platform::LParam Send(platform::WindowHandle window) const;
};

}  // namespace NUV_image
