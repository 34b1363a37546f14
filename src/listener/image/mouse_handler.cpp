/*
 * Turns the points of a drag into requests to the engine for the tool in hand. `BeginDrag` sets
 * the tool and the starting point, so it comes before the first `Move`; each `Move` then measures
 * from the point before it and passes on the way as a fraction of the view. Zoom, window and
 * paging index add up in the handler's own copies, while the sharpening is read from the module at
 * each step. Paging also counts on the image count and the last index having been set.
 */
#include "listener/image/mouse_handler.h"

#include <algorithm>
#include <cmath>

namespace NUV_image {
namespace {

// What a drag across the whole view changes.
constexpr double kZoomRangePerView = 0.25;
constexpr double kSharpeningPerView = 143;

// A paging step of less than this is a tremor; anything more moves by at least one image.
constexpr double kLeastPagingStep = 0.05;

}  // namespace

TgbMouseHandler::TgbMouseHandler(TgbImageEngine& engine, TgbImageInstanceModule& module)
    : engine_(engine), module_(module) {
  // Where the engine has no view to tell, the zoom stays at 1 and the window at {2, 1}.
  Reload();
}

void TgbMouseHandler::Reload() {
  if (const auto view = engine_.draw().QueryView()) {
    // `Take` would also move the zoom that the limits remember. If 20 was taken and the user has
    // gone down to 15, taking that same 15 again would bar the way back to 20.
    if (view->zoom != GetZoom()) zoom_.Take(view->zoom);
    window_ = view->window;
  }
}

bool TgbMouseHandler::SetZoom(double zoom) {
  zoom_.Choose(zoom, module_.GetCommonZoom());
  return engine_.draw().SetZoom(GetZoom(), true);
}

bool TgbMouseHandler::TakeOver(const UserZoom& zoom) {
  zoom_ = zoom;
  // `Choose` admits the value it already holds, so the zoom just copied passes unchanged, even a
  // 20 above the usual limit.
  return SetZoom(zoom.value());
}

bool TgbMouseHandler::SetWindow(GreyWindow window) {
  window_ = window;
  return engine_.draw().SetWindow(window_, true);
}

void TgbMouseHandler::BeginDrag(MouseTool tool, platform::Point point, std::int32_t stack_index) {
  tool_ = tool;
  last_ = point;
  if (tool == MouseTool::kWindow) value_range_ = module_.GetImageValueSpan(stack_index);
  // Both tools add to the local copy, which has to match the engine's view before the first step.
  if (tool == MouseTool::kWindow || tool == MouseTool::kZoom) Reload();
}

bool TgbMouseHandler::Move(platform::Point point) {
  const auto [step, right, down] = MouseStep(last_, point, engine_.GetRect());
  last_ = point;
  switch (tool_) {
    case MouseTool::kZoom:
      return step.y == 0 || DragZoom(down);
    case MouseTool::kWindow:
      return step == platform::Point{} || DragWindow(right, down);
    case MouseTool::kPan:
      return engine_.draw().PanBy(step, true);
    case MouseTool::kPage:
      return step.y == 0 ? engine_.navigator().ShowImage(GetIndex(), true) : DragPage(down);
    case MouseTool::kMaskWeight:
      return step.y == 0 || engine_.draw().ShiftViewFraction(-down * kWeightPerView, true);
    case MouseTool::kSharpen:
      return step.y == 0 || DragSharpening(down);
    default:
      return false;
  }
}

bool TgbMouseHandler::DragZoom(double down) {
  // At zoom 1 the range is 9, so half a view upwards gives 1 + 0.5 * 0.25 * 9 = 2.125.
  const double range = kGreatestZoom - std::min(GetZoom(), 1.0);
  return SetZoom(GetZoom() - down * kZoomRangePerView * range * zoom_.DragPace());
}

bool TgbMouseHandler::DragWindow(double right, double down) {
  return SetWindow({window_.width + right * value_range_, window_.centre + down * value_range_});
}

bool TgbMouseHandler::DragPage(double down) {
  double step = (image_count_ - 1) * (SlicesRunBackwards() ? -down : down);
  // With 11 images, 3% of the view is a step of 0.3 and becomes 1. A step of 0.04 stays as it is
  // and adds up in the fraction of `index_`.
  if (std::abs(step) > kLeastPagingStep && std::abs(step) < 1) step = std::copysign(1, step);

  const std::int32_t before = GetIndex();
  index_ = std::max(index_ - step, 0.0);
  // The last image keeps its fraction too: with a last index of 9, 9.7 stays and 10.2 goes back to
  // 9.
  if (index_ >= last_index_ + 1) index_ = last_index_;
  return GetIndex() != before && engine_.navigator().ShowImage(GetIndex(), true);
}

// So that dragging up goes the same way through the patient, whatever the order of the files.
bool TgbMouseHandler::SlicesRunBackwards() const {
  // Of equally long steps the first counts, so z goes before y and y before x. With -3, 1 and 0
  // the slices run backwards.
  const auto steps = {module_.GetPositionStepZ(), module_.GetPositionStepY(), module_.GetPositionStepX()};
  return *std::ranges::max_element(steps, {}, [](double step) { return std::abs(step); }) < 0;
}

bool TgbMouseHandler::DragSharpening(double down) {
  module_.SetSharpening(std::max(module_.GetSharpening() - down * kSharpeningPerView, 0.0));
  return engine_.draw().Redraw(true);
}

}  // namespace NUV_image
