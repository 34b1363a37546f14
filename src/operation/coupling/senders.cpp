#include "operation/coupling/senders.h"

#include "platform/windows/window.h"

namespace NUV_image {
namespace {

// In mm. An image that is farther from where its run would have it begins one of its own.
constexpr double kOffItsRun = 0.1;

void Write(const std::string& text, RecordText& field) { text.copy(field, sizeof field - 1); }

IMAGE_PLANE_DATA RecordOf(const ImageRectangle& first, PatientVector step, double depth,
                          const std::string& frame_of_reference) {
  IMAGE_PLANE_DATA record{first.width, first.height, depth, first.corner, step, first.row, first.column, {}};
  Write(frame_of_reference, record.frame_of_reference_uid);
  return record;
}

}  // namespace

std::int32_t TgbImagePlaneDataSender::SendPlaneData(platform::WindowHandle window) const {
  const std::int32_t read = CountRead();  // first, since the loader goes on meanwhile
  std::vector<IMAGE_PLANE_DATA> records;
  for (const Run& run : FindRuns()) records.push_back(Describe(run));
  platform::SendCopyData(window, Record::kPlanes, platform::BytesOfAll(records));
  return read;
}

std::vector<TgbImagePlaneDataSender::Run> TgbImagePlaneDataSender::FindRuns() const {
  std::vector<Run> runs;
  for (std::int32_t index = 0; HasPlanes() && index < image_set().Count(); ++index) {
    if (!runs.empty() && Continues(runs.back(), index)) {
      ++runs.back().count;
    } else {
      runs.push_back({index, 1, StepFrom(index)});
    }
  }
  return runs;
}

// An image at which the distance changes begins a run, unless it is the last one that is turned that way.
bool TgbImagePlaneDataSender::Continues(const Run& run, std::int32_t index) const {
  if (IsSame(run.step, {})) return false;
  const auto first = RectangleOf(run.start), image = RectangleOf(index);
  if (!image) return IsAwaited(index);
  const PatientVector expected = first->corner + run.step * (index - run.start);
  if (!image->IsTurnedLike(*first) || Length(image->corner - expected) > kOffItsRun) return false;
  const auto before = RectangleOf(index - 1), after = RectangleOf(index + 1);
  return !before || !after || !image->IsTurnedLike(*after) ||
         IsSame(image->corner - before->corner, after->corner - image->corner);
}

// An image whose plane isn't known has a record of zeros, which no other plane cuts.
IMAGE_PLANE_DATA TgbImagePlaneDataSender::Describe(const Run& run) const {
  const auto first = RectangleOf(run.start);
  if (!first) return {};
  const PatientVector step = run.count > 1 ? run.step : PatientVector();
  return RecordOf(*first, step, Length(step) * run.count, image_set().frameOfReferenceUID());
}

bool TgbTandemDataSender::Fill(TandemRecord& record) const {
  if (image_set().Count() == 0) return false;
  record = {RecordOf(RectangleOf(0).value_or(ImageRectangle()), Step(), DepthIfEven(),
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

void TgbTandemDataSender::TakeLeave(platform::WindowHandle window) {
  platform::SendCopyData(window, Record::kTandem, platform::BytesOf(TandemRecord{}));
}

bool TgbTandemDataSender::FillPlace(std::int32_t image, ViewStateRecord& record) const {
  const auto first = RectangleOf(0), shown = RectangleOf(image);
  if (!first || !shown || !shown->IsTurnedLike(*first)) return false;
  record.image_index = image;
  record.image_count = image_set().Count();
  record.extent = DepthIfEven();
  // The centre of an even stack on which the image would have that number.
  const double way = record.extent * (1.0 * image / record.image_count - 0.5);
  record.centre = Dot(shown->Centre(), first->Normal()) - (Dot(Step(), first->Normal()) < 0 ? -way : way);
  return true;
}

}  // namespace NUV_image
