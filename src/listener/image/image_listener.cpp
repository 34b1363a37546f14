/*
 * Carries out the commands of image mode and keeps the listener's own record of what the engine
 * shows. Input enters at Handle, which first tries the commands that work without images, then
 * passes the rest to the mouse or along a chain of handlers. These post requests to the engine,
 * call Refresh to put the graphics over the new view, and reload the mouse handler where the view
 * may have changed beneath it. The list of images on show, their number and the current index have
 * to follow the engine, so they are read again after a change of the image set.
 */
#include "listener/image/image_listener.h"

#include <algorithm>

#include "export/capture.h"
#include "stack/instance_stack.h"

namespace NUV_image {

using platform::HighWord;
using platform::LowWord;
using platform::PostToWindow;

TgbImageOperationListener::TgbImageOperationListener(TgbImageEngine& engine, TgbImageInstanceModule& module)
    : engine_(engine), module_(module), mouse_(engine, module) {
  // The images come first, so that the mouse handler knows their number before it is given an
  // index.
  ReloadImages();
  ReloadCurrentIndex();
}

void TgbImageOperationListener::Handle(const Input& input) {
  // The handlers below may count on at least one image.
  if (HandleAlways(input) || image_count_ < 1) return;
  if (input.IsWindowMessage()) return HandleMouse(input);
  // The chain stops at the first handler that answers true. A command that none of them takes is
  // dropped.
  HandleViewCommand(input) || HandleGraphicsCommand(input) || HandlePagingCommand(input) ||
      HandleCellCommand(input) || HandleCouplingCommand(input);
}

bool TgbImageOperationListener::HandleAlways(const Input& input) {
  switch (input.command()) {
    case Command::kSetMouseTool:
      chosen_tool_ = input.tool();
      return true;
    case Command::kBarrier:
      PassBarrier(input.lparam);
      return true;
    case Command::kSubsetOff:
      SetSubset(false);
      return true;
    case Command::kClearMarks:
      engine_.cells().PostClearMarks();
      ReloadAfterMarks();
      return true;
    case Command::kClearOwnViews:
      engine_.cells().PostClearIndependentViews(true);
      engine_.draw().Redraw(true);
      if (image_count_ > 0) Refresh();
      mouse_.Reload();
      return true;
    default:
      return false;
  }
}

bool TgbImageOperationListener::HandleViewCommand(const Input& input) {
  TgbEngineDrawImageObject& draw = engine_.draw();
  switch (input.command()) {
    case Command::kReset:
      Reset(input);
      return true;
    case Command::kRedraw:
      draw.Redraw(true);
      break;
    case Command::kZoom:
      // The mouse handler's zoom is relative to the common zoom: a wanted 3.0 at a common zoom of
      // 1.5 becomes 2.0.
      mouse_.SetZoom(input.fraction() / module_.GetCommonZoom());
      break;
    case Command::kWindow:
      mouse_.SetWindow({.width = 1.0 * LowWord(input.lparam), .centre = 1.0 * input.point().y});
      break;
    case Command::kAutoWindow:
      UseAutomaticWindows();
      break;
    case Command::kPan:
      draw.PanBy(input.point(), true);
      break;
    case Command::kFlipHorizontal:
      draw.ToggleFlip(true);
      break;
    case Command::kFlipVertical:
      draw.FlipVertical();
      break;
    case Command::kTurnRight:
      draw.RotatePlusQuarter(true);
      break;
    case Command::kTurnLeft:
      draw.RotateMinusQuarter(true);
      break;
    case Command::kInvert:
      draw.SetInverted(input.on(), true);
      break;
    case Command::kTrueSizeMode:
      engine_.SetPresentationSizeMode(SizeMode::kTrueSize, true);
      break;
    default:
      return false;
  }
  Refresh();
  return true;
}

bool TgbImageOperationListener::HandleGraphicsCommand(const Input& input) {
  switch (input.command()) {
    case Command::kHideGraphics:
      HideGraphics(input.on());
      return true;
    case Command::kShowOverlays:
      overlays_shown_ = input.on();
      break;
    case Command::kShowAnnotations:
      annotations_shown_ = input.on();
      break;
    case Command::kShowCurves:
      break;
    case Command::kApplyDisplayedArea:
      ApplyDisplayedArea(TgbImageMatrixCell::kNoImage);
      return true;
    default:
      return false;
  }
  Refresh(/*resend=*/true);
  return true;
}

bool TgbImageOperationListener::HandlePagingCommand(const Input& input) {
  using Navigator = TgbEngineNavigatorObject;
  static constexpr std::pair<Command, bool (Navigator::*)()> kSteps[] = {
      {Command::kNextImage, &Navigator::StepForward}, {Command::kPreviousImage, &Navigator::StepBack},
      {Command::kNextPage, &Navigator::PageForward},  {Command::kPreviousPage, &Navigator::PageBack},
      {Command::kFirstPage, &Navigator::GoFirst},     {Command::kLastPage, &Navigator::GoLast},
  };
  if (input.command() == Command::kShowImage) {
    // A first value other than 0 says that the index counts in the whole stack; otherwise it is
    // already a position among the images on show.
    const std::int32_t index = input.first_value() != 0 ? NearestOnShow(input.value()) : input.value();
    // A drag isn't interrupted. The wish is kept with the index that the partner was last told of,
    // and Release decides whether it still applies.
    if (dragging_) {
      sent_back_ = {told_index_, index};
    } else {
      ShowImage(index);
    }
    return true;
  }
  // Paging during a drag is refused, and since no later handler knows these commands, it has no
  // effect.
  if (dragging_) return false;
  for (const auto& [command, request] : kSteps) {
    if (command != input.command()) continue;
    Step(request);
    return true;
  }
  return false;
}

bool TgbImageOperationListener::HandleCellCommand(const Input& input) {
  switch (input.command()) {
    case Command::kResize:
      Resize(input.rect());
      return true;
    case Command::kSetLayout:
      SetLayout(LowWord(input.lparam), HighWord(input.lparam));
      return true;
    case Command::kFitAll:
      engine_.cells().PostRefreshAll(true);
      Refresh();
      mouse_.Reload();
      return true;
    case Command::kCapture:
      Capture(input.window(), input.first_size());
      return true;
    case Command::kAskImageAt:
      engine_.cells().PostCellImage(input.first_value(), input.point());
      return true;
    case Command::kSubsetOn:
      SetSubset(true);
      return true;
    case Command::kToggleMark:
      engine_.cells().PostToggleMarkAt(input.point());
      ReloadAfterMarks();
      return true;
    case Command::kToggleOwnView:
      engine_.cells().PostToggleIndependentViewAt(input.point());
      engine_.draw().Redraw(true);
      Refresh();
      mouse_.Reload();
      return true;
    default:
      return false;
  }
}

void TgbImageOperationListener::ApplyDisplayedArea(std::int32_t chosen) {
  engine_.presentation().PostDisplayedArea(chosen);
  engine_.draw().Redraw(false);
  engine_.draw().PostViewStateReport();
  // The host has just been sent the view, so this notes what it knows. ReportShownImage compares
  // with it later.
  state_was_shown_ = ShowsState();
  mouse_.Reload();
  Refresh(/*resend=*/true);
}

// Graphics that are switched off are skipped unless `resend` is set. Then a plain redraw stands in
// for the overlays, an empty mask goes out for the annotations, and the reference lines are
// hidden.
void TgbImageOperationListener::Refresh(bool resend, bool draw) {
  if (overlays_shown_) {
    engine_.presentation().PostOverlay(ItemMask{}, draw);
  } else if (resend) {
    engine_.draw().Redraw(draw);
  }
  if (annotations_shown_ || resend) {
    engine_.presentation().PostAnnotation({annotations_shown_ ? ItemMask::kAll : 0}, draw);
  }
  if (reference_lines_shown_ || resend) RefreshReferenceLines(reference_lines_shown_, draw);
}

void TgbImageOperationListener::BeginAnew() {
  engine_.cells().PostClearIndependentViews(false);
  engine_.cells().SetMatrix(1, 1, false);
  columns_ = rows_ = 1;
  held_zoom_.reset();
  // From here on the order matters: the subset goes off before the images are read back, so that
  // the count covers the whole set, and the start image is asked for before the index is read
  // back.
  engine_.cells().PostResize(engine_.GetRect(), false);
  engine_.navigator().ShowImage(0, false);
  engine_.draw().SetInverted(false, false);
  engine_.cells().PostSubsetOff();
  if (ReloadImages()) ReportImageCount();
  if (module_.GetStartIndex() > 0) engine_.navigator().ShowImage(module_.GetStartIndex(), false);
  ReloadCurrentIndex();
}

void TgbImageOperationListener::Resize(const platform::Rect& rect) {
  // The engine draws at once only if neither overlays nor annotations are on. Otherwise the
  // Refresh below draws, and drawing here too would show the image without them first.
  engine_.cells().PostResize(rect, !ShowsGraphics());
  Refresh();
  mouse_.Reload();
}

void TgbImageOperationListener::Capture(platform::WindowHandle target, platform::Size size) {
  const auto capture = CaptureScale::Of(engine_.GetRect(), size);
  if (!target || !capture) return;
  mouse_.Reload();  // waits for the engine, which may still be at another grid
  const double on_screen = module_.GetCommonZoom();
  const auto lay_out = [&](const platform::Rect& rect, double scale, bool draw) {
    engine_.cells().SetPresentationScale(scale);
    engine_.cells().PostResize(rect, false);
    Refresh(/*resend=*/false, draw);
    mouse_.Reload();  // waits, so that none of these gives way to the next of its kind
  };
  // Lays the view out for the capture without drawing, posts the capture, then restores the
  // window's layout and draws. With 0.5 on screen and a factor of 4 the capture is made at 2.0,
  // and the scale then returns to 0.5.
  lay_out(capture->view, on_screen * capture->factor, false);
  engine_.PostSecondaryCapture(target, size);
  lay_out(engine_.GetRect(), on_screen, true);
}

void TgbImageOperationListener::SetLayout(std::int32_t columns, std::int32_t rows) {
  const std::int64_t cells = platform::Size{columns, rows}.Area();
  // A grid without cells or with too many leaves the old layout as it is.
  if (cells < 1 || cells > TgbImageMatrix::kMaxCells) return;
  engine_.cells().SetMatrix(columns, rows, !ShowsGraphics());
  columns_ = columns;
  rows_ = rows;
  held_zoom_.reset();
  Refresh();
  mouse_.Reload();
  ReloadCurrentIndex();
  // Judged only after the reload, when the mouse handler knows the new grid. The changed zoom then
  // needs a Refresh of its own.
  if (mouse_.HasTooLargeZoom()) {
    mouse_.SetZoom(mouse_.MaxZoom());
    Refresh();
  }
}

void TgbImageOperationListener::Reset(const Input& input) {
  engine_.draw().PostViewReset();
  engine_.draw().PostViewStateReport();
  engine_.draw().Redraw(true);
  Refresh();
  mouse_.Reload();
  PostToWindow(engine_.GetWindow(), Notice::kReset, input.wparam, input.lparam);
}

void TgbImageOperationListener::UseAutomaticWindows() {
  // No Refresh here: HandleViewCommand does it after this returns.
  engine_.draw().PostLutViewsOff(/*for_good=*/true);
  engine_.draw().Redraw(true);
  mouse_.Reload();
}

void TgbImageOperationListener::HideGraphics(bool hide) {
  overlays_shown_ = annotations_shown_ = reference_lines_shown_ = !hide;
  // With the report switched off, the ReportShownImage below returns at once. So hiding tells the
  // host nothing, while showing again may send it the view.
  module_.SetReportShownImage(!hide);
  Refresh(/*resend=*/true);
  ReportShownImage();
  if (!hide) PostToWindow(engine_.GetWindow(), Notice::kGraphicsShown, 0, current_index_);
}

void TgbImageOperationListener::Step(bool (TgbEngineNavigatorObject::*request)()) {
  (engine_.navigator().*request)();
  Refresh();
  ReloadCurrentIndex();
  ReportShownImage();
}

void TgbImageOperationListener::ShowImage(std::int32_t index) {
  // An index outside the images on show changes nothing, but the report is still made.
  if (index >= 0 && index < image_count_) {
    engine_.navigator().ShowImage(index, true);
    Refresh();
    SetCurrentIndex(index);
  }
  ReportShownImage();
}

// That image, or else the one before it, or else the first. An index outside the stack stays outside.
std::int32_t TgbImageOperationListener::NearestOnShow(std::int32_t stack_index) const {
  if (stack_index < 0 || stack_index >= module_.GetImageCount()) return stack_index;
  // With images 2, 5 and 9 on show, 6 finds the place of 9 and gives position 1, which is image 5.
  // For 1 there is nothing before it, so -1 is raised to 0.
  const auto behind = std::ranges::upper_bound(stack_indexes_, stack_index);
  return std::max<std::int32_t>(behind - stack_indexes_.begin() - 1, 0);
}

std::int32_t TgbImageOperationListener::MappedIndex(std::int32_t index) const {
  return index >= 0 && index < image_count_ ? stack_indexes_[index] : -1;
}

void TgbImageOperationListener::SetSubset(bool on) {
  on ? engine_.cells().PostSubsetOn() : engine_.cells().PostSubsetOff();
  ReloadImages();
  // An empty subset ends here. Handle then drops most input, but switching the subset off is among
  // the commands it still accepts.
  if (image_count_ < 1) return;
  Refresh();
  mouse_.Reload();
  ReloadCurrentIndex();
  ReportImageCount();
}

// While the subset is on, a mark that goes takes its image with it.
void TgbImageOperationListener::ReloadAfterMarks() {
  // The index is read again because positions shift: when 2 leaves the subset 2, 5, 9, image 5
  // moves from position 1 to 0.
  if (ReloadImages()) ReportImageCount();
  ReloadCurrentIndex();
  Refresh();
}

void TgbImageOperationListener::PassBarrier(platform::LParam flag) {
  const std::int32_t index = engine_.navigator().GetCurrentIndex();
  // During a drag the index belongs to the mouse, so the engine's answer is ignored.
  if (!dragging_ && index >= 0) current_index_ = index;
  // Comes last, so that whoever waits for the zero finds the index up to date. A flag other than 0
  // is the address of a 32-bit integer that must live until then.
  if (flag) std::atomic_ref(*reinterpret_cast<std::int32_t*>(flag)) = 0;
}

void TgbImageOperationListener::ReloadCurrentIndex() {
  const auto place = engine_.navigator().GetPlace();
  // Without a valid place the former index stays.
  if (!place || place->index < 0) return;
  mouse_.SetLastIndex(place->last);
  SetCurrentIndex(place->index);
}

bool TgbImageOperationListener::ReloadImages() {
  // If the engine gives no list, the old one stays and is counted again.
  if (auto images = engine_.navigator().GetImages()) stack_indexes_ = std::move(*images);
  const auto count = static_cast<std::int32_t>(stack_indexes_.size());
  mouse_.SetImageCount(count);
  // Compares numbers only: another set of images of the same size answers false.
  return image_count_.exchange(count) != count;
}

void TgbImageOperationListener::SetCurrentIndex(std::int32_t index) {
  // Going to an image ends the search for a partner's place. FollowAgain therefore takes the
  // search out before it shows an image and puts it back afterwards.
  following_.reset();
  // An image that keeps its own view hasn't followed the mouse, which has counted on all the same.
  if (engine_.images().GetInstance(current_index_).KeepsOwnView()) mouse_.Reload();
  mouse_.SetIndex(index);
  current_index_ = mouse_.GetIndex();
}

// An image with a presentation state brings its own view, which the host then has to hear of. So does the one
// behind it, which ends that view.
void TgbImageOperationListener::ReportShownImage() {
  if (!module_.GetReportShownImage() || !engine_.images().GetImageSet()->imageSet().HasPresentationStates())
    return;
  // To wait for each image would hold the wheel back.
  if (platform::PeekMessage(platform::WM_MOUSEWHEEL)) return;
  mouse_.Reload();
  const bool is_shown = ShowsState();
  // The exchange runs first, so the state is noted in any case. Going from an image with a state
  // to a plain one still reports once; from there to another plain one reports nothing.
  if (std::exchange(state_was_shown_, is_shown) || is_shown) engine_.draw().PostViewStateReport();
}

void TgbImageOperationListener::ReportImageCount() {
  PostToWindow(engine_.GetWindow(), Notice::kImageCount, 0, image_count_);
}

}  // namespace NUV_image
