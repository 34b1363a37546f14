// All module sets of a file, read whole and up to its pixel data: each is loaded, asked, copied and saved.
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>

#include "file/dicom_file.h"
#include "tests/modules/all.h"

using namespace NUV_dicom;

namespace {

// Frames are found and loaded through the name of their file. This one never reaches a disk.
std::string FileWith(platform::Bytes bytes) {
  static const int descriptor = memfd_create("input", 0);
  if (ftruncate(descriptor, 0) != 0 ||
      pwrite(descriptor, bytes.data(), bytes.size(), 0) != std::ssize(bytes)) {
    std::abort();
  }
  return "/proc/self/fd/" + std::to_string(descriptor);
}

// What its description doesn't ask of an item.
void Exercise(auto&) {}

void Exercise(ndl::iPIXEL_DATA& item) { item.At(item.Count() - 1).Load(); }

void Exercise(ndl::iDICOM_MODALITY_LUT& item) { item.IsOutputSigned(); }

void Exercise(ndl::iDICOM_FUNCTIONAL_GROUPS& item) { item.SortFrames(); }

void Exercise(ndl::iMASK& item) {
  constexpr std::int32_t kFrames = 10;
  for (std::int32_t frame = 0; frame < kFrames; ++frame) {
    if (item.IsApplicable(frame, kFrames) && item.GetMaskFrame(frame, kFrames) < 0) std::abort();
  }
}

void ExerciseModules(const TanDicomFileObject& file, TransferSyntaxKind saved_as) {
  TanIOD target;
  target.SetTransferSyntaxKind(saved_as);
  ForEachModule([&](auto&& set) {
    if (!set.Load(file)) return;
    auto copy = set;
    DescribeSet(copy);
    copy.Save(target);
    for (std::int32_t i = 0; i < set.Count(); ++i) Exercise(set.At(i));
  });
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string name = FileWith({data, size});
  // Whatever a failed read has left is loaded too.
  TanDicomFileObject file;
  file.ReadFromFileUpToPixelData(name, /*tolerant=*/true);
  ExerciseModules(file, TransferSyntaxKind::kImplicitLittle);
  file.ReadFromFile(name, /*tolerant=*/true);
  ExerciseModules(file, TransferSyntaxKind::kExplicitBig);
  return 0;
}
