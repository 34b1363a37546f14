/*
 * Has the decompressor component write samples into the caller's buffer, after checking that they
 * will fill it exactly. For JPEG, a JpegSource sets the stream and reads its shape, the driver
 * compares that shape with its arguments, and Decode writes last. An RLE frame isn't measured
 * beforehand: its drivers check the destination and hand the expected measures to the component.
 * Failures of the component come back as false or an empty shape.
 */
#include "pixel/frame_drivers.h"

#include <utility>
#include <vector>

#include "element/header.h"
#include "pixel/codec_clients.h"

namespace NUV_dicom {
namespace {

using NUV_decompressor::TgbDecompressorClient;
using platform::Bytes;
using platform::MutableBytes;

// A stream in the hands of a decompressor.
class JpegSource {
 public:
  // The shape stays empty when the interface is missing, the length doesn't fit in 32 bits or the
  // component refuses the stream. Other methods take an empty shape as failure.
  explicit JpegSource(Bytes stream) {
    components::IJpegDecompressor* jpeg = client_.jpeg();
    if (!jpeg || !std::in_range<std::uint32_t>(stream.size())) return;
    if (jpeg->SetSource(stream.data(), stream.size()) < 0) return;
    shape_.emplace();
    jpeg->GetWidth(&shape_->width);
    jpeg->GetHeight(&shape_->height);
    jpeg->GetComponentCount(&shape_->components);
    jpeg->GetPrecision(&shape_->precision);
    std::int32_t colors = 0;
    jpeg->GetColors(&colors);
    shape_->colors = components::JpegColors{colors};
  }

  const std::optional<JpegShape>& shape() const { return shape_; }

  // Compares the sides as an unordered pair, so 9 x 5 also matches a stream of 5 x 9. The
  // arguments have 64 bits because a caller passes three times a side.
  bool Measures(std::int64_t columns, std::int64_t rows) const {
    return shape_ &&
           std::minmax<std::int64_t>({shape_->width, shape_->height}) == std::minmax({columns, rows});
  }

  // For a stream that has a shape.
  bool Decode(MutableBytes destination) {
    // The component is given no length, so this comparison is what keeps it within the
    // destination.
    return shape_->ByteCount() == destination.size() && client_.jpeg()->Decode(destination.data()) >= 0;
  }

 private:
  // Kept as a member because Decode names no stream: it works on the source that the constructor
  // set through the same client.
  const TgbDecompressorClient client_;
  std::optional<JpegShape> shape_;
};

// False when the interface is missing or the frame's length exceeds 32 bits, in which cases `call`
// isn't run, or when its result is negative.
template <typename Call>
bool CallRle(Bytes frame, Call call) {
  const TgbDecompressorClient client;
  return client.rle() && std::in_range<std::uint32_t>(frame.size()) && call(*client.rle()) >= 0;
}

bool Fills(std::uint64_t byte_count, MutableBytes destination) {
  // DecodedByteCount gives 0 for what can't be decoded, so 0 must fail even when the destination
  // is empty too.
  return byte_count != 0 && byte_count == destination.size();
}

}  // namespace

std::optional<JpegShape> ReadJpegShape(Bytes stream) { return JpegSource(stream).shape(); }

bool DecompressJpegMonochrome(std::int32_t columns, std::int32_t rows, std::int32_t bits_allocated,
                              Bytes stream, MutableBytes destination) {
  if (!Fills(DecodedByteCount(columns, rows, 1, bits_allocated), destination)) return false;
  JpegSource source(stream);
  if (!source.Measures(columns, rows) || source.shape()->components != 1) return false;
  // Sample widths agree here, or Decode refuses: words for a destination of bytes have twice its
  // size.
  if (bits_allocated <= 8 || source.shape()->precision > 8) return source.Decode(destination);

  const std::size_t count = destination.size() / 2;
  if (!source.Decode(destination.first(count))) return false;
  // Widens in place from the back. With three samples, word 2 goes to bytes 4 and 5, then word 1
  // to 2 and 3. From the front, word 0 would overwrite sample 1 before it was read.
  for (std::size_t i = count; i-- > 0;) platform::Store<std::uint16_t>(destination[i], &destination[2 * i]);
  return true;
}

bool DecompressJpegColor(std::int32_t columns, std::int32_t rows, std::int32_t planar_configuration,
                         Bytes stream, MutableBytes destination) {
  if (!Fills(DecodedByteCount(columns, rows, 3, 8), destination)) return false;
  JpegSource source(stream);
  if (!source.shape() || source.shape()->precision != 8) return false;
  if (source.shape()->components == 3) return source.Measures(columns, rows) && source.Decode(destination);

  // A frame of 9 x 5 may come as planes in an image of 9 x 15 or, with its sides swapped, 5 x 27.
  // The factor has 64 bits so that a large side can't overflow.
  const bool holds_planes = source.Measures(columns, std::int64_t{3} * rows) ||  //
                            source.Measures(rows, std::int64_t{3} * columns);
  if (planar_configuration == 0 || !holds_planes) return false;
  // Interleaving can't be done in place, so the planes need a buffer of their own. A stream with
  // more than one component fails in Decode, as its byte count differs.
  std::vector<std::uint8_t> planes(destination.size());
  if (!source.Decode(planes)) return false;
  InterleavePlanes(planes, destination);
  return true;
}

bool DecompressJpeg(std::int32_t columns, std::int32_t rows, Bytes stream, MutableBytes destination) {
  JpegSource source(stream);
  // The number of components isn't compared on its own; the byte count in Decode covers it.
  return source.Measures(columns, rows) && source.Decode(destination);
}

bool DecompressRleMonochrome(std::int32_t columns, std::int32_t rows, std::int32_t bits_allocated,
                             Bytes frame, MutableBytes destination) {
  if (!Fills(DecodedByteCount(columns, rows, 1, bits_allocated), destination)) return false;
  // Follows DecodedByteCount: up to 8 bits take one byte, 9 to 16 take two.
  const std::int32_t precision = bits_allocated <= 8 ? 8 : 16;
  return CallRle(frame, [&](components::IRleDecompressor& rle) {
    return rle.DecodeMonochrome(columns, rows, precision, frame.data(), frame.size(), destination.data());
  });
}

bool DecompressRleColor(std::int32_t columns, std::int32_t rows, bool planar, Bytes frame,
                        MutableBytes destination) {
  if (!Fills(DecodedByteCount(columns, rows, 3, 8), destination)) return false;
  return CallRle(frame, [&](components::IRleDecompressor& rle) {
    return rle.DecodeColor(columns, rows, planar, frame.data(), frame.size(), destination.data());
  });
}

std::uint64_t DecodedByteCount(std::int32_t columns, std::int32_t rows, std::int32_t samples_per_pixel,
                               std::int32_t bits_allocated) {
  const bool known =
      (samples_per_pixel == 1 && bits_allocated <= 16) || (samples_per_pixel == 3 && bits_allocated <= 8);
  if (!known || columns <= 0 || rows <= 0) return 0;
  // The first factor makes the whole product 64 bits wide. At its largest, three times the square
  // of 2^31 - 1, it still doesn't wrap.
  const std::uint64_t count =
      std::uint64_t{bits_allocated > 8 ? 2u : 1u} * columns * rows * samples_per_pixel;
  return count <= kMaxValueLength ? count : 0;
}

void InterleavePlanes(Bytes planes, MutableBytes destination) {
  // With two pixels, count is 2, and the green of the second moves from planes[3] to
  // destination[4].
  const std::size_t count = planes.size() / 3;
  for (std::size_t i = 0; i < count; ++i) {
    for (std::size_t k = 0; k < 3; ++k) destination[3 * i + k] = planes[k * count + i];
  }
}

}  // namespace NUV_dicom
