// Small images that a test spells out and writes to disk.
#pragma once

#include "tests/data_sets.h"
#include "tests/scratch_folder.h"
#include "tests/wire.h"

// Unsigned words, top row first, with backslashes between them.
inline Attributes GreyImage(int columns, int rows, const std::string& values, int frames = 1) {
  using namespace NUV_dicom::tags;
  // `values` needs columns * rows * frames numbers: a 2 by 2 image of one frame takes "1\2\3\4".
  // The instance UID is the same for each image, and a presentation state refers to an image by
  // it.
  return {{kSOPClassUID, "1.2.840.10008.5.1.4.1.1.7"},
          {kSOPInstanceUID, "1.2.3"},
          {kInstanceNumber, "1"},
          {kSamplesPerPixel, "1"},
          {kPhotometricInterpretation, "MONOCHROME2"},
          {kNumberOfFrames, std::to_string(frames)},
          {kRows, std::to_string(rows)},
          {kColumns, std::to_string(columns)},
          {kBitsAllocated, "16"},
          {kBitsStored, "16"},
          {kHighBit, "15"},
          {kPixelRepresentation, "0"},
          {kPixelData, values, "OW"}};
}

// Answers the file's path.
inline std::string WriteDicomFile(const ScratchFolder& folder, std::string_view name,
                                  const Attributes& content) {
  std::string bytes(platform::AsChars(NUV_dicom::TanPreamble().bytes));
  // The transfer syntax is encoded as a part of its own ahead of the content, because a reader
  // must know it before it can read the rest. It names explicit VR, little endian.
  for (const Attributes& part :
       {Attributes{{NUV_dicom::tags::kTransferSyntaxUID, "1.2.840.10008.1.2.1"}}, content}) {
    bytes += platform::AsChars(Encoded(FileWith(part).GetContent()));
  }
  return folder.Write(name, bytes);
}
