// The commands that read, decode and convert single files.
#include <fstream>
#include <iostream>
#include <map>
#include <vector>

#include "dataset/factories.h"
#include "element/encapsulated_pixel_data.h"
#include "pixel/frame_decoding.h"
#include "pixel/frame_drivers.h"
#include "pixel/ybr.h"
#include "tests/dump.h"
#include "tests/probe/probe.h"

namespace probe {
namespace {

using namespace NUV_dicom;
using Pixels = std::vector<std::uint8_t>;

// Opens the file and hands `write` a sink that appends bytes, which may be called many times. One
// check at the end is enough, since a stream that failed to open or to write stays failed.
template <typename Write>
void WriteFile(const std::string& name, Write write) {
  std::ofstream out(name, std::ios::binary);
  write([&](platform::Bytes bytes) { out << platform::AsChars(bytes); });
  // Closing writes out what is still buffered, so it must come before the check, or a disk that
  // fills up at the end would go unnoticed.
  out.close();
  Require(!out.fail(), "Cannot write the file \"" + name + "\".");
}

std::unique_ptr<TanIOD> Converted(const TanIOD& content, TransferSyntaxKind kind) {
  const TanIODFactory factory(kind);
  auto converted = factory.Get()->MakeIOD();
  // Several transfer syntaxes are of the lossy kind, and frames of one kind are only copied.
  if (content.GetTransferSyntaxKind() == kind)
    converted->SetTransferSyntaxUID(content.GetTransferSyntaxUID());
  // The copy gets a line of its own because the order in which arguments are evaluated is not
  // fixed: within `Require`, the error could be fetched before the copy had run.
  const bool copied = factory.Get()->CopySet(*converted, content, /*tolerant=*/false);
  Require(copied, factory.Get()->GetLastError());
  return converted;
}

Pixels NativeFrame(const TanIOD& content, const PixelDescription& image, std::size_t index) {
  // The 64-bit factor comes first so that the product can't overflow an `int`, as 65535 * 65535
  // would.
  const std::uint64_t count = std::uint64_t{1} * image.columns * image.rows;
  const bool colour = FirstUShort(content.Find(tags::kSamplesPerPixel)) == 3;
  // Bytes per frame. A frame count of 0 is taken as 1, which also avoids a division by zero.
  const std::uint64_t stored =
      content.Find(tags::kPixelData)->Value().Length() / std::max(image.number_of_frames, 1);
  // The name alone doesn't decide: the frame must also be too short for three full samples per
  // pixel. For 4 x 4 pixels of 8 bits, 32 bytes are read as subsampled and 48 as complete.
  const bool subsampled = image.photometric.ends_with("_422") && stored < 3 * count;
  const std::uint64_t samples = !colour ? count : subsampled ? 2 * count : 3 * count;
  const std::uint64_t bits = samples * image.bits_allocated;
  // A frame of 5 x 5 pixels of one bit takes 25 bits, so the second would begin inside a byte. The
  // first always starts at byte 0 and can be read.
  Require(bits % 8 == 0 || index == 0, "The frame doesn't start at a whole byte.");

  // Brings the samples into little-endian order, whatever the file's own. A failed conversion
  // yields no bytes and ends in the same error as a frame beyond the data.
  const auto little =
      TanDDEFactory(TransferSyntaxKind::kExplicitLittle).Get()->ConvertDDE(*content.Find(tags::kPixelData));
  const platform::Bytes bytes = little ? little->DataAt(index * bits / 8, (bits + 7) / 8) : platform::Bytes();
  Require(!bytes.empty(), "The pixel data doesn't hold that frame.");
  Pixels pixels(bytes.begin(), bytes.end());
  if (image.photometric.starts_with("YBR")) {
    // Subsampled input has only two samples per pixel, but the result always has three. The
    // conversion reads from `bytes` and writes to `pixels`, so growing the copy doesn't disturb
    // its source.
    pixels.resize(3 * count);
    NUV_image::TgbYBR ybr(image.rows, image.columns, image.planar_configuration, image.photometric);
    Require(image.bits_allocated == 8 && ybr.Convert(bytes, pixels), "The colours cannot be converted.");
  } else if (colour && image.planar_configuration != 0) {
    Require(image.bits_allocated == 8, "Planes of that depth cannot be interleaved.");
    InterleavePlanes(bytes, pixels);
  }
  return pixels;
}

void DumpFile(const std::string& name, bool with_title) {
  // Reading comes before the title, so a file that cannot be read prints none.
  const TanDicomFileObject file = ReadFile(name);
  if (with_title) std::cout << "# " << name << '\n';
  std::cout << Dump(file.GetMetaGroup()) << Dump(file.GetContent());
}

void WriteFrame(const std::string& name, const std::string& number, const std::string& out) {
  const TanDicomFileObject file = ReadFile(name);
  const iDDE* pixel_data = file.GetContent().Find(tags::kPixelData);
  Require(pixel_data, "There is no pixel data.");
  const PixelDescription image = DescribePixels(file.GetContent());
  // A text that is no number becomes -1 and fails the range check below. Frames count from 0.
  const double index = platform::TextToNumber(number).value_or(-1);
  Require(index >= 0 && index < std::max(image.number_of_frames, 1), "There is no frame " + number + ".");

  Pixels pixels;
  if (const TanEPDValue* fragments = pixel_data->AsEPD()) {
    const TanFrames frames(*fragments);
    Pixels joined;
    // The number of frames that the description claims may differ from what the fragments hold, so
    // the index is checked again, before a `TanFrame` is made for it.
    Require(index < frames.Count() &&
                DecodeFramePixels(TanFrame(frames, index).Data(joined), pixels, image, file.GetContentKind()),
            "The frame cannot be decoded.");
  } else {
    pixels = NativeFrame(file.GetContent(), image, index);
  }
  // The output is opened only once the pixels are ready, so a frame that can't be decoded leaves
  // an existing file as it was.
  WriteFile(out, [&](const ByteSink& sink) { sink(pixels); });
}

}  // namespace

// The content takes the wanted encoding, but the meta group is always explicit little endian, as
// the DICOM file format demands. Both are converted before the output is opened.
void WriteAs(const TanDicomFileObject& file, const std::string& out, TransferSyntaxKind kind) {
  const auto content = Converted(file.GetContent(), kind);
  const auto meta = Converted(file.GetMetaGroup(), TransferSyntaxKind::kExplicitLittle);
  const TanDDEFactory factory(TransferSyntaxKind::kExplicitLittle);
  // The UID is taken from the converted content, not from `kind`, because one kind may stand for
  // several transfer syntaxes.
  meta->Replace(factory.Get()->MakeByTag(0x0002, 0x0010, content->GetTransferSyntaxUID()));
  // The frame index, and the name of its maker, describe the old file.
  for (const TanTag stale : {MakeTag(0x0002, 0x0000), MakeTag(0x0002, 0x0100), tags::kPrivateInformation}) {
    meta->Delete(stale);
  }
  // The group length counts only what follows it. So it is computed last, after the replacement
  // and with the old length already deleted.
  meta->Insert(factory.Get()->MakeByTag(0x0002, 0x0000, meta->GetEncodedLength()));
  WriteFile(out, [&](const ByteSink& sink) {
    sink(TanPreamble().bytes);
    meta->Encode(sink);
    content->Encode(sink);
  });
}

int DumpCommand(Arguments args) {
  if (args.empty()) return kWrongUsage;
  int code = 0;
  // A failure doesn't stop the loop: the other files are still dumped, and the codes are merged,
  // so one failure is enough to make the result nonzero.
  for (const std::string& name : args) code |= Attempt(name, [&] { DumpFile(name, args.size() > 1); });
  return code;
}

int FrameCommand(Arguments args) {
  if (args.size() != 3) return kWrongUsage;
  return Attempt(args[0], [&] { WriteFrame(args[0], args[1], args[2]); });
}

int ConvertCommand(Arguments args) {
  const std::map<std::string, TransferSyntaxKind> kinds = {
      {"implicit", TransferSyntaxKind::kImplicitLittle},
      {"explicit", TransferSyntaxKind::kExplicitLittle},
      {"big", TransferSyntaxKind::kExplicitBig},
      {"jpeg-lossless", TransferSyntaxKind::kJpegLossless},
      {"rle", TransferSyntaxKind::kRle},
      {"jpeg", TransferSyntaxKind::kLossy}};
  // The count is tested first, so that `args[2]` exists when it is looked up. A name that passes
  // here is certain to be found by `at` below.
  if (args.size() != 3 || !kinds.contains(args[2])) return kWrongUsage;
  return Attempt(args[0], [&] { WriteAs(ReadFile(args[0]), args[1], kinds.at(args[2])); });
}

}  // namespace probe
