/*
 * Carries out the steps on the MPR views. `Run` checks whether a newer operation overtakes this
 * one, lets `Steps` do the work, and then brings the sight up to date. Steps that need new
 * pictures turn into an `MprChange`, which the thread pool renders for all views before they are
 * coloured and painted. Other steps only set values in the control or post to the listener, the
 * host or the partner. The zoom that fits goes round: `NotifyViewScale` posts it, and the answer
 * comes back as `FittingZoom`.
 */
#include "operation/mpr/views.h"

#include "include/engine/commands.h"
#include "operation/basis.h"
#include "render/mpr/parameters.h"

namespace NUV_image {
namespace {

using namespace mpr_step;

constexpr std::int32_t kPaletteDepth = 8;
constexpr std::int32_t kCurrentPalette = -1;

class Steps : TgbImageEngineOperarionBasis {
 public:
  Steps(const OperationSetting& setting, TgbDrawMPRControl& control, bool overtaken)
      : TgbImageEngineOperarionBasis(setting), control_(control), overtaken_(overtaken) {}

  // An overtaken change must still reach the control, because the later one may carry other values
  // and builds on these.
  bool operator()(const MprChange& change) const {
    return overtaken_ ? ApplyChange(control_, change) : RenderAndPaint(change);
  }

  bool operator()(Prepare step) const {
    control_.SetNotifyThreadId(step.listener);
    if (platform::ColorDepth(setting_.window) == kPaletteDepth) {
      control_.SetLineColor(platform::kWhite);
      control_.SetSlabLineColor(platform::kWhite);
    }
    ReleaseCells();
    control_.RefreshViews();
    return true;
  }

  bool operator()(Announce step) const {
    control_.SetNotifyWindow(step.window);
    return platform::PostToWindow(step.window, Notice::kMprValueRange,
                                  setting_.module().GetDefaultWindowHigh(),
                                  setting_.module().GetDefaultWindowLow());
  }

  // Checks the rectangle before the control takes it, so a refused size leaves the layout as it
  // was. New pictures come with the fitting zoom, if the views are fitted.
  bool operator()(const Resize& step) const {
    if (!CanBePainted(step.rect)) return false;
    control_.Refresh(step.rect);
    return NotifyViewScale();
  }

  bool operator()(Layout step) const {
    control_.SetLayout(step.large);
    return Relayout();
  }

  // The cell is looked up before the mode changes, in the layout that the user pointed at. A point
  // in cell 0 of the large layout brings back the grid; one in cell 2 keeps the large layout and
  // makes that view the active one.
  bool operator()(ToggleLarge step) const {
    const std::int32_t cell = control_.FindCellAt(step.point);
    const bool was_large = cell == 0 && control_.GetLayoutMode() == MprLayoutMode::kOneLarge;
    control_.SetLayoutMode(was_large ? MprLayoutMode::kGrid : MprLayoutMode::kOneLarge);
    control_.SetActiveCell(cell);
    return Relayout();
  }

  // The values are set even when overtaken, but then nobody is told of them. A failed rendering
  // also keeps the notices back.
  bool operator()(const Window& step) const {
    if (!(*this)(mpr_change::Window{step.window})) return false;
    if (overtaken_) return true;
    if (step.announce) {
      platform::PostToWindow(control_.GetNotifyWindow(), Notice::kMprWindow,
                             platform::Truncate(step.window.centre), platform::Truncate(step.window.width));
    }
    NotifyWindow();
    return true;
  }

  bool operator()(HideLines) const {
    control_.SetLastPlane({});
    control_.DrawMarks();
    return PaintViews();
  }

  // An overtaken pick does nothing at all, as only the last point counts. A point beside the
  // picture has no place in the volume, and takes the lines away instead.
  bool operator()(Pick step) const {
    if (overtaken_) return true;
    const MprView view = control_.FindViewAt(step.point);
    // The press has chosen the oblique view's base, and left the painting to what follows.
    if (view == kObliqueView) return PaintViews();
    const auto place = control_.GetBuffer(view).MapToPixel(step.point);
    if (!place) return (*this)(HideLines{});
    // Ends the state that `PlaceSlabs` may have begun, so that the next update of the sight can
    // hold lines again.
    control_.SetBusy(false);
    return TgbSendTriangulationPoint{control_.GetNotifyThreadId()}.Send(PointInVolume(view, *place));
  }

  bool operator()(const FollowPicks& step) const {
    return platform::PostToThread(
        control_.GetNotifyThreadId(), Command::kTriangulationPoint, 0, 0,
        std::make_unique<PointExchangeMessage>(step.exchange, /*is_behind_picks=*/true));
  }

  bool operator()(const PlaceSlabs& step) const {
    // With unchanged slices the pan and the turns survive.
    if (step.slices != control_.GetSliceRange()) {
      control_.SetSliceBase(step.slices.base);
      control_.SetSliceLimit(step.slices.count);
      // Both go by the middle of the volume, which is elsewhere now.
      control_.view().pan = {};
      control_.planes().turns = {};
    }
    control_.planes().slabs = step.slabs;
    if (!step.with_targets) return Refresh();
    // While this is set, `MprSight::Update` records no lines, so the mouse can't catch one.
    control_.SetBusy(true);
    return (*this)(mpr_change::RefreshWithTargets{});
  }

  bool operator()(Fit) const {
    control_.view().fits_cell = true;
    return NotifyViewScale();
  }

  // Posts no zoom itself: `NotifyViewScale` here would call for another answer, and so on without
  // end.
  bool operator()(FittingZoom step) const {
    control_.view().pan = {};
    control_.SetZoom(step.zoom);
    return Refresh();
  }

  bool operator()(Store) const {
    control_.StoreViewParameters();
    return true;
  }

  bool operator()(Restore) const {
    control_.StoreSecondViewParameters();
    control_.planes().turns = {};
    // Overtaken, it stops before the notices; the restoring that follows sends them.
    if (overtaken_ || !Refresh()) return false;
    NotifyWindow();
    return NotifyViewScale();
  }

  bool operator()(const StartOver& step) const {
    control_.StartOver(step.slabs);
    return Refresh();
  }

 private:
  // Whether it rendered. It paints also after a failure: the window mustn't go on showing images that the
  // cells no longer have.
  bool RenderAndPaint(const MprChange& change) const {
    // Clears the flags first, so that afterwards they tell the pictures of this pass from older
    // ones.
    for (const MprView view : kAllViews) control_.GetBuffer(view).SetDrawn(false);
    const TgbImageOperationContext<OperationKind::kMPR> context({change});
    const bool rendered = setting_.pool.PostViewRequests(context, control_) && setting_.pool.Wait();
    ColourNewPictures();
    PaintViews();
    return rendered;
  }
  // Or a lens that waits does.
  bool PaintViews() const { return PaintAndShare(std::bind_front(&Steps::RecordKindOf, this)); }
  bool Refresh() const { return (*this)(mpr_change::Refresh{}); }
  bool Relayout() const { return RenderAndPaint(mpr_change::Relayout{}) && NotifyViewScale(); }

  // The palette goes only over views drawn in this pass; the others keep the colours they have.
  void ColourNewPictures() const {
    painter_.DrawCopies(TgbImageEnginePaletteColorOperation::Rendered::kAll, control_.view().inverted);
    if (!setting_.module().ShowsPalette()) return;
    for (const MprView view : kAllViews) {
      if (control_.GetBuffer(view).IsDrawn())
        painter_.ColourCellWithImagePalette(*control_.GetViewCell(view), kCurrentPalette);
    }
  }

  // Packs the cell and the length of a distance in pixels into one number. At zoom 2, display
  // scale 1, 5 millimetres and a column spacing of 0.5, the drop is 2 * 5 / 0.5 = 20. Dividing the
  // second word by `kMprCells` gives the drop back, and the remainder is the cell. The view that
  // the loop leaves out has a drop of 0.
  std::uint32_t RecordKindOf(std::int32_t cell) const {
    const TgbImageInstanceModule& module = setting_.module();
    std::uint32_t drop = 0;
    for (const MprView view : {kCoronalView, kSagittalView, kObliqueView}) {
      if (control_.GetViewCellIndex(view) != cell) continue;
      const double millimetres = view == kObliqueView ? control_.GetViewScale() : module.GetDecimalOption();
      const double zoom = control_.GetZoom() * control_.GetBuffer(view).GetDisplayScale();
      drop = platform::Truncate(zoom * millimetres / module.GetColumnSpacing());
    }
    return platform::PackWords(static_cast<std::uint32_t>(Record::kMprCellPicture), drop * kMprCells + cell);
  }

  void NotifyWindow() const {
    const GreyWindow& window = control_.view().window;
    setting_.Notify(Notice::kWindow, ToFixedPoint(window.width), ToFixedPoint(window.centre));
  }

  // Does nothing, and succeeds, unless the views are to fit their cells. A zoom that comes to 0 in
  // fixed point is posted to nobody.
  bool NotifyViewScale() const {
    if (!control_.view().fits_cell) return true;
    const std::int32_t zoom = ToFixedPoint(control_.ComputeViewScale());
    if (zoom <= 0) return false;
    // In this order: the partner may answer with a zoom for both, which has to come last.
    const bool told = platform::PostToThread(control_.GetNotifyThreadId(), Command::kFittingZoom, 0, zoom);
    platform::PostToWindow(setting_.module().GetCellRecordsWindow(), Notice::kPartnerZoom, 0, zoom);
    return told;
  }

  // Starts from the middle of the volume, less the images' offset, and moves along each axis of
  // the view. With a spacing of 0.5 and an extent of 100, pixel 150 lies 150 * 0.5 - 100 / 2 = 25
  // beyond the middle. The picture can't tell the depth, so the slab's position gives it.
  TgbTriangulationPoint PointInVolume(MprView view, platform::RealPoint place) const {
    const auto [horizontal, vertical, normal] = kViewAxes[view];
    components::Vector point = control_.shape().GetMiddle() - control_.GetImagesOffset();
    point[horizontal] += place.x * control_.GetSpacing(horizontal) - control_.GetExtent(horizontal) / 2;
    point[vertical] += place.y * control_.GetSpacing(vertical) - control_.GetExtent(vertical) / 2;
    point[normal] += control_.GetSlabInVolume(view).position;
    return {point[kAxisX], point[kAxisY], point[kAxisZ]};
  }

  TgbDrawMPRControl& control_;
  // Settled before the step runs; what arrives in the queue meanwhile doesn't change it.
  const bool overtaken_;
};

// Changes without a view count as view 0.
std::size_t ViewOf(const MprChange& change) {
  return std::visit(
      [](const auto& values) -> std::size_t {
        if constexpr (requires { values.view; }) return values.view;
        return 0;
      },
      change);
}

}  // namespace

// Changes of one kind to different views must not replace each other, so the view is part of the
// number. With four views, change 3 on view 2 gives 3 * 4 + 2 = 14 in the second word. Steps that
// aren't changes differ by their index alone.
platform::WParam SubKindOf(const MprStep& step) {
  const auto* change = std::get_if<MprChange>(&step);
  return platform::PackWords(step.index(), change ? change->index() * kAllViews.size() + ViewOf(*change) : 0);
}

bool RenderMprViews(const OperationSetting& setting, TgbDrawMPRControl& control) {
  return Steps(setting, control, /*overtaken=*/false)(mpr_change::Refresh{});
}

bool TgbImageEngineOperationMPRBase::Run(const OperationSetting& setting, EngineMessage number) const {
  const bool done = std::visit(Steps(setting, control, GivesWay(number, SubKindOf(step))), step);
  // Also after a step that failed or was overtaken, since it may have moved cells or lines all the
  // same.
  sight.Update(control);
  return done;
}

}  // namespace NUV_image
