// The records of the exports. They are little endian, and their texts are filled with zeros.
#pragma once

#include <cstdint>

namespace NUV_image {

enum CaptureKind : std::int32_t {
  SC_CAPTURE_VIEW = 0,         // the ids name the images that it shows
  SC_CAPTURE_STACK_RANGE = 1,  // two ids name the first and the last image of the volume
};

#pragma pack(push, 1)

// A secondary capture is this header, an int32 count, so many `TgbSCImageID`, and rows without padding.
struct CaptureHeader {
  std::int32_t rows = 0;
  std::int32_t columns = 0;
  std::int32_t samples_per_pixel = 0;
  std::int32_t bits_allocated = 0;
  std::int32_t bits_stored = 0;
  std::int32_t planar_configuration = 0;
  std::int32_t pixel_representation = 0;
  std::int32_t smallest_value = 0;
  std::int32_t largest_value = 0;
  CaptureKind kind = SC_CAPTURE_VIEW;
  char photometric_interpretation[72] = {};
  double row_spacing = 0;  // mm between rows; 0 when it isn't known
  double column_spacing = 0;
  char patient_orientation[24] = {};
};
static_assert(sizeof(CaptureHeader) == 152);

// An image that a capture was made from.
struct TgbSCImageID {
  char sop_class_uid[65] = {};
  char sop_instance_uid[65] = {};
  std::uint8_t padding[2] = {};
  std::int32_t image_index = 0;
};
static_assert(sizeof(TgbSCImageID) == 136);

struct VideoRequest {
  char destination[260] = {};  // ends with a zero
  std::int32_t quality = 100;  // from 0 to 100
  std::int32_t rate = 10;      // frames a second
  std::int32_t width = 0;      // one that isn't above 0 and below the screen's is the view's
  std::int32_t height = 0;
};
static_assert(sizeof(VideoRequest) == 276);

// Behind it stands the printer's name, with a zero at its end. An empty one is the default printer.
struct PaperRequest {
  std::int32_t copies = 1;
  std::uint8_t unused = 0;
};
static_assert(sizeof(PaperRequest) == 5);

// Behind it stands the job's folder, with a zero at its end. Only a print of a range reads the numbers.
struct DicomPrintRequest {
  std::int32_t first = 0;  // stack indexes
  std::int32_t last = 0;
  std::int32_t step = 0;  // images that are left out between two that are printed
};
static_assert(sizeof(DicomPrintRequest) == 12);

// In pixels of a print record.
struct PrintArea {
  double top = 0;
  double left = 0;
  double width = 0;
  double height = 0;
};

// A print record is this, the texts of the screen, and a secondary capture.
struct PrintImageInfo {
  double reserved1 = 0;
  double window_width = 0;  // in the values of the record
  double window_centre = 0;
  double reserved2[2] = {};
  PrintArea cell{};     // where the cell of the screen lies over the record
  PrintArea visible{};  // the part to show
  std::int32_t lossy = 0;
  std::int32_t sharpened = 0;
};
static_assert(sizeof(PrintImageInfo) == 112);

#pragma pack(pop)

}  // namespace NUV_image
