// Flat copies of what a file says about an image, for those who ask at every frame.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "element/transfer_syntax.h"
#include "module/image/image_pixel.h"
#include "module/image/image_plane.h"
#include "module/image/pixel_data.h"

namespace ndl {

class ObjectIdentity;

struct TanDICOMImageViewImagePixelMacro {
  // False, with nothing changed, for an empty item.
  bool Assign(const iIMAGE_PIXEL_MACRO& item);
  void Reset() { *this = {}; }

  bool IsSigned() const { return pixelRepresentation != 0; }
  bool IsPalette() const { return photometric == Photometric::kPaletteColor; }
  bool IsGrey() const {
    return photometric == Photometric::kMonochrome1 || photometric == Photometric::kMonochrome2;
  }
  // Whether a decoded frame is a red, a green and a blue plane. Other colour frames are RGB triples.
  bool IsHeldInPlanes() const {
    return IsPalette() || (photometric == Photometric::kRgb && planarConfiguration == 1);
  }
  // The room that a frame takes, with three samples for each index of a palette. 0 when not present.
  std::uint64_t FrameByteCount() const;

  bool present = false;
  std::int32_t samplesPerPixel = -1;
  Photometric photometric = Photometric::kUnknown;
  std::int32_t pixelRepresentation = -1;
  std::int32_t planarConfiguration = 255;
  std::int32_t bitsAllocated = 1;
  std::int32_t bitsStored = 0;
  std::int32_t columns = 0;
  std::int32_t rows = 0;
  std::int32_t highBit = 0;
  double pixelAspectRatio = 0;
  bool hasPadding = false;
  std::int32_t paddingValue = 0;
  std::int32_t paddingRangeLimit = 0;
};

// In the patient's coordinates, and in millimetres.
struct TanDICOMImageViewImagePlane {
  using Vector = std::array<double, 3>;

  // Nothing changes when the item has no spacing.
  void Assign(const iIMAGE_PLANE& item);

  bool present = false;                  // the image lies at a place in the patient
  std::array<double, 2> pixelSpacing{};  // between rows, then between columns; also without a place
  Vector rowDirection{};
  Vector columnDirection{};
  Vector position{};
  double sliceThickness = 0;
  double sliceLocation = 0;
};

struct TanDICOMImageViewGeneralImage {
  bool present = false;
  bool lossyCompressed = false;
};

// Where the bytes of one frame lie, and how they are encoded.
struct TanDICIMImageViewPixelData {
  struct Fragment {
    std::uint64_t offset;
    std::uint64_t size;
  };

  // False, and not present, unless the frame has fragments and each of them has bytes.
  bool Set(const iPIXEL_DATA_FRAME& frame, std::int32_t frame_number);

  bool present = false;
  std::vector<Fragment> fragments;
  std::int32_t frameNumber = -1;  // from 0
  std::string objectName;
  std::shared_ptr<ObjectIdentity> objectIdentity;  // shared by the frames of one object
  NUV_dicom::TransferSyntaxKind syntax = NUV_dicom::TransferSyntaxKind::kNone;
  // The file's own description. The files of one set may differ in colour model, stored bits and padding.
  TanDICOMImageViewImagePixelMacro format;
  // Where the pixel data begins in the object, if it is made of big-endian words.
  std::optional<std::uint64_t> swappedWordsOffset;
};

struct TanDICOMImageView {
  // Whether it must be marked so, even when the file doesn't say it.
  bool IsLossy() const {
    return generalImage.lossyCompressed || pixelData.syntax == NUV_dicom::TransferSyntaxKind::kLossy;
  }
  bool IsLossyJPEG() const {
    return generalImage.lossyCompressed && pixelData.syntax == NUV_dicom::TransferSyntaxKind::kLossy;
  }

  TanDICOMImageViewImagePlane imagePlane;
  TanDICIMImageViewPixelData pixelData;
  TanDICOMImageViewGeneralImage generalImage;
  double frameTime = 0;  // milliseconds since the frame before; 0 when the file doesn't tell
};

}  // namespace ndl
