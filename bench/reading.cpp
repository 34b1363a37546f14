// Parsing from memory, and files per second up to the pixel data, beside DCMTK doing the same.
#include <benchmark/benchmark.h>
#include <dcmtk/dcmdata/dcdeftag.h>
#include <dcmtk/dcmdata/dcfilefo.h>
#include <dcmtk/dcmdata/dcistrmb.h>

#include "dataset/factories.h"
#include "element/value_buffer.h"
#include "file/file_proxy.h"
#include "tests/scratch_folder.h"
#include "tests/wire.h"

namespace {

using namespace NUV_dicom;
using Paths = std::vector<std::string>;

// Compares this library's DICOM parser with DCMTK on equal input. Parsing from memory and reading
// up to the pixel data each have two functions of one signature, which return whether the read
// succeeded; the benchmarks take them as parameters, so that both sides run through the same loop.
// ParseSequence measures this library alone, on a sequence of many small items. The lists of files
// are built once, at first use, and then shared by the benchmarks that read them.
bool OursFromMemory(const Blob& bytes) { return TanDicomFileObject().ReadFromMemory(bytes).empty(); }

bool DcmtkFromMemory(const Blob& bytes) {
  DcmInputBufferStream stream;
  stream.setBuffer(bytes.data(), bytes.size());
  // Tells DCMTK that no more data will follow. Without it, the end of the buffer would count as a
  // pause in the stream and the read would not finish as good.
  stream.setEos();
  DcmFileFormat file;
  // DCMTK needs this before a read from a stream, and transferEnd after it, since the object keeps
  // the state of the transfer between the two.
  file.transferInit();
  const bool good = file.read(stream).good();
  file.transferEnd();
  return good;
}

bool OursUpToPixels(const std::string& path) {
  TanDicomFileObject file;
  return GetDICOMFileObjectProxy()->ReadUpToPixelData(path, file) == kProxyOk;
}

bool DcmtkUpToPixels(const std::string& path) {
  // The comma expression makes the call run once, when the static is first initialised. Log output
  // would otherwise be part of the measured time.
  [[maybe_unused]] static const bool quiet = (OFLog::configure(OFLogger::OFF_LOG_LEVEL), true);
  return DcmFileFormat()
      .loadFileUntilTag(path.c_str(), EXS_Unknown, EGL_noChange, DCM_MaxReadLength, ERM_fileOnly,
                        DCM_PixelData)
      .good();
}

// Those that both can read.
const Paths& SampleFiles() {
  static const Paths paths = [] {
    Paths found;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(SAMPLE_FOLDER)) {
      // UpToPixels gives up at the first file that fails, so a file that one side can't read would
      // end the benchmark for that side.
      if (OursUpToPixels(entry.path()) && DcmtkUpToPixels(entry.path())) found.push_back(entry.path());
    }
    return found;
  }();
  return paths;
}

// The sample CT image, enlarged to 512 x 512.
const Paths& CtSeries() {
  // Static, so that the files stay on disk as long as their paths are in use, and declared before
  // the paths, whose initialiser writes into it.
  static const ScratchFolder folder;
  static const Paths paths = [] {
    TanDicomFileObject file;
    file.ReadFromFile(SamplePath("CT_small.dcm"));
    TanIOD& content = file.GetContent();
    content.Find(tags::kRows)->SetUShort(512);
    content.Find(tags::kColumns)->SetUShort(512);
    // The buffer has to agree with the new rows and columns: 512 x 512 pixels of 2 bytes are
    // 524,288 bytes. What the added bytes contain doesn't matter, as the reads stop before them.
    content.Find(tags::kPixelData)->AsBuffer()->Resize(512 * 512 * 2);
    std::string bytes;
    for (const Blob& part :
         {ToBlob(file.GetPreamble().bytes), Encoded(file.GetMetaGroup()), Encoded(content)}) {
      bytes += platform::AsChars(part);
    }
    Paths written;
    for (int i = 0; i < 1000; ++i) written.push_back(folder.Write(std::to_string(i) + ".dcm", bytes));
    return written;
  }();
  return paths;
}

void ParseCt(benchmark::State& state, bool (*parse)(const Blob&)) {
  const Blob bytes = Sample("CT_small.dcm");
  for (auto _ : state) {
    if (!parse(bytes)) return state.SkipWithError("not read");
  }
}

void ParseSequence(benchmark::State& state) {
  // The sequence has an undefined length, FFFFFFFF, so the parser has to go on until the delimiter
  // that is appended after the items. Each item states its length as 0A, 10 bytes: 4 for the tag,
  // 2 for 'US', 2 for the length of the value and 2 for the value.
  std::string wire = "0800 4011 'SQ' 0000 FFFFFFFF";
  for (int i = 0; i < state.range(); ++i) wire += "FEFF00E0 0A000000 2800 1000 'US' 0200 0002";
  const Blob bytes = Wire(wire + "FEFFDDE0 00000000");
  const TanIODFactory factory(TransferSyntaxKind::kExplicitLittle);
  for (auto _ : state) {
    TanIOD set;
    if (!factory.Get()->ParseBuffer(set, bytes, false)) return state.SkipWithError("not read");
  }
}

void UpToPixels(benchmark::State& state, const Paths& (*files)(), bool (*read)(const std::string&)) {
  // Called before the loop, so that finding or writing the files isn't timed.
  const Paths& paths = files();
  for (auto _ : state) {
    if (!std::ranges::all_of(paths, read)) return state.SkipWithError("not read");
  }
  state.SetItemsProcessed(state.iterations() * paths.size());
}

BENCHMARK_CAPTURE(ParseCt, ours, OursFromMemory);
BENCHMARK_CAPTURE(ParseCt, dcmtk, DcmtkFromMemory);
BENCHMARK(ParseSequence)->Arg(1'000)->Arg(10'000);
BENCHMARK_CAPTURE(UpToPixels, samples_ours, SampleFiles, OursUpToPixels);
BENCHMARK_CAPTURE(UpToPixels, samples_dcmtk, SampleFiles, DcmtkUpToPixels);
BENCHMARK_CAPTURE(UpToPixels, ct_ours, CtSeries, OursUpToPixels);
BENCHMARK_CAPTURE(UpToPixels, ct_dcmtk, CtSeries, DcmtkUpToPixels);

}  // namespace
