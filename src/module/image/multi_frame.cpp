/*
 * Turns the frame count and timing attributes of an image into one item, and writes it back.
 * Reading follows the frame increment pointer to the attribute that holds the times and gives an
 * empty item when the frames aren't a run in time. An item holds either one time for all frames or
 * a list, from which a common time is derived if there is one. Writing uses that common time to
 * choose between the two attributes.
 */
#include "module/image/multi_frame.h"

#include <functional>

#include "file/dicom_file.h"

namespace ndl_impl {
namespace {

constexpr TanTag kFrameTime = 0x0018'1063;
constexpr TanTag kFrameTimeVector = 0x0018'1065;
constexpr TanTag kFrameIncrementPointer = 0x0028'0009;

constexpr char kRefused[] = "MULTI-FRAME-initializetion-error";
// Used when no pointer says what the frames follow.
constexpr double kTimeWhenUntold = 10;
// Stands in for a single time of 0, which the constructor would refuse.
constexpr double kTimeForZero = 60'000;

// The frames of such nuclear-medicine images are views, not moments.
bool IsStill(const AttributeReader& data) {
  const std::vector<std::string> type = data.Texts(tags::kImageType);
  // Reads the third value unchecked, so the size has to be tested before this is called, as the
  // return below does.
  const auto says = [&](std::string_view word) { return type[2].find(word) != std::string::npos; };
  return type.size() > 2 && (says("STATIC") || says("WHOLE BODY"));
}

TanMultiFrame ReadTiming(const AttributeReader& data) {
  const std::int32_t count = data.Integer(tags::kNumberOfFrames).value_or(0);
  // A tag takes two numbers, its group and its element. If the pointer names several tags, only
  // the first is followed.
  const auto pointer = data.Numbers<std::uint16_t>(kFrameIncrementPointer);
  if (pointer.size() < 2) return count > 1 ? TanMultiFrame(count, kTimeWhenUntold) : TanMultiFrame();
  if (count < 1 || IsStill(data)) return {};
  const TanTag timing = NUV_dicom::MakeTag(pointer[0], pointer[1]);
  if (timing != kFrameTime && timing != kFrameTimeVector) return {};  // the frames follow something else
  const std::vector<double> times = data.Decimals(timing);
  // Surplus times are cut off: 0\30\40\50 for three frames gives 0, 30, 40. The count is at least
  // 1 by now, so the span is never empty.
  if (std::ssize(times) >= count) return TanMultiFrame(std::span(times).first(count));
  // One time for several frames holds for all of them. Any other shortage gives no item.
  if (times.size() == 1) return {count, times[0] != 0 ? times[0] : kTimeForZero};
  return {};
}

}  // namespace

TanMultiFrame::TanMultiFrame(std::int32_t count, double frame_time)
    : count_(count), common_time_(frame_time) {
  if (count < 1 || frame_time == 0) throw std::runtime_error(kRefused);
}

TanMultiFrame::TanMultiFrame(std::span<const double> frame_times)
    : count_(static_cast<std::int32_t>(frame_times.size())), times_(frame_times.begin(), frame_times.end()) {
  if (IsEmpty()) throw std::runtime_error(kRefused);
  // Safe only after the check for emptiness above. The first time is left out of the comparison
  // because no frame comes before it: 0, 33, 33 has the common time 33, while 0, 30, 40 or a
  // single time leaves it 0.
  const std::span later = frame_times.subspan(1);
  if (!later.empty() && std::ranges::adjacent_find(later, std::not_equal_to()) == later.end())
    common_time_ = later[0];
}

double TanMultiFrame::GetFrameTimeAt(std::int32_t index) const {
  if (index < 0 || index >= count_) throw std::out_of_range("out-of-range");
  if (!times_.empty()) return times_[index];
  // With only a common time, the first frame follows none and gets 0.
  return index == 0 ? 0 : common_time_;
}

void ReadMultiFrameItem(const AttributeReader& data, Items<TanMultiFrame>& items) {
  AppendUnlessEmpty(items, ReadTiming(data));
}

bool WriteMultiFrameItem(AttributeWriter& target, const TanMultiFrame& item) {
  // A common time of 0 means that the times differ, that there is just one listed, or that the
  // later ones are all 0. The list is written then.
  const TanTag timing = item.GetFrameTime() != 0 ? kFrameTime : kFrameTimeVector;
  std::vector<double> times = {item.GetFrameTime()};
  if (timing == kFrameTimeVector) {
    times.clear();
    for (std::int32_t i = 0; i < item.GetNumberOfFrames(); ++i) times.push_back(item.GetFrameTimeAt(i));
  }
  // Both go, so that the attribute not chosen can't linger with old times beside the new pointer.
  target.Delete({kFrameTime, kFrameTimeVector});
  return target.Put(tags::kNumberOfFrames, item.GetNumberOfFrames()) && target.PutAll(timing, times) &&
         target.Put(kFrameIncrementPointer, NUV_dicom::GroupOf(timing), NUV_dicom::ElementOf(timing));
}

void TanDICOMObjectModule<ndl::ModuleNumber::kMultiFrame>::ReadItems(
    const AttributeReader& data, const NUV_dicom::TanDicomFileObject& file, Items<TanMultiFrame>& items) {
  // `data` only decides whether there is anything to read; the values come from the content of the
  // file.
  if (data.Has(tags::kNumberOfFrames))
    CallReader(AttributeReader(&file.GetContent()), items, ReadMultiFrameItem);
}

}  // namespace ndl_impl
