// The component's one class.
#include "include/components/compressor.h"

#include <utility>

#include "components/compressor/jpeg.h"
#include "components/compressor/rle.h"
#include "platform/com/com_server.h"

namespace compressor {
namespace {

using namespace platform;

// Checks what all calls have in common, and has `encode` turn the source into the destination.
template <typename Encode>
Result EncodeFrame(Size size, std::uint64_t pixel_size, const std::uint8_t* source, std::uint8_t* destination,
                   std::uint32_t* length, Encode encode) {
  // These early returns leave `*length` as it was, so a caller must look at the result before the
  // length.
  if (!source || !destination || !length) return E_POINTER;
  // With the area held to 32 bits, its product with the few bytes of a pixel can't overflow the 64
  // bits used below.
  if (size.IsEmpty() || !std::in_range<std::uint32_t>(size.Area())) return E_INVALIDARG;
  // The source must hold this many bytes, and the destination as many as CompressedCapacity gives
  // for them. Neither size is passed in, so the caller has to see to both.
  const Bytes frame(source, size.Area() * pixel_size);
  return Guarded([&] {
    const std::size_t written =
        encode(frame, MutableBytes(destination, components::CompressedCapacity(frame.size())));
    *length = std::in_range<std::uint32_t>(written) ? written : 0;
    // A length of 0 stands for failure: the encoder wrote nothing, or more than 32 bits can
    // express.
    return *length != 0 ? S_OK : E_FAIL;
  });
}

// Offers JPEG and run-length coding in one COM object. Its own state is the JPEG coding, which
// Initialize sets and Encode uses, so Initialize has to come first there; the run-length methods
// don't depend on it. All encoding goes through EncodeFrame for the common checks.
class Compressor final : public ComObject<components::IJpegCompressor, components::IRleCompressor> {
 public:
  using Result = platform::Result;

  Result Initialize(components::JpegMode mode, std::int32_t precision, std::uint8_t quality) override {
    // Stored even if it isn't known. After a failed call the earlier settings are gone, and Encode
    // refuses until a valid call follows.
    coding_ = {mode, precision, quality};
    return coding_.IsKnown() ? S_OK : E_INVALIDARG;
  }

  Result CommandA() override { return S_OK; }
  Result CommandB() override { return S_OK; }

  Result Encode(std::int32_t columns, std::int32_t rows, std::int32_t samples,
                const std::int32_t* bits_allocated, const std::int32_t* pixel_representation,
                const std::uint8_t* source, std::uint8_t* destination, std::uint32_t* length, std::int32_t,
                std::int32_t, const double* slope, const double* intercept) override {
    // Checked here because the next line already reads through one of them; the other pointers are
    // left to EncodeFrame.
    if (!bits_allocated || !pixel_representation) return E_POINTER;
    // The caller's bits must match the bytes of a sample in the chosen coding, such as 16 for 2
    // bytes. The comparison is by value, so a negative number can't match through conversion to
    // unsigned.
    const bool suits = coding_.IsKnown() && std::cmp_equal(*bits_allocated, 8 * coding_.SampleSize());
    if (!suits || (samples != 1 && samples != 3)) return E_INVALIDARG;
    const auto encode = [&](Bytes frame, MutableBytes room) {
      // The samples are rescaled only if both factors are given; with either one null, the source
      // is encoded as it stands.
      if (!slope || !intercept) return EncodeJpeg(coding_, {columns, rows}, samples, source, room);
      // Kept in a local, since EncodeJpeg reads through a bare pointer to its data.
      const auto fitted = FitToPrecision(coding_, frame, *pixel_representation != 0, *slope, *intercept);
      return EncodeJpeg(coding_, {columns, rows}, samples, fitted.data(), room);
    };
    // The size of a pixel covers all its samples: three samples of 1 byte make 3, so a frame of
    // 100 x 100 is taken as 30,000 bytes.
    return EncodeFrame({columns, rows}, samples * coding_.SampleSize(), source, destination, length, encode);
  }

  Result EncodeColor(std::int32_t columns, std::int32_t rows, bool interleaved, const std::uint8_t* source,
                     std::uint8_t* destination, std::uint32_t* length) override {
    const RleSource layout = interleaved ? RleSource::kTriples : RleSource::kPlanes;
    return EncodeSegments(layout, {columns, rows}, source, destination, length);
  }

  Result EncodeMonochrome(std::int32_t columns, std::int32_t rows, std::int32_t precision,
                          const std::uint8_t* source, std::uint8_t* destination,
                          std::uint32_t* length) override {
    // The precision picks between one and two bytes a pixel here, so values between, such as 12,
    // are refused and not rounded up.
    if (precision != 8 && precision != 16) return E_INVALIDARG;
    const RleSource layout = precision == 8 ? RleSource::kBytes : RleSource::kWords;
    return EncodeSegments(layout, {columns, rows}, source, destination, length);
  }

 private:
  static Result EncodeSegments(RleSource layout, Size size, const std::uint8_t* source,
                               std::uint8_t* destination, std::uint32_t* length) {
    // Run-length coding in DICOM makes one segment for each byte of a pixel, so the number of
    // segments serves as the pixel size: 2 for words, 3 for colour. The lambda ignores the ranges
    // it is given and passes on the pointers that EncodeFrame has checked.
    return EncodeFrame(size, SegmentCount(layout), source, destination, length,
                       [&](Bytes, MutableBytes) { return EncodeRle(layout, size, source, destination); });
  }

  JpegCoding coding_;
};

}  // namespace
}  // namespace compressor

// The entry point that COM looks up by this name in a component library; it serves a single class
// id.
PLATFORM_EXPORT platform::Result DllGetClassObject(const platform::Guid& class_id,
                                                   const platform::Guid& interface_id, void** out) {
  return platform::ServeClass<compressor::Compressor>(components::CLSID_Compressor, class_id, interface_id,
                                                      out);
}
