/*
 * Compresses a canvas into a JPEG in memory with libjpeg. The library writes into a vector that
 * grows on demand, and its errors become exceptions that end as an empty result.
 */
#include "platform/output/jpeg.h"

#include <cstdio>
#include <memory>
#include <stdexcept>

// It needs <cstdio> before it.
#include <jpeglib.h>

namespace platform {
namespace {

struct GrowingDestination : jpeg_destination_mgr {
  static constexpr std::size_t kFirstSize = 1 << 16;

  GrowingDestination() : jpeg_destination_mgr{} {
    init_destination = [](j_compress_ptr jpeg) { Of(jpeg).Grow(); };
    // libjpeg calls this when the buffer is completely full, so all of its bytes count. True tells
    // it to go on.
    empty_output_buffer = [](j_compress_ptr jpeg) -> boolean {
      Of(jpeg).Grow();
      return true;
    };
    term_destination = [](j_compress_ptr jpeg) {
      // Cuts off the unused end: with 60000 of 65536 bytes free, 5536 remain.
      Of(jpeg).bytes.resize(Of(jpeg).bytes.size() - jpeg->dest->free_in_buffer);
    };
  }

  static GrowingDestination& Of(j_compress_ptr jpeg) { return *static_cast<GrowingDestination*>(jpeg->dest); }

  void Grow() {
    const std::size_t full = bytes.size();
    bytes.resize(std::max(2 * full, kFirstSize));
    // Set after the resize, which may move the bytes.
    next_output_byte = &bytes[full];
    free_in_buffer = bytes.size() - full;
  }

  std::vector<std::uint8_t> bytes;
};

}  // namespace

std::vector<std::uint8_t> CompressJpeg(const Canvas& picture, std::int32_t quality) try {
  jpeg_error_mgr errors;
  jpeg_compress_struct jpeg{};
  jpeg.err = jpeg_std_error(&errors);
  // libjpeg doesn't expect this to return, and its own handler would end the process.
  errors.error_exit = [](j_common_ptr) { throw std::runtime_error("JPEG"); };
  // The zeroed struct can be destroyed even if creating it fails. The error handler is set before
  // that, since creation may already report an error.
  const std::unique_ptr<jpeg_compress_struct, void (*)(j_compress_ptr)> owner(&jpeg, jpeg_destroy_compress);
  jpeg_create_compress(&jpeg);

  GrowingDestination destination;
  jpeg.dest = &destination;
  jpeg.image_width = picture.size().width;
  jpeg.image_height = picture.size().height;
  jpeg.input_components = Canvas::kPixelSize;
  jpeg.in_color_space = JCS_EXT_BGR;
  // The defaults depend on the colour space set above and include a quality, so the wanted quality
  // must follow them.
  jpeg_set_defaults(&jpeg);
  jpeg_set_quality(&jpeg, quality, /*force_baseline=*/true);

  jpeg_start_compress(&jpeg, /*write_all_tables=*/true);
  for (std::int32_t y = 0; y < picture.size().height; ++y) {
    JSAMPROW row = picture.Row(y).data();
    jpeg_write_scanlines(&jpeg, &row, 1);
  }
  jpeg_finish_compress(&jpeg);
  return std::move(destination.bytes);
} catch (const std::runtime_error&) {
  // Pictures that libjpeg refuses, such as those without pixels, end here; running out of memory
  // in the vector still throws to the caller.
  return {};
}

}  // namespace platform
