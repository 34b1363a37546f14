#include "operation/coupling/senders.h"

#include "include/engine/records.h"
#include "platform/windows/window.h"

namespace NUV_image {
namespace {

// For directions, and for steps in mm.
constexpr double kTolerance = 0.005;

bool IsSame(PatientVector a, PatientVector b) {
  const auto [x, y, z] = a - b;
  return std::abs(x) < kTolerance && std::abs(y) < kTolerance && std::abs(z) < kTolerance;
}

bool IsTurnedAlike(const ImageRectangle& a, const ImageRectangle& b) {
  return IsSame(a.row, b.row) && IsSame(a.column, b.column);
}

void Write(const std::string& text, RecordText& field) { text.copy(field, sizeof field - 1); }

IMAGE_PLANE_DATA RecordOf(const ImageRectangle& first, PatientVector step, double depth,
                          const std::string& frame_of_reference) {
  IMAGE_PLANE_DATA record{first.width, first.height, depth, first.corner, step, first.row, first.column, {}};
  Write(frame_of_reference, record.frame_of_reference_uid);
  return record;
}

}  // namespace

std::int32_t TgbImagePlaneDataSender::SendPlaneData(platform::WindowHandle window) const {
  // First, since the loader goes on meanwhile.
  std::int32_t last_read = image_set().Count() - 1;
  while (last_read >= 0 && !module().IsImageReady(last_read)) --last_read;

  std::vector<std::int32_t> borders = FindRunStarts();
  borders.push_back(image_set().Count());
  std::vector<IMAGE_PLANE_DATA> records;
  for (std::size_t i = 1; i < borders.size(); ++i) records.push_back(DescribeRun(borders[i - 1], borders[i]));
  platform::SendCopyData(window, Record::kPlanes, platform::BytesOfAll(records));
  return last_read;
}

std::vector<std::int32_t> TgbImagePlaneDataSender::FindRunStarts() const {
  std::vector<std::int32_t> starts;
  for (std::int32_t index = 0; index < image_set().Count(); ++index) {
    if (RectangleOf(index) && (starts.empty() || !Continues(starts.back(), index))) starts.push_back(index);
  }
  return starts;
}

// An image at which the distance changes begins a run, unless it is the last one that is turned that way.
bool TgbImagePlaneDataSender::Continues(std::int32_t start, std::int32_t index) const {
  const ImageRectangle image = *RectangleOf(index);
  if (!IsTurnedAlike(*RectangleOf(start), image)) return false;
  const auto before = RectangleOf(index - 1), after = RectangleOf(index + 1);
  return !before || !after || !IsTurnedAlike(image, *after) ||
         IsSame(image.corner - before->corner, after->corner - image.corner);
}

IMAGE_PLANE_DATA TgbImagePlaneDataSender::DescribeRun(std::int32_t start, std::int32_t end) const {
  const ImageRectangle first = *RectangleOf(start);
  const auto second = end - start > 1 ? RectangleOf(start + 1) : std::nullopt;
  const PatientVector step = second ? second->corner - first.corner : PatientVector();
  return RecordOf(first, step, Length(step) * (end - start), image_set().frameOfReferenceUID());
}

bool TgbTandemDataSender::Fill(TandemRecord& record) const {
  if (image_set().Count() == 0) return false;
  record = {RecordOf(RectangleOf(0).value_or(ImageRectangle()), VolumeStep(), module().GetDepthMm(),
                     image_set().frameOfReferenceUID()),
            image_set().hybridInfo().height,
            {}};
  Write(image_set().hybridInfo().hybridValue, record.hybrid_value);
  return true;
}

platform::LParam TgbTandemDataSender::Send(platform::WindowHandle window) const {
  TandemRecord record{};
  return Fill(record) ? platform::SendCopyData(window, Record::kTandem, platform::BytesOf(record)) : 0;
}

}  // namespace NUV_image
