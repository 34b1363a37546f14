// The component's one class.
#include "include/components/decompressor.h"

#include <optional>
#include <utility>

#include "components/decompressor/jpeg.h"
#include "components/decompressor/rle.h"
#include "platform/com/com_server.h"

namespace decompressor {
namespace {

using platform::E_FAIL;
using platform::E_INVALIDARG;
using platform::E_POINTER;
using platform::S_OK;

// Serves two interfaces. The JPEG one keeps state: SetSource reads the headers, the getters
// describe them, and Decode uses the stream up. The RLE one gets everything with each call and
// leaves that state alone.
class Decompressor final
    : public platform::ComObject<components::IJpegDecompressor, components::IRleDecompressor> {
 public:
  using Result = platform::Result;

  Result SetSource(const std::uint8_t* stream, std::uint32_t length) override {
    // A stream that is refused also drops the one before it, so the getters then fail instead of
    // describing the old one.
    source_ = stream ? ReadJpegHeaders({stream, length}) : std::nullopt;
    return source_ ? S_OK : E_INVALIDARG;
  }
  Result Decode(std::uint8_t* destination) override {
    if (!destination) return E_POINTER;
    // Each source is good for one attempt, whether it succeeds or not, and a second Decode gives
    // E_FAIL. A null destination returns earlier and leaves the source in place.
    const auto source = std::exchange(source_, std::nullopt);
    return platform::Guarded([&] { return source && DecodeJpeg(*source, destination) ? S_OK : E_FAIL; });
  }
  Result GetWidth(std::int32_t* out) override { return Answer(&JpegStream::width, out); }
  Result GetHeight(std::int32_t* out) override { return Answer(&JpegStream::height, out); }
  Result GetComponentCount(std::int32_t* out) override { return Answer(&JpegStream::components, out); }
  Result GetPrecision(std::int32_t* out) override { return Answer(&JpegStream::precision, out); }
  Result GetColors(std::int32_t* out) override { return Answer(&JpegStream::colors, out); }

  Result CommandA() override { return S_OK; }
  Result CommandB() override { return S_OK; }
  Result QueryC(std::int32_t*) override { return S_OK; }

  Result DecodeColor(std::int32_t columns, std::int32_t rows, bool, const std::uint8_t* frame,
                     std::uint32_t length, std::uint8_t* destination) override {
    return DecodeSegments(RlePixel::kTriple, columns, rows, frame, length, destination);
  }
  // The destination needs columns * rows bytes for precision 8 and twice as many for 16, where the
  // low byte of each pixel comes first.
  Result DecodeMonochrome(std::int32_t columns, std::int32_t rows, std::int32_t precision,
                          const std::uint8_t* frame, std::uint32_t length,
                          std::uint8_t* destination) override {
    if (precision != 8 && precision != 16) return E_INVALIDARG;
    const RlePixel pixel = precision == 8 ? RlePixel::kByte : RlePixel::kWord;
    return DecodeSegments(pixel, columns, rows, frame, length, destination);
  }

 private:
  // Without a source it still writes, namely 0, and tells of it by E_FAIL. The cast is there for
  // the colours, which are an enumeration.
  template <typename Field>
  Result Answer(Field JpegStream::*field, std::int32_t* out) const {
    if (!out) return E_POINTER;
    *out = source_ ? static_cast<std::int32_t>(*source_.*field) : 0;
    return source_ ? S_OK : E_FAIL;
  }

  // The sides are widened to 64 bits so that their product can't overflow: 70000 by 70000 is
  // 4900000000 pixels. Negative sides must be turned away first, because DecodeRle takes an
  // unsigned count.
  static Result DecodeSegments(RlePixel pixel, std::int64_t columns, std::int64_t rows,
                               const std::uint8_t* frame, std::uint32_t length, std::uint8_t* destination) {
    if (!frame || !destination) return E_POINTER;
    if (columns <= 0 || rows <= 0) return E_INVALIDARG;
    return DecodeRle({frame, length}, pixel, columns * rows, destination) ? S_OK : E_FAIL;
  }

  // Borrows the caller's bytes, which must therefore outlive the call of Decode.
  std::optional<JpegStream> source_;
};

}  // namespace
}  // namespace decompressor

PLATFORM_EXPORT platform::Result DllGetClassObject(const platform::Guid& class_id,
                                                   const platform::Guid& interface_id, void** out) {
  return platform::ServeClass<decompressor::Decompressor>(components::CLSID_Decompressor, class_id,
                                                          interface_id, out);
}
