#include "module/image/image_plane.h"

namespace ndl_impl {
namespace {

constexpr TanTag kSpacingBetweenSlices = 0x0018'0088;
constexpr TanTag kSliceLocation = 0x0020'1041;
constexpr TanTag kDetectorInformationSequence = 0x0054'0022;

constexpr std::int32_t kMostDetectorFrames = 0xFFFF;  // such images count their slices in 16 bits

// One spacing of 0 beside a good one means square pixels.
TanPixelSpacing Completed(const TanPixelSpacing& spacing) {
  const double row = spacing.GetRowSpacing();
  const double column = spacing.GetColumnSpacing();
  return {row != 0 ? row : column, column != 0 ? column : row};
}

TanImagePlane ReadPlane(const AttributeReader& data, const TanPixelSpacing& spacing, const TanSlice& slice) {
  return {spacing, ReadImageOrientation(data).value_or(TanImageOrientation()),
          ReadImagePosition(data).value_or(Tan3DPoint()), slice};
}

// The axis of the patient that a plane has no share of; empty for an oblique plane.
Tan3DPoint AxisAcross(const TanImageOrientation& orientation) {
  const Tan3DPoint& row = orientation.RowDirection();
  const Tan3DPoint& column = orientation.ColumnDirection();
  if (row.GetX() == 0 && column.GetX() == 0) return {1, 0, 0};
  if (row.GetY() == 0 && column.GetY() == 0) return {0, 1, 0};
  if (row.GetZ() == 0 && column.GetZ() == 0) return {0, 0, 1};
  return {};
}

void ReadDetectorPlanes(const AttributeReader& data, const TanPixelSpacing& spacing,
                        Items<TanImagePlane>& items) {
  const auto thickness = data.Decimal(tags::kSliceThickness);
  const double step = data.Decimal(kSpacingBetweenSlices).value_or(0);
  const std::int32_t frames = data.Integer(tags::kNumberOfFrames).value_or(0);
  if (!thickness || step == 0 || frames <= 1 || frames > kMostDetectorFrames) return;

  TanImagePlane plane = ReadPlane(data.FirstItem(kDetectorInformationSequence), spacing, {*thickness, 0});
  const Tan3DPoint first = plane.ImagePosition();
  const Tan3DPoint axis = AxisAcross(plane.ImageOrientation());
  if (plane.IsEmpty() || axis.IsEmpty()) return;
  for (std::int32_t i = 0; i < frames; ++i) {
    plane.ImagePosition().Set(first.GetX() + axis.GetX() * i * step, first.GetY() + axis.GetY() * i * step,
                              first.GetZ() + axis.GetZ() * i * step);
    AppendUnlessEmpty(items, plane);
  }
}

}  // namespace

std::optional<TanPixelSpacing> ReadPixelSpacing(const AttributeReader& data) {
  const std::vector<double> values = data.Decimals(tags::kPixelSpacing);
  if (values.size() != 2) return std::nullopt;
  return TanPixelSpacing(values[0], values[1]);
}

std::optional<TanImageOrientation> ReadImageOrientation(const AttributeReader& data) {
  const std::vector<double> values = data.Decimals(tags::kImageOrientationPatient);
  if (values.size() != 6) return std::nullopt;
  return TanImageOrientation({values[0], values[1], values[2]}, {values[3], values[4], values[5]});
}

std::optional<Tan3DPoint> ReadImagePosition(const AttributeReader& data) {
  const std::vector<double> values = data.Decimals(tags::kImagePositionPatient);
  if (values.size() != 3) return std::nullopt;
  return Tan3DPoint(values[0], values[1], values[2]);
}

void ReadImagePlaneItems(const AttributeReader& data, Items<TanImagePlane>& items) {
  const TanPixelSpacing spacing = ReadPixelSpacing(data).value_or(TanPixelSpacing());
  const TanSlice slice(data.Decimal(tags::kSliceThickness).value_or(0),
                       data.Decimal(kSliceLocation).value_or(0));
  AppendUnlessEmpty(items, ReadPlane(data, Completed(spacing), slice));
  if (items.empty()) ReadDetectorPlanes(data, spacing, items);
}

bool WriteImagePlaneItems(AttributeWriter& target, const TanImagePlane& item) {
  const TanPixelSpacing& spacing = item.PixelSpacing();
  const Tan3DPoint& row = item.ImageOrientation().RowDirection();
  const Tan3DPoint& column = item.ImageOrientation().ColumnDirection();
  const Tan3DPoint& position = item.ImagePosition();
  const double thickness = item.Slice().GetSliceThickness();
  const double location = item.Slice().GetSliceLocation();
  target.Delete({kSliceLocation});
  return target.Put(tags::kPixelSpacing, spacing.GetRowSpacing(), spacing.GetColumnSpacing()) &&
         target.Put(tags::kImageOrientationPatient, row.GetX(), row.GetY(), row.GetZ(), column.GetX(),
                    column.GetY(), column.GetZ()) &&
         target.Put(tags::kImagePositionPatient, position.GetX(), position.GetY(), position.GetZ()) &&
         (thickness == 0 ? target.Put(tags::kSliceThickness)
                         : target.Put(tags::kSliceThickness, thickness)) &&
         (location == 0 || target.Put(kSliceLocation, location));
}

}  // namespace ndl_impl
