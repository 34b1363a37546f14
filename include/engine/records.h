// The records that travel with WM_COPYDATA: out, from a viewer to a window, and in, from the host through
// `IImageProcessing::HandleCopyData`. They are little endian; a record that is too short is refused.
#pragma once

#include <cstdint>

namespace NUV_image {

// The low 16 bits of the message's kind.
enum class Record : std::uint32_t {
  kPalette = 32775,  // in: PaletteRecord
  kView = 32777,     // out: the view as 24-bit rows, bottom first, padded to 4 bytes; wParam is width|height
  kCellPicture = 32792,         // out and in: a cell, as kView; the kind's high 16 bits number those on show
  kMprCellPicture = 32836,      // the same for an MPR view; those bits are its cell + 4 x rows to lower it by
  kViewState = 32794,           // out and in: ViewStateRecord
  kPlanes = 32795,              // out and in: one IMAGE_PLANE_DATA for each run of parallel images
  kMprHover = 32849,            // out and in: HoverRecord; answer as `HandleCopyData` does
  kStateLabels = 32862,         // out: the labels of an image's presentation states
  kVoiLabels = 32864,           // out: a UTF-16 line per VOI: 0 window, 1 table, 2 sigmoid, and then its name
  kLens = 32866,                // out: LensRecord
  kImageSetName = 32867,        // out: ImageSetNameRecord
  kVolumeBox = 32876,           // out and in: VolumeBoxRecord; who gets one no longer blends
  kSpacings = 32877,            // out: SpacingsRecord; in: its three spacings
  kTandem = 32881,              // out and in: TandemRecord
  kTriangulationPoint = 32927,  // out and in: TgbTriangulationPoint

  // Print jobs, in: DicomPrintRequest and a folder.
  kPrintRange = 32970,
  kPrintMarked = 32971,
  kPrintScreen = 32972,

  // New stacks.
  kMprSnapshot = 32979,    // out: SnapshotHeader and three pictures
  kStackCreation = 32980,  // in: StackCreationRequest and a folder

  // Other exports.
  kPrintPaper = 32769,  // in: PaperRequest and a printer's name
  kVideo = 32778,       // in: VideoRequest; wParam is the window that gets Notice::kVideoProgress
  kCapture = 32798,     // out: a secondary capture; its rows are bottom first, with blue before green and red

  // Measuring.
  kMeasurementText = 32890,  // out and in: that of the selected text or callout, in UTF-16 without a zero
  kCalibration = 32891,      // in: CalibrationRecord
  kStatistics = 32940,       // in: StatisticsRecord
};

// What the two lowest of the high 16 bits of `kMprCellPicture` can count.
inline constexpr std::int32_t kMprCells = 4;

#pragma pack(push, 1)

// The colour of each grey.
struct PaletteRecord {
  std::uint8_t red[256];
  std::uint8_t green[256];
  std::uint8_t blue[256];
};
static_assert(sizeof(PaletteRecord) == 768);

// How a viewer shows its images, and where in its stack it is, for a partner to do the same.
struct ViewStateRecord {
  double zoom;
  double rotation;  // degrees
  std::int32_t pan_x;
  std::int32_t pan_y;
  std::uint8_t flip_vertical;
  std::uint8_t flip_horizontal;
  std::uint8_t inverted;
  std::uint8_t padding1;
  std::int32_t image_index;
  std::int32_t image_count;
  std::int32_t padding2;
  // Of the stack along its normal, in mm. If its distances differ the extent is 0, and the centre the image's.
  double centre;
  double extent;
};
static_assert(sizeof(ViewStateRecord) == 56);

struct LensRecord {
  std::int32_t size;
  std::int32_t shape;
  double zoom;
  std::uint8_t follows_image;
  std::uint8_t padding[7];
};
static_assert(sizeof(LensRecord) == 24);

// How long the selected line is. Its unit follows in UTF-16, up to a zero or the end of the record.
struct CalibrationRecord {
  double length;
};
static_assert(sizeof(CalibrationRecord) == 8);

// What an area tells of its pixels, in the order minimum, maximum, mean and standard deviation.
struct StatisticsRecord {
  double factor;  // divides all four, as for SUV; one that isn't above 0 counts as 1
  std::uint8_t shown[4];
  char16_t names[4][20];  // a shorter one ends with a zero; an empty one leaves the name as it is
};
static_assert(sizeof(StatisticsRecord) == 172);

struct ImageSetNameRecord {
  char sop_class_uid[65];  // filled with zeros
};
static_assert(sizeof(ImageSetNameRecord) == 65);

// In mm, along a row, down a column and through the slices.
struct VolumeBoxRecord {
  double centre[3];
  double extent[3];
};
static_assert(sizeof(VolumeBoxRecord) == 48);

struct SpacingsRecord {
  double spacing[3];  // mm between columns, rows and slices
  // The patient's axis, 'X', 'Y' or 'Z', that each runs along.
  char column_axis;
  char row_axis;
  char normal_axis;
  std::uint8_t padding[5];
};
static_assert(sizeof(SpacingsRecord) == 32);

// The mouse is over a line of an MPR view. Both are x|y.
struct HoverRecord {
  std::uint32_t pivot;
  std::uint32_t mouse;
};
static_assert(sizeof(HoverRecord) == 8);

// A point in a volume, in mm: along its rows, down its columns and through its slices.
struct TgbTriangulationPoint {
  double x;
  double y;
  double z;
};
static_assert(sizeof(TgbTriangulationPoint) == 24);

#pragma pack(pop)

}  // namespace NUV_image
