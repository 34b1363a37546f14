/*
 * Works out where each image lies in the patient and writes such a plane back. Reading first tries
 * the spacing, orientation and position of the data set itself. Only when these give no item does
 * it turn to the detector of a nuclear-medicine volume, whose single plane is moved along its
 * normal to give one plane for each frame. Parts that are missing become empty objects, and the
 * emptiness of the whole plane then decides whether an item is added.
 */
#include "module/image/image_plane.h"

#include <algorithm>
#include <numeric>

#include "include/components/vector.h"

namespace ndl_impl {
namespace {

using components::Vector;

constexpr TanTag kSpacingBetweenSlices = 0x0018'0088;
constexpr TanTag kSliceLocation = 0x0020'1041;
constexpr TanTag kDetectorInformationSequence = 0x0054'0022;
constexpr TanTag kSliceVector = 0x0054'0080;
constexpr TanTag kDetectorVector = 0x0054'0020;
// What else can tell frames apart: energy windows, phases, rotations, R-R intervals, time slots, angular
// views and time slices.
constexpr TanTag kOtherVectors[] = {0x0054'0010, 0x0054'0030, 0x0054'0050, 0x0054'0060,
                                    0x0054'0070, 0x0054'0090, 0x0054'0100};

constexpr std::int32_t kMostDetectorFrames = 0xFFFF;  // such images count their slices in 16 bits

// A missing orientation or position becomes an empty one, which makes the whole plane empty. The
// slice has no say in that, so a plane without thickness or location still counts.
TanImagePlane ReadPlane(const AttributeReader& data, const TanPixelSpacing& spacing, const TanSlice& slice) {
  return {spacing, ReadImageOrientation(data).value_or(TanImageOrientation()),
          ReadImagePosition(data).value_or(Tan3DPoint()), slice};
}

Vector ToVector(const Tan3DPoint& point) { return {point.GetX(), point.GetY(), point.GetZ()}; }

// Looks for two neighbours that differ: 1\1\2\2 varies at its second pair. A list with no values
// or one value doesn't vary.
bool Varies(const std::vector<std::int32_t>& numbers) {
  return std::ranges::adjacent_find(numbers, std::not_equal_to{}) != numbers.end();
}

// Of each frame. Empty when the frames aren't known to be slices of one volume.
std::vector<std::int32_t> ReadSliceNumbers(const AttributeReader& data, std::int32_t frames) {
  std::vector<std::int32_t> slices = data.Numbers<std::int32_t>(kSliceVector);
  const auto varies = [&](TanTag vector) { return Varies(data.Numbers<std::int32_t>(vector)); };
  // A second detector rules the volume out even if slices are numbered, since only the plane of
  // the first detector is read. The other vectors matter only without slice numbers, because then
  // frame order alone can't tell a new slice from, say, a new time slot.
  if (varies(kDetectorVector) || (slices.empty() && std::ranges::any_of(kOtherVectors, varies))) return {};
  if (slices.empty()) {
    // With nothing to tell the frames apart, they are taken as consecutive slices: 1, 2, 3 and so
    // on.
    slices.resize(frames);
    std::iota(slices.begin(), slices.end(), 1);
  }
  // A list of another length can't be matched to the frames, so it gives no slices.
  return std::ssize(slices) == frames ? slices : std::vector<std::int32_t>();
}

void ReadDetectorPlanes(const AttributeReader& data, const TanPixelSpacing& spacing,
                        Items<TanImagePlane>& items) {
  const auto thickness = data.Decimal(tags::kSliceThickness);
  const double spacing_between = data.Decimal(kSpacingBetweenSlices).value_or(0);
  const std::int32_t frames = data.Integer(tags::kNumberOfFrames).value_or(0);
  // The frame count is checked before anything is sized by it, as the data set could claim two
  // billion frames. A spacing of 0 would put all frames in one place.
  if (!thickness || spacing_between == 0 || frames <= 1 || frames > kMostDetectorFrames) return;

  // Orientation and position come from the first detector, but the pixel spacing is that of the
  // outer data set. The location stays 0, which means untold.
  TanImagePlane plane = ReadPlane(data.FirstItem(kDetectorInformationSequence), spacing, {*thickness, 0});
  if (plane.IsEmpty()) return;
  // A positive spacing leads behind the first slice, as it is looked at.
  const Vector first = ToVector(plane.ImagePosition());
  // The step is the normal of the plane times the spacing, so its length is right only for
  // directions of length 1 at right angles. Row (1,0,0) and column (0,1,0) give (0,0,1); a spacing
  // of -4 makes that (0,0,-4), and the 64th frame of a volume starting at z = -100 lies at -100 -
  // 63 * 4 = -352.
  const Vector step = Cross(ToVector(plane.ImageOrientation().RowDirection()),
                            ToVector(plane.ImageOrientation().ColumnDirection())) *
                      spacing_between;
  const std::vector<std::int32_t> slices = ReadSliceNumbers(data, frames);
  for (const std::int32_t slice : slices) {
    // Counted from the first frame's slice, which therefore keeps the detector's position. Slices
    // 1\2\1\2 give 0, 1, 0 and 1 steps. Multiplying by 1.0 first makes the subtraction one of
    // doubles, which can't overflow as 32-bit integers could.
    const Vector position = first + step * (1.0 * slice - slices.front());
    plane.ImagePosition().Set(position[0], position[1], position[2]);
    AppendUnlessEmpty(items, plane);
  }
}

}  // namespace

// Two values of which one is 0 are still returned, but as a spacing that is empty.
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
  // 0 stands for a missing thickness or location, and the writer treats it the same way.
  const TanSlice slice(data.Decimal(tags::kSliceThickness).value_or(0),
                       data.Decimal(kSliceLocation).value_or(0));
  AppendUnlessEmpty(items, ReadPlane(data, spacing, slice));
  if (items.empty()) ReadDetectorPlanes(data, spacing, items);
}

bool WriteImagePlaneItems(AttributeWriter& target, const TanImagePlane& item) {
  const TanPixelSpacing& spacing = item.PixelSpacing();
  const Tan3DPoint& row = item.ImageOrientation().RowDirection();
  const Tan3DPoint& column = item.ImageOrientation().ColumnDirection();
  const Tan3DPoint& position = item.ImagePosition();
  const double thickness = item.Slice().GetSliceThickness();
  const double location = item.Slice().GetSliceLocation();
  // A location of 0 isn't written below, so an old one in the target would otherwise stay and
  // belong to another plane.
  target.Delete({kSliceLocation});
  // The chain stops at the first `Put` that fails, leaving the earlier ones in the target. An
  // unknown thickness is still written, without a value, whereas an unknown location is left out.
  return target.Put(tags::kPixelSpacing, spacing.GetRowSpacing(), spacing.GetColumnSpacing()) &&
         target.Put(tags::kImageOrientationPatient, row.GetX(), row.GetY(), row.GetZ(), column.GetX(),
                    column.GetY(), column.GetZ()) &&
         target.Put(tags::kImagePositionPatient, position.GetX(), position.GetY(), position.GetZ()) &&
         (thickness == 0 ? target.Put(tags::kSliceThickness)
                         : target.Put(tags::kSliceThickness, thickness)) &&
         (location == 0 || target.Put(kSliceLocation, location));
}

}  // namespace ndl_impl
