// Compressed frames for tests and benchmarks, made and decoded by DCMTK, our independent judge.
#pragma once

#include <dcmtk/dcmdata/dcdatset.h>
#include <dcmtk/dcmdata/dcdeftag.h>
#include <dcmtk/dcmdata/dcpixel.h>
#include <dcmtk/dcmdata/dcpixseq.h>
#include <dcmtk/dcmdata/dcpxitem.h>
#include <dcmtk/dcmdata/dcrledrg.h>
#include <dcmtk/dcmdata/dcrleerg.h>
#include <dcmtk/dcmjpeg/djcparam.h>
#include <dcmtk/dcmjpeg/djdecode.h>
#include <dcmtk/dcmjpeg/djeijg12.h>
#include <dcmtk/dcmjpeg/djeijg16.h>
#include <dcmtk/dcmjpeg/djeijg8.h>

#include <cmath>
#include <memory>
#include <random>
#include <vector>

#include "pixel/frame_decoding.h"

namespace dcmtk_frames {

using Buffer = std::vector<std::uint8_t>;

// DCMTK takes a JPEG quality from 0 to 100. Only the lossy encoders below receive this one, so
// what they make decodes to nearly the same samples, not to equal ones.
inline constexpr std::uint8_t kQuality = 90;

// DCMTK keeps its codecs in one global list. An inline variable exists once in a program however
// many sources include this header, so they are registered once and cleaned up once. No JPEG
// encoder is registered, because CompressJpeg calls the encoder classes itself.
inline const struct Codecs {
  Codecs() {
    DJDecoderRegistration::registerCodecs();
    DcmRLEDecoderRegistration::registerCodecs();
    DcmRLEEncoderRegistration::registerCodecs();
  }
  ~Codecs() {
    DJDecoderRegistration::cleanup();
    DcmRLEDecoderRegistration::cleanup();
    DcmRLEEncoderRegistration::cleanup();
  }
} kCodecs;

// Interleaved little-endian samples: a noisy disc with soft waves on a black ground, much like a scan.
struct Picture {
  Picture(int width, int height, int sample_count, int sample_bits)
      : columns(width), rows(height), samples(sample_count), bits(sample_bits) {
    // It keeps its default seed, so the same arguments give the same picture in each run.
    std::minstd_rand random;
    // One index walks over samples: i / samples is the pixel and i % samples the channel. With 4
    // columns and 3 samples, i = 17 is channel 2 of pixel 5, in column 1 of row 1, where x is 2.0
    // * 1 / 4 - 1 = -0.5.
    for (int i = 0; i < columns * rows * samples; ++i) {
      const double x = 2.0 * (i / samples % columns) / columns - 1,
                   y = 2.0 * (i / samples / columns) / rows - 1;
      // The waves stay within 0.02 and 0.98 and the noise adds at most 99 * 2e-4 = 0.0198, so the
      // level stays below 1 and the value fits in `bits`.
      const double level =
          0.5 + 0.48 * std::sin(5 * x + i % samples) * std::cos(3 * y + 1) + random() % 100 * 2e-4;
      const int value = x * x + y * y < 1 ? level * ((1 << bits) - 1) : 0;
      // The conversion to a byte keeps the low eight bits: 0x0ABC goes in as BC, then 0A.
      pixels.push_back(value);
      if (bits > 8) pixels.push_back(value >> 8);
    }
  }

  // Says how samples lie in memory, not how many bits they use: a picture of 12 bits answers 16.
  NUV_dicom::FrameFormat Format() const {
    return {columns, rows, bits > 8 ? 16 : 8, samples == 3 ? "RGB" : "MONOCHROME2", 0};
  }

  int columns, rows, samples, bits;
  Buffer pixels;
};

// A data set with the attributes that the codecs ask for, and no pixels yet.
inline DcmDataset Describe(const NUV_dicom::FrameFormat& format, int samples) {
  // Stored bits equal allocated bits, so a 12-bit picture is described with 16 stored bits and
  // high bit 15.
  DcmDataset set;
  const std::pair<DcmTagKey, int> numbers[] = {
      {DCM_Columns, format.columns},
      {DCM_Rows, format.rows},
      {DCM_SamplesPerPixel, samples},
      {DCM_BitsAllocated, format.bits_allocated},
      {DCM_BitsStored, format.bits_allocated},
      {DCM_HighBit, format.bits_allocated - 1},
      {DCM_PixelRepresentation, 0},
      {DCM_PlanarConfiguration, format.planar_configuration},
  };
  for (const auto& [tag, number] : numbers) set.putAndInsertUint16(tag, number);
  set.putAndInsertString(DCM_PhotometricInterpretation, format.photometric.c_str());
  return set;
}

// The set must already hold pixel data. It keeps ownership, so the reference lasts only as long as
// the element stays in the set.
inline DcmPixelData& PixelDataOf(DcmDataset& set) {
  DcmElement* element = nullptr;
  set.findAndGetElement(DCM_PixelData, element);
  return dynamic_cast<DcmPixelData&>(*element);
}

inline Buffer FirstFragment(DcmDataset& set) {
  E_TransferSyntax syntax;
  const DcmRepresentationParameter* parameter = nullptr;
  // A pixel element can hold several representations. The current one, which chooseRepresentation
  // has just set, gives the key to ask for its fragments.
  PixelDataOf(set).getCurrentRepresentationKey(syntax, parameter);
  DcmPixelSequence* sequence = nullptr;
  PixelDataOf(set).getEncapsulatedRepresentation(syntax, parameter, sequence);
  DcmPixelItem* item = nullptr;
  // Item 0 is the offset table, so the first fragment is item 1.
  sequence->getItem(item, 1);
  Uint8* bytes = nullptr;
  item->getUint8Array(bytes);
  // Copied, because the item's bytes belong to the set.
  return {bytes, bytes + item->getLength()};
}

inline Buffer CompressJpeg(const Picture& picture, E_TransferSyntax syntax,
                           E_CompressionColorSpaceConversion lossy_colours) {
  // Only the first setting varies: it picks the colour space of lossy streams. The others rule out
  // colour conversion on decoding and new instance UIDs.
  const DJCodecParameter parameters(lossy_colours, EDC_never, EUC_never, EPC_default);
  const EJ_Mode lossy_mode = syntax == EXS_JPEGProcess10_12 ? EJM_progressive : EJM_sequential;
  // The pointer's type picks the encoder's overload for bytes or for words, which is why this is a
  // template.
  const auto compress = [&]<typename Sample>(DJEncoder&& codec, Sample* samples) {
    Uint8* stream = nullptr;
    Uint32 length = 0;
    const EP_Interpretation colours = picture.samples == 3 ? EPI_RGB : EPI_Monochrome2;
    codec.encode(picture.columns, picture.rows, colours, picture.samples, samples, stream, length);
    // The encoder allocates the stream with new[] and leaves it to the caller, so it is freed here
    // once the copy is made.
    const std::unique_ptr<Uint8[]> owner(stream);
    return Buffer(stream, stream + length);
  };
  Uint8* const bytes = const_cast<Uint8*>(picture.pixels.data());  // which the codec only reads
  // Reading the bytes as words gives the right samples only on a little-endian machine, since the
  // picture stores the low byte first.
  Uint16* const words = reinterpret_cast<Uint16*>(bytes);
  // Any syntax but Process 14 SV1 is taken as lossy. Such pictures should have 8 or 12 bits, as
  // every depth but 8 goes to the 12-bit encoder.
  if (syntax != EXS_JPEGProcess14SV1) {
    return picture.bits == 8 ? compress(DJCompressIJG8Bit(parameters, lossy_mode, kQuality), bytes)
                             : compress(DJCompressIJG12Bit(parameters, lossy_mode, kQuality), words);
  }
  // Predictor 1, the left neighbour, is what SV1 demands, and a point transform of 0 drops no low
  // bits.
  if (picture.bits == 8) return compress(DJCompressIJG8Bit(parameters, EJM_lossless, 1, 0), bytes);
  if (picture.bits == 12) return compress(DJCompressIJG12Bit(parameters, EJM_lossless, 1, 0), words);
  return compress(DJCompressIJG16Bit(parameters, EJM_lossless, 1, 0), words);
}

inline Buffer Compress(const Picture& picture, E_TransferSyntax syntax,
                       E_CompressionColorSpaceConversion lossy_colours = ECC_lossyYCbCr) {
  if (syntax != EXS_RLELossless) return CompressJpeg(picture, syntax, lossy_colours);
  DcmDataset set = Describe(picture.Format(), picture.samples);
  set.putAndInsertUint8Array(DCM_PixelData, picture.pixels.data(), picture.pixels.size());
  // The registered RLE encoder works within the set and needs no parameters.
  set.chooseRepresentation(syntax, nullptr);
  return FirstFragment(set);
}

// The data set of a file that holds `frame`, which was made of `picture`.
inline DcmDataset Encapsulate(const Picture& picture, const Buffer& frame, E_TransferSyntax syntax) {
  NUV_dicom::FrameFormat format = picture.Format();
  // Matches the default conversion of Compress, which turns RGB into YCbCr for lossy streams;
  // lossless ones stay RGB.
  if (picture.samples == 3 && DcmXfer(syntax).isLossy()) format.photometric = "YBR_FULL";
  DcmDataset set = Describe(format, picture.samples);
  auto* sequence = new DcmPixelSequence(DCM_PixelSequenceTag);
  // The empty offset table must go in before the frame, which then becomes item 1.
  sequence->insert(new DcmPixelItem(DCM_PixelItemTag));
  DcmOffsetList offsets;
  // A fragment size of 0 means no limit, so the whole frame stays in one fragment.
  sequence->storeCompressedFrame(offsets, const_cast<Uint8*>(frame.data()), frame.size(), 0);
  auto* pixel_data = new DcmPixelData(DCM_PixelData);
  // From here the element owns the sequence, and after the insert the set owns the element.
  pixel_data->putOriginalRepresentation(syntax, nullptr, sequence);
  set.insert(pixel_data);
  return set;
}

// Makes `pixels` the first frame of `set`.
inline bool Decompress(DcmDataset& set, Buffer& pixels) {
  Uint32 size = 0, fragment = 0;
  OFString colours;
  PixelDataOf(set).getUncompressedFrameSize(&set, size);
  // DCMTK wants room for an even number of bytes. A frame of 9 bytes gets 10 here, and the padding
  // is cut off again below.
  pixels.resize(size + size % 2);
  const OFCondition result =
      PixelDataOf(set).getUncompressedFrame(&set, 0, fragment, pixels.data(), pixels.size(), colours);
  pixels.resize(size);
  // After a failure `pixels` still has the size of a frame, so only this answer tells whether its
  // content counts.
  return result.good();
}

// Goes by way of the UID, so that a test names a syntax once for both decoders.
inline NUV_dicom::TransferSyntaxKind KindOf(E_TransferSyntax syntax) {
  return NUV_dicom::KindOfUID(DcmXfer(syntax).getXferID());
}

}  // namespace dcmtk_frames
