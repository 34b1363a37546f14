#include "stack/pixels/frame_reading.h"

#include <vector>

#include "element/value_buffer.h"
#include "file/file_proxy.h"
#include "pixel/frame_decoding.h"
#include "pixel/ybr.h"
#include "stack/images/object_identity.h"

namespace ndl {
namespace {

using platform::MutableBytes;
using Frame = TanDICIMImageViewPixelData;
using Format = TanDICOMImageViewImagePixelMacro;

bool ReadRange(const Frame& frame, std::uint64_t offset, MutableBytes bytes) {
  return NUV_dicom::GetDICOMFileObjectProxy()->ReadRange(frame.objectName, offset, bytes) ==
         NUV_dicom::kProxyOk;
}

// Of all fragments; 0 when the object doesn't bear them out. Their lengths are only the file's word.
std::uint64_t ConfirmedSize(const Frame& frame) {
  std::uint64_t size = 0, end = 0;
  for (const Frame::Fragment& fragment : frame.fragments) {
    size += fragment.size;
    end = std::max(end, fragment.offset + fragment.size);
  }
  return size <= end && ndl_impl::ObjectReaches(frame.objectName, end - 1) ? size : 0;
}

// Fills `bytes` from the fragments, one after another. False when they have fewer.
bool ReadFragments(const Frame& frame, MutableBytes bytes) {
  for (const auto [offset, size] : frame.fragments) {
    const std::size_t count = std::min(size, bytes.size());
    if (count > 0 && !ReadRange(frame, offset, bytes.first(count))) return false;
    bytes = bytes.subspan(count);
  }
  return bytes.empty();
}

// A frame of bytes may begin and end in the middle of a word.
bool ReadSwappedWords(const Frame& frame, MutableBytes bytes) {
  if (ConfirmedSize(frame) < bytes.size()) return false;
  const std::uint64_t offset = frame.fragments.front().offset;
  const std::size_t lead = (offset - *frame.swappedWordsOffset) % 2;
  std::vector<std::uint8_t> words((lead + bytes.size() + 1) / 2 * 2);
  if (!ReadRange(frame, offset - lead, words)) return false;
  NUV_dicom::CopySwapped(words, words.data(), sizeof(std::uint16_t));
  std::copy_n(&words[lead], bytes.size(), bytes.begin());
  return true;
}

bool ReadNative(const Frame& frame, MutableBytes samples) {
  const Format& format = frame.format;
  const bool is_ybr = format.samplesPerPixel == 3 && format.photometric != Photometric::kRgb;
  // Where neighbours share their colour, a frame is stored in fewer bytes than it takes as RGB.
  const std::size_t size = is_ybr ? std::min(samples.size(), ConfirmedSize(frame)) : samples.size();
  const MutableBytes stored = samples.first(size);
  if (!(frame.swappedWordsOffset ? ReadSwappedWords(frame, stored) : ReadFragments(frame, stored)))
    return false;
  if (!is_ybr) return true;
  NUV_image::TgbYBR ybr(format.rows, format.columns, format.planarConfiguration == 1,
                        PhotometricText(format.photometric));
  return format.bitsAllocated == 8 && ybr.ConvertInPlace(samples, size);
}

bool ReadCompressed(const Frame& frame, MutableBytes samples) {
  std::vector<std::uint8_t> compressed(ConfirmedSize(frame));
  const Format& format = frame.format;
  const NUV_dicom::FrameFormat expected = {format.columns, format.rows, format.bitsAllocated,
                                           std::string(PhotometricText(format.photometric)),
                                           format.planarConfiguration == 1};
  std::vector<std::uint8_t> decoded;
  if (compressed.empty() || !ReadFragments(frame, compressed) ||
      !NUV_dicom::DecodeFramePixels(compressed, decoded, expected, frame.syntax) ||
      decoded.size() != samples.size()) {
    return false;
  }
  std::ranges::copy(decoded, samples.begin());
  return true;
}

// From triples to planes, or back.
template <std::size_t kSampleSize>
void Regroup(bool to_planes, MutableBytes samples) {
  const std::vector<std::uint8_t> source(samples.begin(), samples.end());
  const std::size_t count = samples.size() / kSampleSize / 3;
  for (std::size_t i = 0; i < count; ++i) {
    for (std::size_t k = 0; k < 3; ++k) {
      const std::size_t in_triple = (3 * i + k) * kSampleSize, in_plane = (k * count + i) * kSampleSize;
      std::memcpy(&samples[to_planes ? in_plane : in_triple], &source[to_planes ? in_triple : in_plane],
                  kSampleSize);
    }
  }
}

}  // namespace

bool IsPlausible(const Frame& frame) {
  constexpr std::uint64_t kTrustedSize = 16 << 20;  // not worth a look at the file
  // A palette triples a frame, and JPEG needs no more than a bit for a block of even grey.
  const std::uint64_t most_growth = IsCompressed(frame.syntax) ? 4096 : 3;
  const std::uint64_t size = frame.format.FrameByteCount();
  return size <= kTrustedSize || size <= ConfirmedSize(frame) * most_growth;
}

bool ReadStoredSamples(const Frame& frame, bool in_planes, MutableBytes samples) {
  const bool compressed = IsCompressed(frame.syntax);
  if (!(compressed ? ReadCompressed(frame, samples) : ReadNative(frame, samples))) return false;
  if (!frame.objectIdentity->Holds()) return false;
  const bool has_planes = !compressed && frame.format.IsHeldInPlanes();
  if (frame.format.samplesPerPixel == 3 && has_planes != in_planes) {
    (frame.format.bitsAllocated == 8 ? Regroup<1> : Regroup<2>)(in_planes, samples);
  }
  return true;
}

}  // namespace ndl
