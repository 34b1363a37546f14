/*
 * Copies the image modules of a file into plain structs, and works out how many bytes a frame
 * takes. An empty pixel item or a plane without spacing leaves its struct untouched, while pixel
 * data is overwritten in any case and tells by `present` whether it can be used.
 */
#include "stack/images/snapshots.h"

#include "include/components/vector.h"

namespace ndl {
namespace {

TanDICOMImageViewImagePlane::Vector VectorOf(const i3D_POINT& point) {
  return {point.GetX(), point.GetY(), point.GetZ()};
}

// Some files have zeros for directions that they don't know.
bool HasDirections(const TanDICOMImageViewImagePlane& plane) {
  constexpr double kRounding = 0.05;
  const components::Vector row{plane.rowDirection}, column{plane.columnDirection};
  // Perpendicular unit vectors have a cross product of length 1, and zeros one of length 0.
  return std::abs(Length(Cross(row, column)) - 1) < kRounding;
}

}  // namespace

bool TanDICOMImageViewImagePixelMacro::Assign(const iIMAGE_PIXEL_MACRO& item) {
  if (item.IsEmpty()) return false;
  *this = {.present = true,
           .samplesPerPixel = item.GetSamplesPerPixel(),
           .photometric = item.GetPhotometricInterpretation(),
           .pixelRepresentation = item.GetPixelRepresentation(),
           .planarConfiguration = item.GetPlanarConfiguration(),
           .bitsAllocated = item.GetBitsAllocated(),
           .bitsStored = item.GetBitsStored(),
           .columns = item.GetColumns(),
           .rows = item.GetRows(),
           .highBit = item.GetHighBit(),
           .pixelAspectRatio = item.GetPixelAspectRatio(),
           .hasPadding = !item.PixelPadding().IsEmpty(),
           .paddingValue = item.PixelPadding().GetPaddingValue(),
           .paddingRangeLimit = item.PixelPadding().GetPaddingRangeLimit()};
  return true;
}

std::uint64_t TanDICOMImageViewImagePixelMacro::FrameByteCount() const {
  if (!present) return 0;
  // The first factor keeps the whole product in 64 bits. Division comes last, as bitsAllocated / 8
  // would be 0 for single bits: 512 x 512 of them take 32768 bytes.
  return std::uint64_t{IsPalette() ? 3u : 1u} * columns * rows * samplesPerPixel * bitsAllocated / 8;
}

void TanDICOMImageViewImagePlane::Assign(const iIMAGE_PLANE& item) {
  if (item.PixelSpacing().IsEmpty()) return;
  *this = {.pixelSpacing = {item.PixelSpacing().GetRowSpacing(), item.PixelSpacing().GetColumnSpacing()},
           .rowDirection = VectorOf(item.ImageOrientation().RowDirection()),
           .columnDirection = VectorOf(item.ImageOrientation().ColumnDirection()),
           .position = VectorOf(item.ImagePosition()),
           .sliceThickness = item.Slice().GetSliceThickness(),
           .sliceLocation = item.Slice().GetSliceLocation()};
  // Set last, because the assignment above clears it and the check reads the new directions. The
  // spacing stays even when this is false.
  present = !item.IsEmpty() && HasDirections(*this);
}

// The identity, the format and the offset of swapped words are not touched here.
bool TanDICIMImageViewPixelData::Set(const iPIXEL_DATA_FRAME& frame, std::int32_t frame_number) {
  fragments.clear();
  for (const iPIXEL_DATA_FRAGMENT& fragment : frame) {
    fragments.push_back({fragment.GetOffset(), fragment.GetSize()});
  }
  frameNumber = frame_number;
  objectName = frame.GetObjectName();
  syntax = NUV_dicom::KindOfUID(frame.GetTransferSyntaxUID());
  // The test for emptiness is needed, since all_of is true for an empty list. A size of 0 counts
  // as false.
  return present = !fragments.empty() && std::ranges::all_of(fragments, &Fragment::size);
}

}  // namespace ndl
