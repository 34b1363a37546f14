#include "operation/coupling/fusion.h"

#include <algorithm>

#include "render/kernels/raster.h"
#include "render/operations/buffer.h"

namespace NUV_image {
namespace {

using platform::Canvas;
using platform::Rect;

constexpr std::int32_t kPartnersPicture = 0;
constexpr std::int32_t kBlend = 1;

// Some pixels of a row, from `start` on. Here rows count as they lie in memory, from the bottom.
platform::MutableBytes Stretch(const TgbImagePixelBuffer& picture, platform::Point start,
                               std::int32_t width) {
  const std::size_t first = Canvas::Stride(picture.GetWidth()) * start.y + Canvas::kPixelSize * start.x;
  return picture.GetPixels().subspan(first, Canvas::kPixelSize * width);
}

bool TakePicture(const OperationSetting& setting, const fusion_step::Picture& picture) {
  if (picture.cell >= setting.matrix().GetCount()) return true;
  TgbImageMatrixCell& cell = setting.matrix().GetCell(picture.cell);
  MakeSecondPicture(cell, kPartnersPicture, picture.size, picture.rows).SetOffset({0, picture.drop});

  const TgbImageEngineBlendingOperation blending(setting);
  blending.BlendCell(cell);
  const std::vector<ShownImage> shown = setting.Shown();
  return shown.empty() || &shown.back().cell != &cell || blending.Execute();
}

}  // namespace

void TgbImageEngineBlendingOperation::BlendCell(TgbImageMatrixCell& cell) const {
  const TgbImagePixelBuffer *own = PictureOf(cell), *partners = SecondPictureOf(cell, kPartnersPicture);
  if (!own || !partners) return;
  const TgbImagePixelBuffer& blend = MakeSecondPicture(cell, kBlend, own->GetSize());
  std::ranges::fill(blend.GetPixels(), 0);

  const platform::Point corner{(own->GetWidth() - partners->GetWidth()) / 2,
                               (own->GetHeight() - partners->GetHeight()) / 2 - partners->GetOffset().y};
  const Rect both = Rect::At({}, own->GetSize()).Intersection(Rect::At(corner, partners->GetSize()));
  if (both.IsEmpty()) return;
  const double weight = setting_.module().GetFusionRatio();
  for (platform::Point start{both.left, both.top}; start.y < both.bottom; ++start.y) {
    BlendPixels8(Stretch(*partners, start.MovedBy({-corner.x, -corner.y}), both.width()),
                 Stretch(*own, start, both.width()), Stretch(blend, start, both.width()), weight);
  }
}

void TgbImageEngineBlendingOperation::BlendCells() const {
  for (const ShownImage& shown : setting_.Shown()) BlendCell(shown.cell);
}

bool TgbImageEngineBlendingOperation::Execute() const {
  const platform::WindowHandle window = setting_.module().GetFusionWindow();
  return !window || PaintSecondLayers(window, kBlend);
}

bool IMAGE_ENGINE_OPERATION<EngineMessage::kFusion>::Execute(const OperationSetting& setting) {
  TgbImageInstanceModule& module = setting.module();
  if (const auto* weight = std::get_if<fusion_step::Weight>(&step))
    module.SetFusionRatio(std::clamp(module.GetFusionRatio() + weight->step, 0.0, 1.0));

  const platform::WindowHandle window = module.GetFusionWindow();
  if (window && !platform::IsWindow(window)) return false;
  if (const auto* picture = std::get_if<fusion_step::Picture>(&step)) return TakePicture(setting, *picture);
  if (IsQueued(EngineMessage::kFusion, step.index())) return true;
  const TgbImageEngineBlendingOperation blending(setting);
  blending.BlendCells();
  return blending.Execute();
}

}  // namespace NUV_image
