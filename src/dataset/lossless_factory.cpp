#include "dataset/lossless_factory.h"

#include "element/encapsulated_pixel_data.h"
#include "pixel/frame_finders.h"

namespace NUV_dicom {
namespace {

// The offsets of the fragments that begin a JPEG stream.
std::vector<std::uint64_t> JpegStartOffsets(const TanEPDValue& value) {
  std::vector<std::uint64_t> starts;
  std::uint64_t offset = 0;
  for (std::int64_t i = 0; i < value.FragmentCount(); ++i) {
    if (platform::AsChars(value.Fragment(i).Data()).starts_with("\xFF\xD8")) starts.push_back(offset);
    offset += value.Fragment(i).EncodedLength();
  }
  return starts;
}

std::vector<std::uint32_t> FindFrameStarts(platform::Bytes bytes, std::int32_t frame_count) {
  for (const auto find : {FindJpegFrameStarts, FindRleFrameStarts}) {
    std::vector<std::uint32_t> starts;
    if (find(bytes, frame_count, starts)) return starts;
  }
  return {};
}

// For writers that put all frames into the first fragment. Any further fragment continues the last frame.
std::unique_ptr<iDDE> CutIntoFrames(const TanEPDValue& whole, std::int32_t frame_count) {
  const iDDE& first = whole.Fragment(0);
  std::vector<std::uint32_t> starts = FindFrameStarts(first.Data(), frame_count);
  auto cut = starts.empty() ? nullptr : MakeEncapsulatedPixelData();
  if (!cut) return nullptr;
  starts.push_back(first.Length());
  for (std::int32_t k = 0; k < frame_count; ++k) {
    const bool ends_data = k + 1 == frame_count && whole.FragmentCount() == 1;
    iDDE* fragment = cut->AsEPD()->AddFrame(first.DataAt(starts[k], starts[k + 1] - starts[k]), ends_data);
    if (!fragment) return nullptr;
    fragment->SetSourcePosition(*first.SourcePosition() + starts[k]);
  }
  for (std::int64_t i = 1; i < whole.FragmentCount(); ++i) {
    iDDE* fragment = cut->AsEPD()->AddFragment(whole.Fragment(i).Data(), /*pad=*/false);
    if (!fragment) return nullptr;
    fragment->SetSourcePosition(*whole.Fragment(i).SourcePosition());
  }
  return cut;
}

std::unique_ptr<iDDE> FormFrames(std::unique_ptr<iDDE> pixel_data, std::int32_t frame_count) {
  TanEPDValue& value = *pixel_data->AsEPD();
  const bool has_items = !value.IsEmpty() && value.At(0).Tag() == tags::kItem;
  if (!has_items || frame_count <= 1 || value.MatchFrameCount(frame_count)) return pixel_data;
  if (value.FrameOffsets().size() != 1 || value.FragmentCount() == 0) return nullptr;
  if (auto starts = JpegStartOffsets(value); std::ssize(starts) == frame_count && starts.front() == 0) {
    value.SetFrameOffsets(std::move(starts));
    return pixel_data;
  }
  auto cut = CutIntoFrames(value, frame_count);
  if (cut) cut->SetSourcePosition(*pixel_data->SourcePosition());
  return cut;
}

}  // namespace

std::unique_ptr<iDDE> TanLosslessDDEFactory::Read(Input& input) {
  auto element = TanDDEFactoryBasis::Read(input);
  if (!element || !element->AsEPD()) return element;
  return FormFrames(std::move(element), GetPixelDescription().number_of_frames);
}

std::unique_ptr<iDDE> TanLosslessDDEFactory::MakePixelDataFromFragments(
    TanVR, std::span<const platform::Bytes> fragments) {
  auto element = MakeEncapsulatedPixelData();
  if (!element) return nullptr;
  for (const platform::Bytes fragment : fragments) {
    if (!element->AsEPD()->AddFrame(fragment, /*pad=*/true)) return nullptr;
  }
  return element;
}

std::unique_ptr<iDDE> TanLosslessDDEFactory::MakePixelDataFromEncapsulated(const TanEPDValue& source) {
  const auto names_codec = [](TransferSyntaxKind kind) { return kind > TransferSyntaxKind::kLossless; };
  if (names_codec(kind()) && names_codec(SourceKind()) && kind() != SourceKind()) return nullptr;
  auto element = MakeEncapsulatedPixelData();
  if (!element) return nullptr;
  const TanFrames frames(source);
  std::vector<std::uint8_t> joined;
  for (std::int64_t i = 0; i < frames.Count(); ++i) {
    if (!element->AsEPD()->AddFrame(TanFrame(frames, i).Data(joined), /*pad=*/true)) return nullptr;
  }
  return element;
}

}  // namespace NUV_dicom
