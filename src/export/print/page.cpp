/*
 * Chooses the size of a print page and places rendered cells on it. FitPageSize keeps the
 * proportion of the screen area while it weighs the image's resolution against the printer's
 * limits. A Page then maps screen to print with one scale and centred margins, which both Paste
 * and mapping use, so that pixels and exported coordinates agree.
 */
#include "export/print/page.h"

namespace NUV_image {
namespace {

using platform::Size;
using platform::Truncate;

// Of the page to one image.
constexpr double kSmallestRatio = 0.8;
constexpr double kLargestRatio = 2;
constexpr std::int32_t kShortestSide = 1024;
constexpr std::int32_t kLongestSide = 3072;

// `side` becomes `length`, and `other` keeps its proportion.
void Stretch(std::int32_t& side, std::int32_t& other, double length) {
  // `side` must be above zero, as the old value divides.
  const std::int32_t before = std::exchange(side, Truncate(length));
  other = Truncate(1.0 * other * side / before);
}

// The image decides along the side on which it has less room, and the printer along the other.
void FitSides(std::int32_t image_side, std::int32_t& tight, std::int32_t& loose) {
  Stretch(tight, loose, std::clamp<double>(tight, image_side * kSmallestRatio, image_side * kLargestRatio));
  // This comes second, so the printer's limits win over the image's: 170 by 128 becomes 1024 by
  // 771, though the image allowed only 128.
  Stretch(loose, tight, std::clamp(loose, kShortestSide, kLongestSide));
}

std::int32_t Margin(std::int32_t page, double content) {
  // A page of 1024 with content of 1000.4 leaves 12 on each side.
  return std::max(0, (page - Truncate(content + 0.5)) / 2);
}

}  // namespace

Size FitPageSize(Size image, double zoom, Size page) {
  std::int32_t width = Truncate(page.width / zoom), height = Truncate(page.height / zoom);
  if (Size{width, height}.IsEmpty() || image.IsEmpty()) return {};
  // The side with fewer page pixels for each image pixel is the tight one.
  if (1.0 * height / image.height < 1.0 * width / image.width) {
    FitSides(image.height, height, width);
  } else {
    FitSides(image.width, width, height);
  }
  return {width - width % 2, height - height % 2};
}

Page::Page(const platform::Rect& area, const FrameLayout& layout)
    : area_(area),
      picture_(layout),
      scale_(std::min(1.0 * layout.size.width / area.width(), 1.0 * layout.size.height / area.height())),
      margins_{Margin(layout.size.width, area.width() * scale_),
               Margin(layout.size.height, area.height() * scale_)} {}

ExportMapping Page::mapping() const {
  // With an area from x = 100, a scale of 2 and a margin of 12, the offset is -188, and screen x
  // 100 lands on 12.
  return {{scale_, scale_}, platform::ToReal(margins_) - platform::ToReal({area_.left, area_.top}) * scale_};
}

void Page::Paste(const platform::Rect& cell, const Picture& rendered, const platform::Rect& part) {
  const platform::Point corner{Truncate((cell.left - area_.left) * scale_),
                               Truncate((cell.top - area_.top) * scale_)};
  picture_.Paste(rendered, part, corner.MovedBy(margins_).MovedBy({part.left, part.top}));
}

void Page::MoveInto(PrintRecord& record) && {
  const double white = record.depth.White();
  const PrintArea all{.width = 1.0 * picture_.size().width, .height = 1.0 * picture_.size().height};
  // A white of 4095 gives a width of 4095 and a centre of 2048. The record's depth must be set
  // before.
  record.info = {.window_width = white, .window_centre = (white + 1) / 2, .cell = all, .visible = all};
  record.frames.push_back(std::move(picture_));
}

}  // namespace NUV_image
