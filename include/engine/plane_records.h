// The records by which a viewer tells a partner where its images lie: in the patient's coordinates, in mm.
#pragma once

namespace NUV_image {

// A place, or the step from one to another: x runs to the left, y to the back and z to the head.
struct PatientVector {
  double x = 0;
  double y = 0;
  double z = 0;
};

// Filled with zeros. A reader takes no more than its size, with a zero or without.
using RecordText = char[264];

// A run of parallel images at even distances.
struct IMAGE_PLANE_DATA {
  double width;
  double height;
  double depth;          // the length of the step, times the number of images; 0 for a single one
  PatientVector corner;  // of the first image: half a pixel outside its Image Position
  PatientVector step;    // from one image to the next
  PatientVector row;     // the direction in which a row runs
  PatientVector column;
  RecordText frame_of_reference_uid;
};
static_assert(sizeof(IMAGE_PLANE_DATA) == 384);

struct TandemRecord {
  IMAGE_PLANE_DATA stack;  // all images as one run; its depth is 0 if their distances differ
  double table_height;
  RecordText hybrid_value;  // the same in the stacks of one hybrid study; otherwise empty
};
static_assert(sizeof(TandemRecord) == 656);

}  // namespace NUV_image
