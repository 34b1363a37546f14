// Input: columns and rows, 16 bits each and little endian, then an RLE frame. Every depth is tried.
#include <vector>

#include "pixel/frame_decoding.h"
#include "pixel/frame_finders.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  using namespace NUV_dicom;
  platform::ByteCursor cursor({data, size});
  const std::int32_t columns = cursor.Read<std::uint16_t>().value_or(0);
  const std::int32_t rows = cursor.Read<std::uint16_t>().value_or(0);
  std::vector<std::uint32_t> starts;
  FindRleFrameStarts(cursor.rest(), 3, starts);

  for (const auto& [bits, photometric] :
       {std::pair{8, "MONOCHROME2"}, {16, "MONOCHROME2"}, {8, "YBR_FULL"}}) {
    std::vector<std::uint8_t> pixels;
    DecodeFramePixels(cursor.rest(), pixels, {columns, rows, bits, photometric, 0}, TransferSyntaxKind::kRle);
  }
  return 0;
}
