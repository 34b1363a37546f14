/*
 * Keeps the pictures that a partner sends, mixes each with the picture that a shown cell has
 * itself, and paints the mixtures into the fusion window. A picture step only stores its rows
 * until the one for the last shown cell arrives, which sets off the blending. A weight step
 * changes the module's ratio and blends again from the stored pictures.
 */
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

// A number beyond the matrix has no cell to keep it, and counts as done. With four cells shown,
// pictures 0 to 2 are only stored, and 3 blends them all.
bool TakePicture(const OperationSetting& setting, const fusion_step::Picture& picture) {
  if (picture.number >= setting.matrix().GetCount()) return true;
  TgbImageMatrixCell& keeper = setting.matrix().GetCell(picture.number);
  MakeSecondPicture(keeper, kPartnersPicture, picture.size, picture.rows).SetOffset({0, picture.drop});
  const bool is_last = picture.number + 1 == std::ssize(setting.Shown());
  return !is_last || TgbImageEngineBlendingOperation(setting).Execute();
}

}  // namespace

void TgbImageEngineBlendingOperation::BlendCell(TgbImageMatrixCell& cell, std::int32_t number) const {
  const TgbImagePixelBuffer *own = PictureOf(cell),
                            *partners = SecondPictureOf(setting_.matrix().GetCell(number), kPartnersPicture);
  if (!own || !partners) return;
  const TgbImagePixelBuffer& blend = MakeSecondPicture(cell, kBlend, own->GetSize());
  // The loop below writes only where both pictures lie.
  std::ranges::fill(blend.GetPixels(), 0);

  // Both places are in the coordinates of the cell. If ours begins at column 0 and the partner's
  // at 100, each stretch starts 100 pixels into our row, but at pixel 0 of the partner's.
  const Rect own_place = Rect::At(own->CornerIn(cell.GetRect()), own->GetSize());
  const Rect partners_place = Rect::At(partners->CornerIn(cell.GetRect()), partners->GetSize());
  const Rect both = own_place.Intersection(partners_place);
  const double weight = setting_.module().GetFusionRatio();
  for (std::int32_t y = both.top; y < both.bottom; ++y) {
    const auto stretch = [&](const TgbImagePixelBuffer& picture, const Rect& place) {
      return picture.GetCanvas()
          .Row(y - place.top)
          .subspan(Canvas::kPixelSize * (both.left - place.left), Canvas::kPixelSize * both.width());
    };
    BlendPixels8(stretch(*partners, partners_place), stretch(*own, own_place), stretch(blend, own_place),
                 weight);
  }
}

void TgbImageEngineBlendingOperation::End() const {
  if (!setting_.module().GetFusionWindow()) return;
  // The whole matrix, as cells that aren't shown may keep pictures too.
  for (const auto& cell : setting_.matrix()) {
    for (const std::int32_t index : {kPartnersPicture, kBlend}) {
      if (TgbImagePixelBuffer* picture = SecondPictureOf(*cell, index))
        picture->Initialize({}, {}, platform::kBlack);
    }
  }
  platform::BlankWindow(setting_.module().GetFusionWindow());
}

bool TgbImageEngineBlendingOperation::Execute() const {
  const platform::WindowHandle window = setting_.module().GetFusionWindow();
  // Having no window is no failure, but a handle whose window is gone is one.
  if (!platform::IsWindow(window)) return !window;
  std::int32_t number = 0;
  for (const ShownImage& shown : setting_.Shown()) BlendCell(shown.cell, number++);
  return PaintSecondLayers(window, kBlend);
}

bool IMAGE_ENGINE_OPERATION<EngineMessage::kFusion>::Execute(const OperationSetting& setting) {
  if (const auto* picture = std::get_if<fusion_step::Picture>(&step)) return TakePicture(setting, *picture);
  TgbImageInstanceModule& module = setting.module();
  const double share = module.GetFusionRatio() + std::get<fusion_step::Weight>(step).step;
  module.SetFusionRatio(std::clamp(share, 0.0, 1.0));
  // The ratio is stored by now, so a waiting weight step can blend for both.
  return IsQueued(EngineMessage::kFusion, step.index()) || TgbImageEngineBlendingOperation(setting).Execute();
}

}  // namespace NUV_image
