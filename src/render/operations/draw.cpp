/*
 * Draws an image's frame into its cell and then refreshes the corner texts and shutters. The
 * changed view is put in place first, because the window and placement are read from it, and is
 * rolled back if drawing fails. A frame takes one of four paths: mask subtraction, a shrunken
 * copy, samples windowed during the zoom, or levels of the whole frame. Sharpened samples, levels
 * and copies are kept under keys that name all they depend on, so a new input to any of them must
 * join its key.
 */
#include "render/operations/draw.h"

#include <algorithm>

#include "platform/system/swallowed.h"
#include "platform/text.h"
#include "render/kernels/sharpening.h"
#include "render/kernels/shrinking.h"

namespace NUV_image {
namespace {

using platform::Bytes;
using platform::MutableBytes;
using platform::Rect;

constexpr platform::Pen kCrossPen{.color = platform::MakeColor(255, 0, 0), .width = 5};
constexpr std::int32_t kMarginWithoutCaption = 10;

// In a cell where a large image is very small, a step of a drag would mostly wait for the memory. So a copy
// is kept whose sides are shorter by this factor. It is slightly softer unless it is made smaller still.
constexpr std::int32_t kShrinking = 4;
// This is one sixth, which leaves a copy to be shrunk at least 1.5 times more: an image 6000 wide
// has a copy of 1500 and is drawn at most 1000 wide.
constexpr double kFactorOfCopies = 1 / 1.5 / kShrinking;
constexpr std::int64_t kLargeImage = 1'000'000;       // pixels
constexpr std::size_t kMostSmallFrames = 64'000'000;  // bytes

}  // namespace

bool TgbImageOperationDraw::SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
                                  const TgbComDynamicOperationsClient& client) {
  return TgbImageOperationBuffer::SetUp(image, cell, client) && shutter_.SetUp(image, cell, client) &&
         mask_.Prepare(image, client);
}

bool TgbImageOperationDraw::Run(const OperationParameters<OperationKind::kDraw>& parameters) {
  const ndl::FrameHandle frame = image().GetStackImage();
  ViewSettings& view = image().view();
  ViewSettings before = view;
  view = Changed(image(), parameters.change);
  if (!frame) {
    // It keeps the change all the same: it may be the image that the next ones follow.
    MarkFrameUnavailable();
    return false;
  }
  if (!Draw(frame, parameters.change)) {
    before.subtraction = view.subtraction;
    view = before;
    return false;
  }
  if (module().GetDrawOptionA()) UpdateInformationLayer();
  auto* information = image().GetInformation();
  image().FollowPicture(cell(), Placement(module(), view, cell()).map(),
                        information ? information->GetFont() : platform::Font());
  // The picture is in the cell and the view is kept by now, so false from here concerns the
  // shutters alone.
  return shutter_.Render(view);
}

bool TgbImageOperationDraw::Draw(const ndl::FrameHandle& frame, const ViewChange& change) try {
  const std::optional<GreyWindow> window = ChooseWindow(change);
  const Placement placement(module(), image().view(), cell());
  const ZoomSource picture = PrepareFrame(frame, window, placement);
  if (picture.pixels.empty() || !ShowPicture(picture, placement, image().view().inverted, cell()))
    return false;
  // A window change becomes the default only once its picture is in the cell.
  if (std::holds_alternative<view_change::Window>(change)) StoreWindow(*window);
  return true;
} catch (const std::exception&) {
  platform::ReportSwallowed();
  return false;
}

// An automatic window gives way to a VOI item, unless it has just been asked for.
std::optional<GreyWindow> TgbImageOperationDraw::ChooseWindow(const ViewChange& change) {
  ViewSettings& view = image().view();
  const std::int32_t index = image().GetImageIndex();
  if (view.auto_window) {
    if (std::holds_alternative<view_change::AutoWindow>(change) || !module().HasShownVOI(index)) {
      // No window means that the later steps derive one from the frame's values.
      return std::nullopt;
    }
    StoreWindow(module().GetVOIWindow(index));
    view.auto_window = false;
  }
  return view.window.Drawable();
}

void TgbImageOperationDraw::StoreWindow(const GreyWindow& window) {
  image().view().window = window;
  module().SetDefaultWindow(window);
}

ZoomSource TgbImageOperationDraw::PrepareFrame(const ndl::FrameHandle& frame,
                                               const std::optional<GreyWindow>& window,
                                               const Placement& placement) {
  const std::int32_t index = image().GetImageIndex();
  // The decoding number is part of the key, so pixels kept from another decoding of the same image
  // are not taken for these.
  const Source source{index, frame->GetDecoding(), module().LayoutOf(index), module().GetSharpening()};
  if (frame->GetPixels().size() < source.layout.ByteCount()) return {};
  const Bytes pixels = EnhanceEdges(frame, source);
  // The subtraction has applied the window already, so the result goes on as plain bytes.
  if (image().HasMaskOperation()) return {SubtractMask(pixels, source.layout, window)};
  // A smaller picture has the means of the samples. A larger one is windowed first, and the levels are kept
  // for the next step of a pan or a zoom.
  if (window && placement.IsSmaller()) {
    const auto [across, down] = placement.factors();
    // An image of 4000 by 3000 shown at 0.15 uses a copy; at 0.5 it is zoomed straight from its
    // samples.
    const bool keeps_copy =
        source.layout.size.Area() > kLargeImage && std::max(across, down) <= kFactorOfCopies;
    return keeps_copy ? ShrinkLargeFrame(pixels, source, *window) : ZoomSource{pixels, window, source.layout};
  }
  return {WindowWholeFrame(pixels, {source, window})};
}

ZoomSource TgbImageOperationDraw::ShrinkLargeFrame(Bytes pixels, const Source& source,
                                                   const GreyWindow& window) {
  FrameLayout layout = source.layout;
  // Rounding up keeps the last columns and rows: a width of 1001 gives 251.
  layout.size = {(layout.size.width + kShrinking - 1) / kShrinking,
                 (layout.size.height + kShrinking - 1) / kShrinking};
  // The window is not part of this key, since a copy holds samples. Dragging the window therefore
  // finds the same copy.
  auto frame = std::ranges::find(small_frames_, source, &SmallFrame::source);
  if (frame == small_frames_.end()) {
    // The one that was used longest ago gives way.
    const bool has_room = (small_frames_.size() + 1) * layout.ByteCount() <= kMostSmallFrames;
    SmallFrame made;
    if (!has_room && !small_frames_.empty()) {
      // The new copy takes over the memory of the old one. It joins the list only when it is
      // filled, so an exception leaves no half-made entry.
      made = std::move(small_frames_.front());
      small_frames_.erase(small_frames_.begin());
    }
    made.source = source;
    ShrinkFrame(source.layout, pixels, layout.size, ResizeOperationBuffer(made.pixels, layout.ByteCount()));
    small_frames_.push_back(std::move(made));
    frame = std::prev(small_frames_.end());
  }
  // Moves the copy in use to the end and keeps the order of the others: using A in A, B, C gives
  // B, C, A.
  std::rotate(frame, frame + 1, small_frames_.end());
  return {small_frames_.back().pixels, window, layout, layout.size};
}

Bytes TgbImageOperationDraw::SubtractMask(Bytes pixels, const FrameLayout& layout,
                                          const std::optional<GreyWindow>& window) {
  // The buffer is shared with the windowed levels, so their recipe must go before it is
  // overwritten; otherwise a later draw could show subtracted levels as plain ones.
  levels_recipe_.reset();
  const MutableBytes levels = ResizeOperationBuffer(levels_, layout.SampleCount());
  const GreyWindow used = window ? *window : AutomaticWindow(image(), layout, pixels);
  if (!mask_.SubtractWithWindow(pixels, levels, used)) return {};
  if (!window) StoreWindow(used);
  return mask_.ApplyDisplayWindow(levels) ? levels : Bytes();
}

Bytes TgbImageOperationDraw::WindowWholeFrame(Bytes pixels, const Recipe& recipe) {
  const MutableBytes levels = ResizeOperationBuffer(levels_, recipe.source.layout.SampleCount());
  if (levels_recipe_ != recipe) {
    const auto& [source, window] = recipe;
    // The window is kept beside the levels, so that an automatic one can be stored again below
    // even when the levels are reused and the frame is not searched.
    levels_window_ = window ? *window : AutomaticWindow(image(), source.layout, pixels);
    if (!ApplyWindow(pixels, source.layout, levels_window_, levels)) return {};
    levels_recipe_ = recipe;
  }
  if (!recipe.window) StoreWindow(levels_window_);
  return levels;
}

Bytes TgbImageOperationDraw::EnhanceEdges(const ndl::FrameHandle& frame, const Source& source) {
  const std::optional<ValueRange> range = frame->GetImage().valueRange();
  if (source.sharpening == 0 || !range) return frame->GetPixels();
  const MutableBytes sharpened = ResizeOperationBuffer(sharpened_, source.layout.ByteCount());
  // The exchange records the new key and compares the old one, so the filter runs only when
  // something has changed.
  if (std::exchange(sharpened_source_, source) != source) {
    Convolve3x3(source.layout, frame->GetPixels(), sharpened, source.sharpening, range->minimum,
                range->maximum);
  }
  return sharpened;
}

void TgbImageOperationDraw::MarkFrameUnavailable() {
  TgbImageLayer* layer = cell().Layers().GetLayerUnchecked(kImageLayer);
  if (!layer) return;
  // A blend needs a picture of every cell, and one that fills it.
  const platform::Size size = cell().GetRect().size();
  if (TgbImagePixelBuffer* picture = size.IsEmpty() ? nullptr : MakePicture(size, cell())) {
    std::ranges::fill(picture->GetPixels(), 0);
    picture->SetOffset({});
  }
  // Shutters and shapes of the former picture would otherwise lie with the cross.
  layer->Shutters().Clear();
  layer->Shapes().Clear();
  const auto [left, top, right, bottom] = layer->GetRect();
  layer->Shapes().AddShape(kCrossPen, figure::Line{{left, top}, {right, bottom}});
  layer->Shapes().AddShape(kCrossPen, figure::Line{{right, top}, {left, bottom}});
}

void TgbImageOperationDraw::UpdateInformationLayer() {
  TgbImageLayer& layer = cell().EnsureLayer(kInformationLayer);
  layer.SetVisible(module().GetDrawOptionB());
  // The notes are filled last and once, however many values have changed.
  TgbNotes& notes = layer.Notes();
  // Cleared before the test below, so an image without information doesn't keep the texts of the
  // one before.
  notes.Clear();
  auto* information = image().GetInformation();
  if (!information) return;
  information->SetTextRect(TextRectOf(cell()));
  const ViewSettings& view = image().view();
  const bool has_voi_window = view.window == module().GetVOIWindow(image().GetImageIndex());
  if (const CurrentState state = image().GetState()) {
    information->SetPresentationLabel(state.image().ActiveIndex > 0 ? platform::Widen(state->Label) : u"");
    const ndl::iDICOM_VOI_LUT* voi = state.ShownVOI();
    // A window's name belongs to its own centre and width; a table stays in force whatever the window.
    const bool is_used = voi && (voi->GetTable() || has_voi_window);
    information->SetVOIExplanation(is_used ? voi->GetExplanation() : u"");
  }
  information->SetZoom(view.zoom * cell().GetDisplayScale());
  // Only the texts get the converted window; the comparison above needs the view's own.
  const GreyWindow window = module().ToValues(image().GetImageIndex(), view.window);
  information->SetWindowCenter(window.centre);
  information->SetWindowWidth(window.width);
  information->FillNotes(notes);
}

Rect TextRectOf(const TgbImageMatrixCell& cell) {
  TgbImageLayer* layer = cell.Layers().GetLayerUnchecked(kImageLayer);
  const iNOTE* caption = layer ? layer->Notes().GetEntity(0) : nullptr;
  const std::int32_t margin = caption ? caption->GetHeight() : kMarginWithoutCaption;
  const Rect& rect = cell.GetRect();
  // With a caption 20 high, a cell from 0, 0 to 400, 300 leaves 10, 20 to 390, 280.
  return {rect.left + margin / 2, rect.top + margin, rect.right - margin / 2, rect.bottom - margin};
}

}  // namespace NUV_image
