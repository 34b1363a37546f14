/*
 * Matches fragments to frames by trying the cheapest evidence first. The map's own frame count is
 * checked, then fragments that begin a JPEG stream, and last the content of the first fragment is
 * searched.
 */
#include "dataset/frame_grouping.h"

#include "pixel/frame_finders.h"

namespace NUV_dicom {
namespace {

// The offsets of the fragments that begin a JPEG stream.
std::vector<std::uint64_t> JpegStartOffsets(const FragmentMap& map, const FragmentBytes& bytes_of) {
  constexpr std::string_view kStartOfImage = "\xFF\xD8";
  std::vector<std::uint64_t> starts;
  for (std::int64_t i = 0; i < map.FragmentCount(); ++i) {
    // The bytes last only until the next call, so they are compared at once and just the offset is
    // kept.
    if (platform::AsChars(bytes_of(i, kStartOfImage.size())) == kStartOfImage)
      starts.push_back(map.fragments[i]);
  }
  return starts;
}

std::optional<FrameCuts> FindCuts(platform::Bytes bytes, std::int32_t frame_count) {
  for (const auto find : {FindJpegFrameStarts, FindRleFrameStarts}) {
    if (FrameCuts cuts; find(bytes, frame_count, cuts)) {
      // The closing end lets each frame be measured as the distance between two neighbouring cuts.
      cuts.push_back(bytes.size());
      return cuts;
    }
  }
  return std::nullopt;
}

}  // namespace

std::optional<FrameCuts> GroupFragments(FragmentMap& map, std::int32_t frame_count,
                                        const FragmentBytes& bytes_of) {
  if (frame_count <= 1 || map.MatchFrameCount(frame_count)) return FrameCuts();
  // Several frames that don't match the count contradict it, so no guess is made.
  if (map.frames.size() > 1 || map.FragmentCount() == 0) return std::nullopt;
  if (auto starts = JpegStartOffsets(map, bytes_of);
      std::ssize(starts) == frame_count && starts.front() == 0) {
    map.frames = std::move(starts);
    return FrameCuts();
  }
  return FindCuts(bytes_of(0, kMaxValueLength), frame_count);
}

}  // namespace NUV_dicom
