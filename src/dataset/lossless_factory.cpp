/*
 * Builds pixel data in fragments for the compressed kinds. On reading, fragments are grouped into
 * frames, and a first fragment that holds several frames is cut. On conversion, compressed frames
 * are either copied or decoded, and native pixels are split into frames and passed to the virtual
 * `Compress`. `Encapsulate` then runs a codec over the frames and stores each result as a
 * fragment. A null result means failure at every stage.
 */
#include "dataset/lossless_factory.h"

#include "dataset/frame_grouping.h"
#include "element/value_buffer.h"

namespace NUV_dicom {
namespace {

// `starts` holds one offset more than there are pieces: 0, 100, 250 gives the bytes 0 to 99 and
// 100 to 249. Only the first fragment is cut; later ones are added as they are.
std::unique_ptr<iDDE> CutIntoFrames(const TanEPDValue& whole, const FrameCuts& starts) {
  const iDDE& first = whole.Fragment(0);
  auto cut = MakeEncapsulatedPixelData();
  if (!cut) return nullptr;
  for (std::size_t k = 0; k + 1 < starts.size(); ++k) {
    // Padding is for the last piece alone, and only if no other fragment follows it.
    const bool ends_data = k + 2 == starts.size() && whole.FragmentCount() == 1;
    iDDE* fragment = cut->AsEPD()->AddFrame(first.DataAt(starts[k], starts[k + 1] - starts[k]), ends_data);
    if (!fragment) return nullptr;
    // A piece cut at 100 from a fragment at position 5000 gets position 5100. The fragments must
    // therefore know their positions.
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
  if (!has_items) return pixel_data;
  // A copy, which goes back into the value only if the fragments can stay whole.
  FragmentMap map = value.Map();
  const auto cuts = GroupFragments(map, frame_count, [&](std::size_t index, std::uint32_t most) {
    const iDDE& fragment = value.Fragment(index);
    return fragment.DataAt(0, std::min(fragment.Length(), most));
  });
  // No result means that the frames can't be formed, and the element counts as unread. An empty
  // list means that nothing has to be cut.
  if (!cuts) return nullptr;
  if (cuts->empty()) {
    value.AdoptFrames(std::move(map));
    return pixel_data;
  }
  auto cut = CutIntoFrames(value, *cuts);
  if (cut) cut->SetSourcePosition(*pixel_data->SourcePosition());
  return cut;
}

}  // namespace

std::unique_ptr<iDDE> TanLosslessDDEFactory::Read(Input& input) try {
  auto element = TanDDEFactoryBasis::Read(input);
  if (!element || !element->AsEPD()) return element;
  // The number of frames is taken from the description at this moment, so it has to be known
  // before the pixel data is read.
  return FormFrames(std::move(element), GetPixelDescription().number_of_frames);
} catch (const std::bad_alloc&) {
  return nullptr;
}

std::unique_ptr<iDDE> TanLosslessDDEFactory::MakePixelDataFromFragments(
    TanVR, std::span<const platform::Bytes> fragments) try {
  auto element = MakeEncapsulatedPixelData();
  if (!element) return nullptr;
  for (const platform::Bytes fragment : fragments) {
    if (!element->AsEPD()->AddFrame(fragment, /*pad=*/true)) return nullptr;
  }
  return element;
} catch (const std::bad_alloc&) {
  return nullptr;
}

std::unique_ptr<iDDE> TanLosslessDDEFactory::MakePixelDataFromEncapsulated(const TanEPDValue& source) {
  using enum TransferSyntaxKind;
  // Frames are coded anew if the source has a known kind other than this one. The kind `kLossless`
  // takes over the frames of any source unchanged.
  if (kind() != kLossless && SourceKind() != kNone && kind() != SourceKind()) {
    const auto native = Decode(source);
    return native ? MakePixelDataFromNative(*native) : nullptr;
  }
  auto element = MakeEncapsulatedPixelData();
  if (!element) return nullptr;
  const TanFrames frames(source);
  std::vector<std::uint8_t> joined;
  for (std::int64_t i = 0; i < frames.Count(); ++i) {
    // `joined` is room for a frame's bytes, shared by all rounds of the loop.
    if (!element->AsEPD()->AddFrame(TanFrame(frames, i).Data(joined), /*pad=*/true)) return nullptr;
  }
  return element;
}

std::unique_ptr<iDDE> TanLosslessDDEFactory::MakePixelDataFromNative(const iDDE& source) {
  const bool is_unknown = source.VR() == "UN";
  if (!source.AsBuffer() || (source.VR() != "OB" && source.VR() != "OW" && !is_unknown)) return nullptr;
  if (source.AsBuffer()->order() == std::endian::big || is_unknown) {
    const auto little = CopyNativePixels(source);
    // The second call works on the copy, which must be little endian and no longer "UN" for this
    // to end.
    return little ? MakePixelDataFromNative(*little) : nullptr;
  }
  const PixelDescription image = GetPixelDescription();
  // Rounds down: 1001 bytes in 2 frames make 500 each, and the last byte is left out. No frames,
  // or fewer bytes than frames, give 0 and fail.
  const std::size_t size = image.number_of_frames > 0 ? source.Data().size() / image.number_of_frames : 0;
  if (size == 0) return nullptr;
  Frames frames;
  for (std::int32_t i = 0; i < image.number_of_frames; ++i) frames.push_back(source.DataAt(i * size, size));
  return Compress(frames, image);
}

std::unique_ptr<iDDE> TanLosslessDDEFactory::Compress(const Frames& frames, const PixelDescription& image) {
  auto element = Encapsulate(frames, [&](platform::Bytes pixels, CompressedFrame& frame) {
    return CompressFrame(pixels, frame, image);
  });
  // The target is relabelled only after all frames were coded, since the codec works from the
  // description in `image`.
  return element && (!image.IsYbr() || SetInTarget(tags::kPhotometricInterpretation, "RGB"))
             ? std::move(element)
             : nullptr;
}

std::unique_ptr<iDDE> TanLosslessDDEFactory::Encapsulate(
    const Frames& frames, const std::function<bool(platform::Bytes, CompressedFrame&)>& compress) {
  auto element = MakeEncapsulatedPixelData();
  if (!element) return nullptr;
  CompressedFrame frame;
  for (const platform::Bytes pixels : frames) {
    if (!compress(pixels, frame) || !element->AsEPD()->AddFrame(frame, /*pad=*/true)) return nullptr;
  }
  return element;
}

bool TanLosslessDDEFactory::CompressFrame(platform::Bytes pixels, CompressedFrame& frame,
                                          const FrameFormat& format) try {
  using enum TransferSyntaxKind;
  // The lossy kind is swapped for `kLossless`, which keeps this method free of loss for derived
  // factories too.
  if (!EncodeFramePixels(pixels, frame, format, kind() == kLossy ? kLossless : kind())) return false;
  if (format.IsColor()) SetInTarget(tags::kPlanarConfiguration, kind() == kJpegLossless ? 0 : 1);
  return true;
} catch (const std::bad_alloc&) {
  return false;
}

}  // namespace NUV_dicom
