// A visual object: a figure, its text, and the picture of both.
#include "include/components/visual_object.h"

#include <set>

#include "components/visual_object/figure.h"
#include "components/visual_object/picture.h"
#include "components/visual_object/texts.h"
#include "platform/com/com_server.h"
#include "platform/system/swallowed.h"

namespace visual_object {
namespace {

using NUV_image::MeasurementType;
using NUV_image_com::IVisualObjectCallback;

constexpr double kFirstLeaderLength = 50;
constexpr std::int32_t kFrameRadius = 11;
constexpr std::int32_t kFrameMargin = 3;

// The engine puts the cursor there: below the press, unless that leaves the cell.
RealPoint CalloutTail(RealPoint tip, const platform::Rect& cell) {
  // Only the lower edge is tested: with a bottom of 500, a tip at 480 would put the tail at 530,
  // so it starts on the tip. An unattached picture has an empty cell and sets no limit.
  const RealPoint below = tip + RealPoint{0, kFirstLeaderLength};
  return cell.IsEmpty() || below.y <= cell.bottom ? below : tip;
}

std::unique_ptr<Figure> MakeFigure(MeasurementType type, RealPoint at, const platform::Rect& cell) {
  switch (type) {
    case MeasurementType::kLength:
      return MakeLine(at);
    case MeasurementType::kEllipse:
      return MakeBox(MeasurementKind::kEllipse, at);
    case MeasurementType::kRectangle:
      return MakeBox(MeasurementKind::kRectangle, at);
    case MeasurementType::kAngle:
      return MakeAngle(at);
    case MeasurementType::kCobbAngle:
      return MakeCobbAngle(at);
    case MeasurementType::kPixelValue:
      return MakeCross(at);
    case MeasurementType::kCallout:
      return MakeArrow(MeasurementKind::kCallout, at, CalloutTail(at, cell));
    case MeasurementType::kText:
      return MakeText(at);
    case MeasurementType::kArrow:
      // Both ends start at the press. The first drag then takes the tail, as `HandleAt` prefers
      // the later of two equal handles.
      return MakeArrow(MeasurementKind::kArrow, at, at);
    case MeasurementType::kPolygon:
      return MakePolygon(at);
    default:
      return nullptr;
  }
}

// What is dragged out of its cell could never be dragged back.
RealPoint StepInside(const platform::Rect& cell, RealPoint from, RealPoint step) {
  // From outside, any step is allowed, so a figure can still come back. An empty cell also ends
  // here, before its reversed limits could reach `clamp`.
  if (!cell.Contains(from.Rounded())) return step;
  const RealPoint to = from + step;
  // The right and bottom edges are outside the cell: with a right edge of 100, a step of 30 from
  // 90 ends at 99 and is cut to 9.
  return RealPoint{std::clamp<double>(to.x, cell.left, cell.right - 1),
                   std::clamp<double>(to.y, cell.top, cell.bottom - 1)} -
         from;
}

class VisualObject final : public platform::ComObject<NUV_image_com::IVisualObject> {
 public:
  bool Define(IVisualObjectCallback* callback, MeasurementType type, RealPoint at) override {
    // Kept as a plain pointer, so the callback must outlive its use here; null is accepted.
    callback_ = callback;
    // An unknown type leaves no figure, and the answer is false although the change itself went
    // through.
    return Change([&] {
             figure_ = MakeFigure(type, at, picture_.cell());
             grip_.reset();
             is_measured_ = false;
           }) &&
           figure_;
  }
  MeasurementKind GetKind() const override { return figure_ ? figure_->kind() : MeasurementKind::kUndefined; }
  std::string_view GetLastErrorText() const override { return error_text_; }
  bool Attach(NUV_image::iNOTES* notes, NUV_image::iSHAPES* shapes) override {
    return Change([&] { picture_.MoveTo(notes, shapes); });
  }

  bool GetFlag(Flag flag) const override { return flags_.contains(flag); }
  void SetFlag(Flag flag, bool on) override {
    if (on == GetFlag(flag)) return;
    Change([&] {
      // While the flag is still set, because `Measure` does nothing for an inactive object.
      if (flag == Flag::kActive && !on) LetGo();
      // The flag is known to differ, so removing it or, failing that, adding it gives the wanted
      // state.
      if (!flags_.erase(flag)) flags_.insert(flag);
    });
  }
  platform::Font GetFont() const override { return font_; }
  void SetFont(const platform::Font& font) override {
    Change([&] { font_ = font; });
  }
  platform::Color GetColor() const override { return color_; }
  void SetColor(platform::Color color) override {
    Change([&] { color_ = color; });
  }
  std::int32_t GetNumber() const override { return number_; }
  // Neither measured nor drawn, so nothing needs redoing.
  void SetNumber(std::int32_t number) override { number_ = number; }
  std::u16string_view GetText() const override { return text_; }
  void SetText(std::u16string_view text) override {
    Change([&] {
      text_ = text;
      // Keeps `Measure` from replacing the given text until an edit or `Refresh` asks for a new
      // value.
      is_measured_ = true;
    });
  }
  bool Refresh() override {
    // The old text stays until `Measure` may run, unlike after an edit, which clears it at once.
    return Change([&] { is_measured_ = false; });
  }
  bool Describe(const MeasurementFormat& format) override {
    // Works for inactive objects too, since it asks the figure directly and not through `Measure`.
    return figure_ && figure_->HasValue() && Try([&] { SetText(figure_->Describe(format)); });
  }

  std::span<const RealPoint> GetPoints() const override {
    return figure_ ? figure_->points() : std::span<const RealPoint>();
  }
  RealRect GetBounds() const override { return figure_ ? figure_->bounds() : RealRect(); }
  bool HitTest(RealPoint at) const override try {
    if (!figure_) return false;
    // Handles count only while active, when they are drawn. Dotted guides never count, as
    // `DistanceTo` passes over them.
    return IsHeldAt(at) || picture_.label().Contains(at.Rounded()) ||
           figure_->Draw().DistanceTo(at) <= kReach || (GetFlag(Flag::kActive) && figure_->HandleAt(at));
  } catch (const std::bad_alloc&) {
    return false;
  }

  void Grab(RealPoint at) override {
    if (!figure_) return;
    Change([&] {
      // Before the handle is looked up: settling may change the points, and a handle is an index
      // into them.
      LetGo();
      grip_ = {at, figure_->HandleAt(at)};
    });
  }
  bool ResizeAt(RealPoint at, RealPoint& step) override {
    return Edit([&] {
      // Near the place where the last drag ended, the same handle goes on; elsewhere the nearest
      // is taken afresh, or none, which moves the whole figure.
      const Figure::Handle handle = IsHeldAt(at) ? grip_->handle : figure_->HandleAt(at);
      // `step` comes back as the part that took effect. The grip moves by that much only, so the
      // next drag should start from `at` plus the returned step.
      step = figure_->Drag(handle, at, StepInside(picture_.cell(), at, step));
      grip_ = {at + step, handle};
    });
  }
  bool AddPolygonPoint(RealPoint at) override { return EditCorners(&Figure::AddCorner, at); }
  bool ClosePolygon(RealPoint at) override { return EditCorners(&Figure::Close, at); }
  bool Transform(const platform::LinearMap& map, RealPoint step) override {
    // The points move away from under the grip. The text is kept, because this doesn't pass
    // through `Edit`.
    grip_.reset();
    return figure_ && Change([&] { figure_->Transform(map, step); });
  }

  std::u16string GetXmlText(const NUV_image::ExportMapping& mapping) const override try {
    return figure_ ? XmlElement(figure_->kind(), figure_->points(), text_, mapping) : u"";
  } catch (const std::bad_alloc&) {
    return {};
  }

 private:
  // Where the cursor holds the figure. A drag keeps its handle, whatever other handles it passes.
  struct Grip {
    RealPoint at;
    // Empty means that the figure is held as a whole, which differs from having no grip.
    Figure::Handle handle;
  };

  // Every change goes through here, so that text and picture are never behind the figure.
  template <typename Body>
  bool Change(Body body) {
    // A failed body skips the measuring.
    const bool is_done = Try(body) && Try([&] { Measure(); });
    // `Redraw` stands on the left so that it runs even after a failure, when the figure may be
    // partly changed.
    return Try([&] { Redraw(); }) && is_done;
  }

  template <typename Body>
  bool Try(Body body) try {
    body();
    return true;
  } catch (const std::exception& error) {
    platform::ReportSwallowed();
    // Stays after later successes, until another failure replaces it.
    error_text_ = error.what();
    return false;
  }

  // A change of what is measured.
  template <typename Body>
  bool Edit(Body body) {
    if (!figure_) return false;
    // Before the body runs, so a failed edit can't leave a value that no longer fits.
    ForgetValue();
    return Change(body);
  }

  // Should the new one fail to come, none is better than the old.
  void ForgetValue() {
    is_measured_ = false;
    // Words given to a figure without a value aren't derived from its points, so they stay.
    if (figure_->HasValue()) text_.clear();
  }

  bool EditCorners(void (Figure::*edit)(RealPoint), RealPoint at) {
    // Other kinds have no corners to edit; that counts as success, not as an error.
    if (GetKind() != MeasurementKind::kPolygon) return true;
    grip_.reset();
    return Edit([&] { (*figure_.*edit)(at); });
  }

  // While the callback still speaks of this measurement.
  void LetGo() {
    grip_.reset();
    if (!figure_) return;
    const std::size_t count = figure_->points().size();
    figure_->Settle();
    // A change in the number of points is taken as the sign that settling altered the figure and
    // its value is out of date.
    if (figure_->points().size() != count) ForgetValue();
    Measure();
  }

  bool IsHeldAt(RealPoint at) const { return grip_ && (grip_->at - at).Length() <= kReach; }

  void Measure() {
    if (is_measured_ || !figure_ || !figure_->HasValue()) return;
    // Otherwise the text stays as it is, and the value is worked out once all three flags are set.
    if (!GetFlag(Flag::kActive) || !GetFlag(Flag::kVisible) || !GetFlag(Flag::kEditable)) return;
    const RealRect bounds = figure_->bounds();
    text_ = figure_->Describe(callback_ ? callback_->FormatMeasurementText(bounds.width(), bounds.height())
                                        : MeasurementFormat());
    // Set last, so that a failure above leaves the value to be tried again.
    is_measured_ = true;
  }

  void Redraw() {
    // Ahead of the early return, so that hiding an object also removes what was drawn.
    picture_.Erase();
    if (!figure_ || !picture_.IsAttached() || !GetFlag(Flag::kVisible)) return;
    const Sketch sketch = figure_->Draw();
    picture_.AddSketch(sketch, color_);
    picture_.AddLabel(text_, font_ ? font_ : platform::Font(platform::FontDescription()), color_,
                      sketch.spots, figure_->bounds());
    if (!GetFlag(Flag::kActive)) return;
    const std::vector<RealPoint> handles = figure_->Handles();
    for (const RealPoint& handle : handles) picture_.AddHandle(handle, color_);
    // After the label, since the frame of a text is built around the label's place.
    if (handles.empty()) picture_.AddFrame(Frame(), color_);
  }

  // What shows that a figure without handles is active.
  platform::Rect Frame() const {
    if (GetKind() == MeasurementKind::kText && !text_.empty()) return picture_.label().Inflated(kFrameMargin);
    // A square of 23 pixels around the first point: 1, and 11 on each side.
    return platform::Rect::At(figure_->points().front().Rounded(), {1, 1}).Inflated(kFrameRadius);
  }

  std::unique_ptr<Figure> figure_;
  IVisualObjectCallback* callback_ = nullptr;
  std::optional<Grip> grip_;
  std::u16string text_;
  // True once `text_` is final, whether worked out or given.
  bool is_measured_ = false;
  // A new object isn't active, so it measures nothing until that flag is set.
  std::set<Flag> flags_{Flag::kVisible, Flag::kEditable};
  platform::Font font_;
  platform::Color color_ = platform::kWhite;
  std::int32_t number_ = 0;
  std::string error_text_;
  Picture picture_;
};

}  // namespace
}  // namespace visual_object

// COM calls this export to get at the class that the library serves.
PLATFORM_EXPORT platform::Result DllGetClassObject(const platform::Guid& class_id,
                                                   const platform::Guid& interface_id, void** out) {
  return platform::ServeClass<visual_object::VisualObject>(components::CLSID_VisualObject, class_id,
                                                           interface_id, out);
}
