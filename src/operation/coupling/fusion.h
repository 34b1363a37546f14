// A partner's pictures, blended with our own and shown in the fusion window.
#pragma once

#include <variant>
#include <vector>

#include "operation/cells/painter.h"

namespace NUV_image {

// In its second layer a cell keeps a picture of the partner's, and behind that its own blend. The pictures
// are numbered as they are shown, so an enlarged cell is blended with the one that the first cell keeps. That
// lies in the middle. The blend takes the place of the cell's own picture, and is black where the partner's
// doesn't reach.
class TgbImageEngineBlendingOperation : private TgbImageEngineDrawBufferOperation {
 public:
  using TgbImageEngineDrawBufferOperation::TgbImageEngineDrawBufferOperation;

  // Blends every shown cell anew, and paints that into the fusion window. Nothing happens without one, and
  // nothing is painted before every cell has its partner's picture.
  bool Execute() const;
  // Without the partner's pictures there is nothing to show.
  void End() const;

 private:
  // With the partner's picture of that number. The module's fusion ratio is the share of the cell's own.
  // Without both pictures nothing happens.
  void BlendCell(TgbImageMatrixCell& cell, std::int32_t number) const;
};

namespace fusion_step {

// It is shown with that of the last cell.
struct Picture {
  std::int32_t number = 0;
  platform::Size size;
  std::vector<std::uint8_t> rows;  // as a pixel buffer has them
  std::int32_t drop = 0;           // it lies so many rows below the middle
};
// The share of our own pictures changes by so much, between 0 and 1.
struct Weight {
  double step = 0;
};

}  // namespace fusion_step

using FusionStep = std::variant<fusion_step::Picture, fusion_step::Weight>;

// Its sub-kind is the index of the step.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kFusion> {
  bool Execute(const OperationSetting& setting);

  FusionStep step;
};

}  // namespace NUV_image
