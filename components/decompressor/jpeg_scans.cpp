#include <dcmtk/dcmjpeg/djcparam.h>
#include <dcmtk/dcmjpeg/djdijg12.h>
#include <dcmtk/dcmjpeg/djdijg16.h>
#include <dcmtk/dcmjpeg/djdijg8.h>

#include <algorithm>
#include <array>

#include "components/decompressor/jpeg.h"

namespace decompressor {
namespace {

// Each scan costs a pass over the frame, however short it is. Real progressive streams have about ten.
constexpr int kMostScans = 256;

int CountScans(const JpegStream& stream) {
  const std::string_view text = platform::AsChars(stream.scans);
  int count = 1;
  for (std::size_t at = 0; (at = text.find("\xFF\xDA", at + 1)) != text.npos;) ++count;
  return count;
}

// Of damage in a scan the codec only warns: it invents the missing samples, or passes over codes that are
// left when the frame is complete, and reports success. It also warns of quirks in the headers and of padding
// after the last row, which real files have and which do no harm, and it won't tell which warning it gives.
// So we go by the time: after the headers, and before or after the frame is complete.
template <typename Codec>
class StrictCodec final : private Codec {
 public:
  StrictCodec(const DJCodecParameter& parameters, const JpegStream& stream, platform::MutableBytes frame)
      : Codec(parameters, stream.colors != components::JpegColors::kAsTheyAre),
        stream_(stream),
        frame_(frame),
        end_of_frame_(frame.last(std::min(frame.size() / stream.height, kUnwritten.size()))) {}

  bool Run() {
    std::copy_n(kUnwritten.begin(), end_of_frame_.size(), end_of_frame_.begin());
    if (Codec::init().bad() || Feed(stream_.headers) != EJ_Suspension) return false;
    damaged_ = false;
    if (CountScans(stream_) > 1) return FeedSeveralScans();
    return stream_.lossless ? FeedLosslessScan() : Feed(stream_.scans).good() && !damaged_;
  }

 private:
  static constexpr std::array<std::uint8_t, 8> kUnwritten{0xA5, 0x1C, 0xE3, 0x5A, 0x96, 0x0F, 0xD2, 0x69};

  OFCondition Feed(platform::Bytes bytes) {
    return Codec::decode(const_cast<std::uint8_t*>(bytes.data()), bytes.size(), frame_.data(), frame_.size(),
                         /*isSigned=*/false);
  }

  // Lossy streams of real devices end with stray bytes, and with rows that the header doesn't count. In
  // lossless ones whatever is left over tells of damage, but for padding with zeros. Those may be the codes
  // of a black ground too, so the codec first has to do without them. It can't wait twice: then it would lose
  // bytes.
  bool FeedLosslessScan() {
    constexpr std::size_t kMostZeros = 64;
    const std::string_view text = platform::AsChars(stream_.scans);
    const std::size_t end = text.find("\xFF\xD9");
    if (end == text.npos) return false;
    const std::size_t zeros = text.substr(0, end).find_last_not_of('\0') + 1;
    const std::size_t needed = std::max(zeros, end - std::min(end, kMostZeros));
    if (needed == end) return Feed(stream_.scans).good() && !damaged_ && !has_surplus_;
    if (needed > 0 && Feed(stream_.scans.first(needed)) != EJ_Suspension) return false;
    if (!IsComplete()) return Feed(stream_.scans.subspan(needed)).good() && !damaged_;
    return needed == zeros && Feed(stream_.scans.subspan(end)).good() && !damaged_ && !has_surplus_;
  }

  // Here the frame is written only after the end marker, so the warning about padding comes too early to be
  // told by its time. Bits that are all ones tell in its place: they are no code, and draw a warning at once
  // if the last scan still wants any. Otherwise they are padding themselves.
  bool FeedSeveralScans() {
    constexpr int kOnes = 128;  // bytes; more than the bits that a scan can take without a code between them
    const std::size_t end = platform::AsChars(stream_.scans).rfind("\xFF\xD9");
    if (end == std::string_view::npos) return false;
    std::array<std::uint8_t, 2 * kOnes> ones{};
    for (int i = 0; i < kOnes; ++i) ones[2 * i] = 0xFF;  // the zero after it says that it is no marker
    OFCondition state = Feed(stream_.scans.first(end));
    if (state == EJ_Suspension) state = Feed(ones);
    return !damaged_ && (state == EJ_Suspension ? Feed(stream_.scans.subspan(end)) : state).good();
  }

  // Also keeps the codec from writing to the host's console.
  void emitMessage(int level) const override {
    if (level < 0) (IsComplete() ? has_surplus_ : damaged_) = true;
  }

  bool IsComplete() const {
    return !std::equal(end_of_frame_.begin(), end_of_frame_.end(), kUnwritten.begin());
  }

  const JpegStream& stream_;
  platform::MutableBytes frame_;
  platform::MutableBytes end_of_frame_;  // no more than the last row, since rows are written one by one
  mutable bool damaged_ = false;
  mutable bool has_surplus_ = false;
};

}  // namespace

bool DecodeJpeg(const JpegStream& stream, std::uint8_t* destination) {
  const platform::MutableBytes frame(destination, stream.DecodedSize());
  if (CountScans(stream) > kMostScans) return false;

  const DJCodecParameter parameters(ECC_lossyYCbCr, EDC_photometricInterpretation, EUC_never, EPC_default);
  if (stream.precision <= 8) return StrictCodec<DJDecompressIJG8Bit>(parameters, stream, frame).Run();
  if (stream.precision <= 12) return StrictCodec<DJDecompressIJG12Bit>(parameters, stream, frame).Run();
  return StrictCodec<DJDecompressIJG16Bit>(parameters, stream, frame).Run();
}

}  // namespace decompressor
