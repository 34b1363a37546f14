/*
 * Turns the data set of a multi-frame image into one item with a full set of groups for each
 * frame. ReadFunctionalGroupsItem gets the frames from ReadGroupsOfFrames, then adds the number,
 * date and time of the instance and its place in a concatenation. A frame starts as a copy of the
 * shared groups, and its own are read over that. Whatever is refused comes back as an empty list,
 * which makes the item count as empty and keeps it out of the result.
 */
#include "module/image/functional_groups.h"

#include <limits>
#include <tuple>

namespace ndl_impl {
namespace {

using Frame = TanFunctionalGroupMacro;

constexpr TanTag kConcatenationUID = 0x0020'9161;
constexpr TanTag kInConcatenationNumber = 0x0020'9162;
constexpr TanTag kInConcatenationTotalNumber = 0x0020'9163;
constexpr TanTag kConcatenationFrameOffsetNumber = 0x0020'9228;

constexpr std::int32_t kMostFrames = std::numeric_limits<std::uint16_t>::max();
// Every frame gets a copy of the shared groups, so a small file could ask for any amount of memory.
constexpr std::uint64_t kMostSharedBytes = 256 << 20;

// A missing table adds nothing, while one of 4096 entries of 2 bytes adds 8192.
std::uint64_t BytesOf(const auto& lut) {
  const TanLUTData* table = lut.GetTable();
  return sizeof(lut) + lut.GetExplanation().size() * sizeof(char16_t) +
         (table ? table->GetCount() * table->GetBytesPerEntry() : 0);
}

std::uint64_t BytesOf(const Frame& frame) {
  std::uint64_t bytes = frame.GetFrameType().size() + frame.FrameContent().GetStackID().size() +
                        BytesOf(frame.PixelValueTransformation());
  for (const TanVOIObject& lut : frame.FrameVOILUTs()) bytes += BytesOf(lut);
  return bytes;
}

void ReadConcatenation(const AttributeReader& data, TanConcatination& concatenation) {
  constexpr auto kUnset = TanConcatination::kUnset;
  concatenation.Set(data.Text(kConcatenationUID),
                    data.Number<std::int32_t>(kConcatenationFrameOffsetNumber).value_or(kUnset),
                    data.Number<std::int16_t>(kInConcatenationNumber).value_or(kUnset),
                    data.Number<std::int16_t>(kInConcatenationTotalNumber).value_or(kUnset));
}

}  // namespace

bool TanFunctionalGroups::IsEmpty() const {
  return frames_.Count() != GetNumberOfFrames() || frames_.IsEmpty();
}

TanFunctionalGroups& TanFunctionalGroups::SortFrames() {
  // As texts, stack "10" comes before stack "9".
  std::ranges::stable_sort(frames_, {}, [](const Frame& frame) {
    const TanFrameContent& content = frame.FrameContent();
    return std::tuple<std::string_view, std::uint32_t, std::uint32_t>(
        content.GetStackID(), content.GetInStackPositionNumber(), content.GetTemporalPositionIndex());
  });
  return *this;
}

std::vector<Frame> ReadGroupsOfFrames(const AttributeReader& data, const NUV_dicom::TanDicomFileObject& file,
                                      std::int32_t frame_count) {
  // The upper bound also lets SetNumberOfFrames take the count in 16 bits without loss.
  if (frame_count < 1 || frame_count > kMostFrames) return {};
  Frame shared;
  ReadFrameGroups(data.FirstItem(tags::kSharedFunctionalGroupsSequence), file, shared);
  // This has to come before the copies are made. With 65535 frames the shared groups may take 4096
  // bytes, since 4097 * 65535 is already more than the 268435456 allowed.
  if (BytesOf(shared) * frame_count > kMostSharedBytes) return {};
  const std::vector<AttributeReader> own = data.Items(tags::kPerFrameFunctionalGroupsSequence);
  // Having no per-frame items at all is fine: the frames then differ only in their number.
  if (!own.empty() && std::ssize(own) != frame_count) return {};
  std::vector<Frame> frames(frame_count, shared);
  for (std::int32_t i = 0; i < frame_count; ++i) {
    frames[i].SetFrameNumber(i + 1);
    // Reading into the copy leaves the shared value of a group that the frame itself lacks.
    if (!own.empty()) ReadFrameGroups(own[i], file, frames[i]);
  }
  return frames;
}

void ReadFunctionalGroupsItem(const AttributeReader& data, const NUV_dicom::TanDicomFileObject& file,
                              Items<TanFunctionalGroups>& items) {
  if (!data.Has(tags::kSharedFunctionalGroupsSequence)) return;
  TanFunctionalGroups item;
  item.PerFrame() =
      TanCollection(ReadGroupsOfFrames(data, file, data.Integer(tags::kNumberOfFrames).value_or(0)));
  item.SetNumberOfFrames(item.PerFrame().Count());
  // Without a number the item keeps its -1.
  if (const auto number = data.Integer(tags::kInstanceNumber)) item.SetInstanceNumber(*number);
  item.SetContentDate(data.Text(tags::kContentDate));
  item.SetContentTime(data.Text(tags::kContentTime));
  ReadConcatenation(data, item.Concatenation());
  AppendUnlessEmpty(items, std::move(item));
}

}  // namespace ndl_impl
