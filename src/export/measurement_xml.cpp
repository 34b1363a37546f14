/*
 * Writes measurements as XML, from one set, from the cells of the matrix or from the MPR views.
 * The serializers gather pairs of a set and its cell's rectangle, and `SerializeCells` puts them
 * into one document in that order. With several cells, only measurements that lie wholly inside
 * their cell are written.
 */
#include "export/measurement_xml.h"

#include <algorithm>

#include "mpr/views/control.h"

namespace NUV_image {

using platform::RealRect;

std::u16string TgbCellMeasurementsSerializer::SerializeSet(const MeasurementSet& set) const {
  // The empty rectangle does no harm, as it isn't compared when `only_inside` is false.
  const Shown whole{set, {}};
  return SerializeCells({&whole, 1}, /*only_inside=*/false);
}

std::u16string TgbCellMeasurementsSerializer::SerializeCells(std::span<const Shown> cells,
                                                             bool only_inside) const {
  std::u16string xml = u"<Root>\n<Measurements>\n";
  for (const auto& [set, cell] : cells) {
    const RealRect rect{1.0 * cell.left, 1.0 * cell.top, 1.0 * cell.right, 1.0 * cell.bottom};
    for (const auto& one : set) {
      if (!only_inside || IsInsideRect(rect, *one)) xml += SerializeMeasurement(*one);
    }
  }
  return xml + u"</Measurements>\n</Root>\n";
}

bool TgbCellMeasurementsSerializer::IsInsideRect(const RealRect& rect, const Measurement& measurement) {
  const RealRect box = measurement.GetBounds();
  // A box that touches an edge counts as outside.
  return box.left > rect.left && box.top > rect.top && box.right < rect.right && box.bottom < rect.bottom;
}

std::optional<RealRect> TgbImageMeasurementsSerializer::GetMeasurementBounds(const RealRect& rect) const {
  std::optional<RealRect> all;
  for (const auto& one : set_) {
    if (!IsInsideRect(rect, *one)) continue;
    // The first box is compared with itself, so no starting limits are needed. Boxes from 10 to 20
    // and from 15 to 40 join to 10 to 40.
    const RealRect box = one->GetBounds(), others = all.value_or(box);
    all = {std::min(box.left, others.left), std::min(box.top, others.top), std::max(box.right, others.right),
           std::max(box.bottom, others.bottom)};
  }
  if (!all) return std::nullopt;
  // Boxes are chosen and joined before the mapping, so `rect` is in the measurements' coordinates
  // and the result in the mapped ones.
  const platform::RealPoint first = mapping_({all->left, all->top}),
                            last = mapping_({all->right, all->bottom});
  return RealRect{first.x, first.y, last.x, last.y};
}

std::u16string TgbMatrixMeasurementsSerializer::Serialize() const {
  std::vector<Shown> cells;
  for (const auto& [cell, image] : viewer_.Shown())
    cells.push_back({image.GetMeasurementObjectsConst(), cell.GetRect()});
  return SerializeCells(cells, /*only_inside=*/!viewer_.ShowsSingleCell());
}

std::u16string TgbMPRMeasurementsSerializer::Serialize(std::int32_t cell_count) const {
  // Without views the text is empty, whereas views without measurements still give the enclosing
  // tags.
  if (!views_) return {};
  std::vector<Shown> cells;
  // Ends at the first cell that doesn't exist, so `cell_count` may be too large.
  for (std::int32_t index = 0; index < cell_count && views_->GetCell(index); ++index) {
    for (const MprView view : kAllViews) {
      if (views_->GetViewCellIndex(view) != index) continue;
      cells.push_back(
          {views_->GetBuffer(view).GetMeasurementObjectsConst(), views_->GetCell(index)->GetRect()});
    }
  }
  return SerializeCells(cells, /*only_inside=*/cell_count > 1);
}

}  // namespace NUV_image
