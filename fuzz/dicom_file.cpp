// The file object from memory, its frame index, and its conversions, decoding included.
#include "file/dicom_file.h"

#include "dataset/factories.h"
#include "file/frame_index.h"

using namespace NUV_dicom;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  TanDicomFileObject file;
  file.ReadFromMemoryUpToPixelData({data, size});
  const TanPrivatePixelDataInfo index(file);
  if (!file.ReadFromMemory({data, size}).empty()) return 0;

  const TanDicomFileObject copy = file;
  const TanIODFactory factory(size % 2 ? TransferSyntaxKind::kImplicitLittle
                                       : TransferSyntaxKind::kExplicitBig);
  TanIOD converted;
  factory.Get()->CopySet(converted, file.GetContent(), /*tolerant=*/true);
  return 0;
}
