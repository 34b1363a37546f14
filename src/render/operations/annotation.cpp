/*
 * Draws the graphic annotations of an image's current state on the annotation layer of its cell.
 * `Run` settles the font, `DrawAnnotationItems` empties the layer and goes through the chosen
 * items, and `AnnotationWriter` makes shapes and notes of them. Coordinates take two steps, first
 * from their own units to places in the image, then through the placement to pixels of the cell.
 * The writer refers to the layer and the font without owning them, so it must not outlive the call
 * that makes it.
 */
#include "render/operations/annotation.h"

#include <cmath>
#include <numbers>

#include "display/instance/placement.h"
#include "render/displayed_area.h"

namespace NUV_image {
namespace {

using ndl::AnnotationUnits;
using ndl::GraphicType;
using platform::Pen;
using platform::Point;
using platform::Rect;
using platform::Truncate;

// How a text stands in its frame.
constexpr Point kTextInset{3, 2};
// Together with the inset this leaves 3 pixels to the left of the text, 5 to the right, and 2
// above and below.
constexpr platform::Size kFrameExcess{8, 4};

// `ends` are those of the major axis and of the minor one, which may lie at any angle.
std::vector<TgbRealValuePoint> OutlineOfEllipse(std::span<const TgbRealValuePoint> ends) {
  constexpr int kSides = 180;
  const TgbRealValuePoint centre = (ends[0] + ends[1]) * 0.5;
  // Half of each axis as a vector. A point of the unit circle sets how much of each is added to
  // the centre, so angle 0 gives `ends[1]` and a quarter turn `ends[3]`, also for a slanting
  // ellipse.
  const platform::LinearMap axes{(ends[1] - ends[0]) * 0.5, (ends[3] - ends[2]) * 0.5};
  std::vector<TgbRealValuePoint> outline;
  for (int i = 0; i < kSides; ++i) {
    const double angle = 2 * std::numbers::pi * i / kSides;
    outline.push_back(centre + axes({std::cos(angle), std::sin(angle)}));
  }
  // Repeats the first point, as a polyline does not close by itself.
  outline.push_back(outline.front());
  return outline;
}

class AnnotationWriter {
 public:
  AnnotationWriter(TgbImageLayer& layer, const Placement& placement, const Rect& displayed_area,
                   const ViewOrientation& as_stated, const platform::Font& font, platform::Color color)
      : layer_(layer),
        placement_(placement),
        displayed_area_(displayed_area),
        as_stated_(as_stated),
        font_(font),
        color_(color) {}

  void DrawGraphicObject(const ndl::iGRAPHIC_OBJECT& object) const {
    iSHAPE& shape = *layer_.Shapes().AddShape(Pen{color_}, FigureOf(object));
    shape.SetBackgroundColor(color_);
    shape.SetTransparent(!object.IsFilled());
  }

  // A text with a box is black on a filled frame; any other has the colour, over a black shadow.
  bool DrawTextObject(const ndl::iTEXTUAL_OBJECT& object) const {
    iNOTE* note = layer_.Notes().AddNote(font_, object.GetText());
    if (!note) return false;
    const Point half{note->GetWidth() / 2, note->GetHeight() / 2};
    const Point middle = MiddleOf(object, half), centre = layer_.GetRect().centre();
    // A note is placed by its distance from the middle of the layer, while `middle` is a position
    // in the cell.
    note->SetOffset(middle.MovedBy({-centre.x, -centre.y}));
    note->SetTextColor(platform::kBlack);
    note->SetBackgroundColor(color_);

    if (const auto& anchor = object.GetAnchorPoint(); !anchor.IsEmpty() && anchor.GetVisibility()) {
      const Pen dashed{.color = platform::kWhite, .style = Pen::Style::kDashed};
      layer_.Shapes().AddShape(dashed, figure::Line{InCell(InImage(anchor)), middle});
    }
    if (!object.GetBoundingBox().IsEmpty()) {
      const Rect frame =
          Rect::At(middle.MovedBy({-half.x - kTextInset.x, -half.y - kTextInset.y}),
                   {note->GetWidth() + kFrameExcess.width, note->GetHeight() + kFrameExcess.height});
      layer_.Shapes().AddShape(Pen{platform::kBlack}, figure::Rectangle{frame})->SetBackgroundColor(color_);
      return true;
    }
    note->SetTransparent(true);
    // The first note stays as the black shadow. The same text is added again in the colour, one
    // pixel up and to the left.
    iNOTE& lit = *layer_.Notes().AddNote(font_, object.GetText());
    lit.SetOffset(note->GetOffset().MovedBy({-1, -1}));
    lit.SetTextColor(color_);
    lit.SetTransparent(true);
    return true;
  }

 private:
  // Display units are fractions of the displayed area as the state turns and flips it.
  TgbRealValuePoint InImage(AnnotationUnits units, double x, double y) const {
    if (units != AnnotationUnits::kDisplay) return {x, y};
    // The state turns about the middle of the area, so 0.5 is taken off first and added again
    // afterwards. Without a turn, x 0.25 in an area from 100 that is 200 wide lands at 100 + 0.25
    // * 200 = 150.
    const TgbRealValuePoint from_middle = as_stated_.ToImage({x - 0.5, y - 0.5});
    return {displayed_area_.left + (0.5 + from_middle.x) * displayed_area_.width(),
            displayed_area_.top + (0.5 + from_middle.y) * displayed_area_.height()};
  }
  TgbRealValuePoint InImage(const ndl::iANCHOR_POINT& anchor) const {
    return InImage(anchor.GetUnits(), anchor.GetX(), anchor.GetY());
  }
  Point InCell(TgbRealValuePoint point) const {
    const auto [x, y] = placement_.ImageToCell(point);
    return {Truncate(x), Truncate(y)};
  }

  // A text without a box ends at its anchor.
  Point MiddleOf(const ndl::iTEXTUAL_OBJECT& object, Point half_text) const {
    if (const auto& box = object.GetBoundingBox(); !box.IsEmpty()) {
      return InCell(InImage(box.GetUnits(), (box.GetTopLeftX() + box.GetBottomRightX()) / 2,
                            (box.GetTopLeftY() + box.GetBottomRightY()) / 2));
    }
    // Half the text is taken off in both directions, which puts its lower right corner on the
    // anchor.
    return InCell(InImage(object.GetAnchorPoint())).MovedBy({-half_text.x, -half_text.y});
  }

  // The object has the points that its type needs.
  Figure FigureOf(const ndl::iGRAPHIC_OBJECT& object) const {
    std::vector<TgbRealValuePoint> in_image;
    for (const auto& point : object.GetPoints())
      in_image.push_back(InImage(object.GetUnits(), point.x, point.y));
    if (object.GetGraphicType() == GraphicType::kCircle) {
      // A circle comes as its centre and a point on its edge. With (10, 10) and (13, 14) the
      // radius is 5, and the corners of the square around it are (5, 5) and (15, 15).
      const auto [x, y] = in_image[0];
      const double radius = (in_image[1] - in_image[0]).Length();
      in_image = {{x - radius, y - radius}, {x + radius, y + radius}};
    } else if (object.GetGraphicType() == GraphicType::kEllipse) {
      in_image = OutlineOfEllipse(in_image);
    }
    std::vector<Point> points;
    for (const TgbRealValuePoint point : in_image) points.push_back(InCell(point));
    switch (object.GetGraphicType()) {
      case GraphicType::kPoint:
        // Goes one pixel further in both directions, since a line between equal ends would have no
        // length.
        return figure::Line{points[0], points[0].MovedBy({1, 1})};
      case GraphicType::kCircle:
        // In a turned or flipped view the two corners may have changed sides, so their bounding
        // rectangle is taken.
        return figure::Ellipse{platform::BoundingRect(points)};
      default:
        return figure::Polyline{std::move(points)};
    }
  }

  TgbImageLayer& layer_;
  const Placement placement_;
  const Rect displayed_area_;
  const ViewOrientation as_stated_;
  const platform::Font& font_;
  const platform::Color color_;
};

}  // namespace

bool TgbImageOperationGraphicAnnotation::Run(
    const OperationParameters<OperationKind::kAnnotation>& parameters) {
  auto* information = image().GetInformation();
  // The font of the image's information comes before the one in the parameters. Without a usable
  // font this fails before the layer is cleared, and what was drawn earlier stays.
  const platform::Font font = information ? information->GetFont() : platform::FontOf(parameters.font);
  return font && DrawAnnotationItems(image().view(), font, parameters.annotations);
}

bool TgbImageOperationGraphicAnnotation::DrawAnnotationItems(const ViewSettings& view,
                                                             const platform::Font& font, ItemMask items) {
  // Comes before the checks below, so that annotations drawn earlier also go when the image has
  // none now. A cell that has no such layer yet has nothing to clear.
  if (TgbImageLayer* layer = cell().Layers().GetLayerUnchecked(kAnnotationLayer)) {
    layer->Shapes().Clear();
    layer->Notes().Clear();
  }
  // Having nothing to draw counts as success, here and for a missing state below.
  if (!image().GetStackImage()) return true;
  const CurrentState state = image().GetState();
  if (!state || state->Objects.GraphicAnnotation.IsEmpty()) return true;
  // The layer is made only at this point, so a cell without annotations does not get one.
  const AnnotationWriter writer(cell().EnsureLayer(kAnnotationLayer), Placement(module(), view, cell()),
                                view.displayed_area, OrientationOf(*state), font,
                                module().GetGraphicAnnotationColor());
  for (std::int32_t i = 0; i < state->Objects.GraphicAnnotation.Count(); ++i) {
    // A negative mask stands for all items; otherwise only those whose index it holds are drawn.
    if (items.bits >= 0 && !items.Has(i)) continue;
    const ndl::iGRAPHIC_ANNOTATION& item = state->Objects.GraphicAnnotation.At(i);
    for (const ndl::iGRAPHIC_OBJECT& object : item.GetGraphicObjects()) {
      if (!object.IsEmpty()) writer.DrawGraphicObject(object);
    }
    for (const ndl::iTEXTUAL_OBJECT& object : item.GetTextObjects()) {
      // Empty objects are passed over, while a text that cannot be made ends the drawing. What was
      // added before it stays on the layer.
      if (!object.IsEmpty() && !writer.DrawTextObject(object)) return false;
    }
  }
  return true;
}

}  // namespace NUV_image
