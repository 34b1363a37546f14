/*
 * Builds displayed areas from checked values, and reads and writes them as sequence items.
 * Constructors and reader share two setters: a constructor throws when its setter refuses, while
 * the reader passes over an item that stays empty. An area is given either by a pixel spacing,
 * from which its aspect ratio follows, or by an aspect ratio alone. The writer tells the two apart
 * by a row spacing of 0.
 */
#include "module/presentation/displayed_area.h"

#include "module/terms.h"

namespace ndl_impl {
namespace {

using platform::Point;
using Mode = ndl::PresentationSizeMode;

constexpr TanTag kTopLeftHandCorner = 0x0070'0052;
constexpr TanTag kBottomRightHandCorner = 0x0070'0053;
constexpr TanTag kSizeMode = 0x0070'0100;
constexpr TanTag kPresentationPixelSpacing = 0x0070'0101;
constexpr TanTag kAspectRatio = 0x0070'0102;
constexpr TanTag kMagnificationRatio = 0x0070'0103;

constexpr Term<Mode> kModes[] = {
    {Mode::kScaleToFit, "SCALE TO FIT"}, {Mode::kTrueSize, "TRUE SIZE"}, {Mode::kMagnify, "MAGNIFY"}};
constexpr char kRefused[] = "displayed-area-initialization-error";

// The column comes first, then the row; values beyond the second are ignored.
std::optional<Point> ReadCorner(const AttributeReader& data, TanTag tag) {
  const auto values = data.Numbers<std::int32_t>(tag);
  return values.size() < 2 ? std::nullopt : std::optional(Point{values[0], values[1]});
}

std::optional<double> ReadAspectRatio(const AttributeReader& data) {
  const auto values = data.Integers(kAspectRatio);
  if (values.size() < 2 || values[0] == 0 || values[1] == 0) return std::nullopt;
  // The cast keeps the fraction: 4\3 gives 1.33, where an integer division would give 1.
  return static_cast<double>(values[0]) / values[1];
}

bool WriteCorner(AttributeWriter& target, TanTag tag, Point corner) {
  return target.Put(tag, corner.x, corner.y);
}

bool WritePixelShape(AttributeWriter& target, const TanDisplayedArea& item) {
  // `SetWithSpacing` refuses 0, so a 0 here means that only the ratio is known.
  if (item.GetRowSpacing() == 0) return target.PutFraction(kAspectRatio, item.GetAspectRatio());
  // The data set has the row spacing first, whereas the setter takes the column spacing first; the
  // reader swaps them back.
  return target.Put(kPresentationPixelSpacing, item.GetRowSpacing(), item.GetColumnSpacing());
}

}  // namespace

TanDisplayedArea::TanDisplayedArea(Point top_left, Point bottom_right, double column_spacing,
                                   double row_spacing, double magnification, Mode mode) {
  if (!SetWithSpacing(mode, top_left, bottom_right, column_spacing, row_spacing, magnification)) {
    throw std::runtime_error(kRefused);
  }
}

TanDisplayedArea::TanDisplayedArea(Point top_left, Point bottom_right, double aspect_ratio,
                                   double magnification, Mode mode) {
  if (!SetWithAspectRatio(mode, top_left, bottom_right, aspect_ratio, magnification)) {
    throw std::runtime_error(kRefused);
  }
}

bool TanDisplayedArea::SetWithSpacing(Mode mode, Point top_left, Point bottom_right, double column_spacing,
                                      double row_spacing, double magnification) {
  // Cleared before the check, so that a refused call leaves no old area behind.
  values_ = {};
  if (!error_.Report(column_spacing != 0 && row_spacing != 0, kRefused)) return false;
  // A row spacing of 0.5 and a column spacing of 0.25 give an aspect ratio of 2, the same height
  // over width that `ReadAspectRatio` computes.
  values_ = {.mode = mode,
             .top_left = top_left,
             .bottom_right = bottom_right,
             .column_spacing = column_spacing,
             .row_spacing = row_spacing,
             .aspect_ratio = row_spacing / column_spacing,
             .magnification = magnification};
  return true;
}

bool TanDisplayedArea::SetWithAspectRatio(Mode mode, Point top_left, Point bottom_right, double aspect_ratio,
                                          double magnification) {
  values_ = {};
  // True size needs physical distances, which a ratio can't give. An unset mode is refused too.
  if (!error_.Report(mode == Mode::kScaleToFit || mode == Mode::kMagnify, kRefused)) return false;
  values_ = {.mode = mode,
             .top_left = top_left,
             .bottom_right = bottom_right,
             .aspect_ratio = aspect_ratio,
             .magnification = magnification};
  return true;
}

void ReadDisplayedAreaSelectionSequenceItem(const AttributeReader& data, Items<TanDisplayedArea>& items) {
  const auto top_left = ReadCorner(data, kTopLeftHandCorner);
  const auto bottom_right = ReadCorner(data, kBottomRightHandCorner);
  const auto mode = CodeOf(kModes, data.Text(kSizeMode));
  // Without both corners and a known mode there is no area, and the item is skipped without an
  // error.
  if (!top_left || !bottom_right || !mode) return;

  TanDisplayedArea item;
  const double magnification = data.Number<double>(kMagnificationRatio).value_or(1);
  // Spacing wins over a ratio when both are there. With neither, no setter runs and the item stays
  // empty.
  if (const auto spacing = data.Decimals(kPresentationPixelSpacing); spacing.size() >= 2) {
    item.SetWithSpacing(*mode, *top_left, *bottom_right, spacing[1], spacing[0], magnification);
  } else if (const auto ratio = ReadAspectRatio(data)) {
    item.SetWithAspectRatio(*mode, *top_left, *bottom_right, *ratio, magnification);
  }
  if (ReadReferencedImageSequence(data, item.ReferencedImages())) AppendUnlessEmpty(items, std::move(item));
}

bool WriteDisplayedAreaSelectionSequenceItem(AttributeWriter& target, const TanDisplayedArea& item) {
  const Mode mode = item.GetPresentationSizeMode();
  // The first write that fails ends the chain. The magnification is written for its own mode only,
  // so in other modes a value other than 1 comes back as 1 after a reload.
  return WriteCorner(target, kTopLeftHandCorner, item.GetTopLeftHandCorner()) &&
         WriteCorner(target, kBottomRightHandCorner, item.GetBottomRightHandCorner()) &&
         target.Put(kSizeMode, TextOf(kModes, mode)) && WritePixelShape(target, item) &&
         (mode != Mode::kMagnify || target.Put(kMagnificationRatio, item.GetMagnification())) &&
         WriteReferencedImageSequence(target, item.ReferencedImages());
}

}  // namespace ndl_impl
