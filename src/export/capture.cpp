/*
 * Draws the cells or the MPR views into a bitmap, centres that in a blank secondary capture block,
 * adds the ids of the images concerned and sends it to the target window. Both operations change
 * what is on show for a moment, the corner texts or the scale of the views, and put it back before
 * they send. `CaptureScale` works out the size at which the MPR views are rendered for this.
 */
#include "export/capture.h"

#include "export/records/secondary_capture.h"
#include "export/view_export.h"
#include "include/engine/records.h"
#include "operation/cells/painter.h"
#include "operation/mpr/views.h"
#include "render/view_change.h"

namespace NUV_image {
namespace {

using platform::Bitmap;
using platform::Canvas;
using platform::Rect;
using platform::Size;

// `pixels` are rows of `size` without padding, bottom first. A view that is too large loses its top and its
// right.
void DrawCentred(const Canvas& view, Size size, platform::MutableBytes pixels) {
  const Size shown = view.bounds().Intersection(Rect::At({}, size)).size();
  // A 300 x 200 view in a 400 x 300 picture gets left = 50 and below = 50, so its bottom row
  // starts at pixel 50 * 400 + 50 = 20050.
  const std::int64_t left = (size.width - shown.width) / 2, below = (size.height - shown.height) / 2;
  for (std::int32_t row = 0; row < shown.height; ++row) {
    std::ranges::copy(view.Row(view.size().height - 1 - row).first(shown.width * Canvas::kPixelSize),
                      &pixels[((below + row) * size.width + left) * Canvas::kPixelSize]);
  }
}

class TgbSCDataSender : public TgbSCDataBasis {
 public:
  TgbSCDataSender(Size size, CaptureKind kind)
      : TgbSCDataBasis({.size = size, .samples_per_pixel = Canvas::kPixelSize, .bits_allocated = 8}, kind),
        size_(size) {}

  // True means that the block was made and sent, not that the target accepted it.
  bool Send(platform::WindowHandle target, Bitmap& view) const {
    auto block = BlankBlock();
    if (!block) return false;
    // The pixels are the tail of the block; what lies before them stays as `BlankBlock` made it.
    DrawCentred(view.canvas(), size_, std::span(*block).last(size_.Area() * Canvas::kPixelSize));
    platform::SendCopyData(target, Record::kCapture, *block);
    return true;
  }

 private:
  const Size size_;
};

void ShowInformationText(const TgbImageMatrix& matrix, bool visible) {
  for (const auto& cell : matrix) {
    if (TgbImageLayer* texts = cell->Layers().GetLayerUnchecked(kInformationLayer))
      texts->SetVisible(visible);
  }
}

bool RenderUnseen(OperationSetting setting, TgbDrawMPRControl& views, const Rect& rect,
                  const ViewSettings& view) {
  // `setting` is a copy, so the caller's still paints.
  setting.paint = false;
  views.view() = view;
  views.Refresh(rect);
  return RenderMprViews(setting, views);
}

}  // namespace

std::optional<CaptureScale> CaptureScale::Of(const Rect& view, Size capture) {
  if (view.IsEmpty() || !CanBePainted(Rect::At({}, capture))) return std::nullopt;
  const std::int64_t width = view.width(), height = view.height();
  // The tighter side decides. A view of 800 x 600 for a capture of 400 x 400 gives min(400, 533)
  // by min(400, 300), so 400 x 300 and a factor of 0.5. The 64-bit sides keep the products from
  // overflowing.
  const Size scaled{std::min(capture.width, platform::Saturate(capture.height * width / height)),
                    std::min(capture.height, platform::Saturate(capture.width * height / width))};
  const Rect rect = Rect::At({view.left, view.top}, scaled);
  // Checked again because a thin view can shrink to nothing: 1000 x 1 for 100 x 100 gets a height
  // of 0.
  if (!CanBePainted(rect)) return std::nullopt;
  return CaptureScale{rect, std::min(1.0 * capture.width / width, 1.0 * capture.height / height)};
}

bool IMAGE_ENGINE_OPERATION<EngineMessage::kCapture>::Execute(const OperationSetting& setting) {
  if (!target) return true;
  ShowInformationText(setting.matrix(), false);
  auto picture = DrawToDib(setting.matrix());
  // Before any return, so the texts come back even without a picture. The module's option decides,
  // not what each layer showed before.
  ShowInformationText(setting.matrix(), setting.module().GetDrawOptionB());

  TgbSCDataSender sender(size, SC_CAPTURE_VIEW);
  for (const ShownImage& shown : setting.Shown())
    sender.AddImageId(shown.image.GetImageStack(), shown.image.GetImageIndex());
  return picture && sender.Send(target, *picture);
}

bool IMAGE_ENGINE_OPERATION<EngineMessage::kCaptureMpr>::Execute(const OperationSetting& setting) {
  if (!target) return true;
  const Rect rect = setting.matrix().GetRect();
  const auto scale = CaptureScale::Of(rect, size);
  if (!views || !scale) return false;

  const ViewSettings view = views->view();
  const ViewSettings scaled = Changed(view, view_change::Zoom{view.zoom * scale->factor}, false);
  auto picture =
      RenderUnseen(setting, *views, scale->view, scaled) ? DrawToDib(setting.matrix()) : std::nullopt;
  // Also after a failed rendering, since the views were already given the capture's scale and
  // rectangle.
  RenderUnseen(setting, *views, rect, view);

  TgbSCDataSender sender(size, SC_CAPTURE_STACK_RANGE);
  // Only the two ends of the range are named; for a single image both are 0.
  for (const std::int32_t image : {0, setting.module().GetImageCount() - 1})
    sender.AddImageId(views->GetImageStack(), image);
  return picture && sender.Send(target, *picture);
}

}  // namespace NUV_image
