// The items of the image modules as text.
#pragma once

#include "module/image/functional_groups.h"
#include "module/image/general_image.h"
#include "module/image/image_pixel.h"
#include "module/image/image_plane.h"
#include "module/image/multi_frame.h"
#include "module/image/pixel_data.h"
#include "module/image/sop_common.h"
#include "tests/modules/tables.h"

// A field for each frame, with the offset and the length of each of its fragments.
inline std::string Describe(const ndl::iPIXEL_DATA& item) {
  std::string text = Field("frames", item.Count());
  for (const auto& frame : item) {
    // Starts empty for each frame and takes two numbers per fragment. Fragments of 50 bytes at 100
    // and of 20 bytes at 158 give `frame=100,50,158,20`; a frame without fragments gives an empty
    // list.
    std::vector<std::uint64_t> ranges;
    for (const auto& fragment : frame)
      ranges.insert(ranges.end(), {fragment.GetOffset(), fragment.GetSize()});
    text += Field("frame", ranges);
  }
  return text;
}

// The padding is the one optional part, written last and only if the item has any. The three bit
// counts share a field in the order allocated, stored, high bit, as in `bits=16,12,11`.
inline std::string Describe(const ndl::iIMAGE_PIXEL_MACRO& item) {
  const ndl::iIMAGE_PIXEL_PADDING& padding = item.PixelPadding();
  return Field("columns", item.GetColumns()) + Field("rows", item.GetRows()) +
         Field("bits", item.GetBitsAllocated(), item.GetBitsStored(), item.GetHighBit()) +
         Field("signed", item.GetPixelRepresentation()) +
         Field("photometric", PhotometricText(item.GetPhotometricInterpretation())) +
         Field("samples", item.GetSamplesPerPixel()) + Field("planar", item.GetPlanarConfiguration()) +
         Field("aspect", item.GetPixelAspectRatio()) +
         (padding.IsEmpty() ? ""
                            : Field("padding", padding.GetPaddingValue(), padding.GetPaddingRangeLimit()));
}

inline std::string Describe(const ndl::iMULTI_FRAME& item) {
  const std::string count = Field("frames", item.GetNumberOfFrames());
  // A frame time other than 0 holds for the whole image and ends the text here, under the name
  // `time`.
  if (item.GetFrameTime() != 0) return count + Field("time", item.GetFrameTime());
  std::vector<double> times;
  // Without a common time each frame is asked for its own, by an index from 0. Three frames may
  // give `times=0,40,40`, and no frames an empty list.
  for (std::int32_t i = 0; i < item.GetNumberOfFrames(); ++i) times.push_back(item.GetFrameTimeAt(i));
  return count + Field("times", times);
}

inline std::string Describe(const ndl::iIMAGE_PLANE& item) {
  // An array counts as a range for `Shown`, so a point becomes three numbers with commas. The two
  // directions passed to one field join into six, such as `orientation=1,0,0,0,1,0`.
  const auto xyz = [](const ndl::i3D_POINT& point) {
    return std::array{point.GetX(), point.GetY(), point.GetZ()};
  };
  const ndl::iIMAGE_ORIENTATION& orientation = item.ImageOrientation();
  return Field("spacing", item.PixelSpacing().GetRowSpacing(), item.PixelSpacing().GetColumnSpacing()) +
         Field("position", xyz(item.ImagePosition())) +
         Field("orientation", xyz(orientation.RowDirection()), xyz(orientation.ColumnDirection())) +
         Field("thickness", item.Slice().GetSliceThickness()) +
         Field("location", item.Slice().GetSliceLocation());
}

inline std::string Describe(const ndl::iGENERAL_IMAGE& item) {
  std::string text = Field("number", item.GetInstanceNumber()) + Field("type", item.GetImageType()) +
                     Field("content", item.GetContentDate(), item.GetContentTime()) +
                     Field("lossy", item.IsLossyCompressed());
  // The sides and the acquisition are written only if present, so their absence can be told from
  // empty values.
  if (const auto& sides = item.PatientOrientation(); !sides.IsEmpty()) {
    // The braces matter: they make a string of the two characters, the row's first, such as "LP".
    // Parentheses would take the first as a count of repetitions.
    text += Field("sides", std::string{sides.GetRowDirection(), sides.GetColumnDirection()});
  }
  if (const auto& run = item.Acquisition(); !run.IsEmpty()) {
    text +=
        Field("acquisition", run.GetAcquisitionNumber(), run.GetAcquisitionDate(), run.GetAcquisitionTime());
  }
  return text;
}

// Nothing is left out here, whatever the item holds: an empty text still gets its field, as a pair
// of quotes. The creation data and the number come from the nested instance, the rest from the
// item itself.
inline std::string Describe(const ndl::iSOP_COMMON& item) {
  const ndl::iINSTANCE& instance = item.Instance();
  return Field("class", item.GetSOPClassUID()) + Field("instance", item.GetSOPInstanceUID()) +
         Field("number", instance.GetInstanceNumber()) +
         Field("created", instance.GetInstanceCreationDate(), instance.GetInstanceCreationTime()) +
         Field("creator", instance.GetInstanceCreatorUID()) +
         Field("charset", item.GetSpecificCharacterSet()) +
         Field("frame_of_reference", item.GetFrameOfReferenceUID());
}

// The frame's own fields come first, then those of its plane, its pixel value transformation and
// its VOI LUTs, through the overloads here and in tables.h. Their names are not prefixed, so they
// belong to the frame whose `frame` field came last.
inline std::string Describe(const ndl::iFUNCTIONAL_GROUP_MACRO& frame) {
  const ndl::iDICOM_FRAME_CONTENT& content = frame.FrameContent();
  std::string text = Field("frame", frame.GetFrameNumber()) + Field("frame_type", frame.GetFrameType()) +
                     Field("laterality", std::string(1, frame.GetFrameLaterality())) +
                     Field("stack", content.GetStackID(), content.GetInStackPositionNumber(),
                           content.GetTemporalPositionIndex()) +
                     Describe(frame.ImagePlane()) + Describe(frame.PixelValueTransformation());
  // Several LUTs follow one another without a separator, and a frame may have none.
  for (const auto& lut : frame.FrameVOILUTs()) text += Describe(lut);
  return text;
}

inline std::string Describe(const ndl::iDICOM_FUNCTIONAL_GROUPS& item) {
  std::string text = Field("frames", item.GetNumberOfFrames()) + Field("number", item.GetInstanceNumber()) +
                     Field("content", item.GetContentDate(), item.GetContentTime());
  // Only an image that is part of a concatenation gets this field. Its four values keep a fixed
  // order: UID, frame offset, number, total.
  if (const ndl::iCONCATINATION& whole = item.Concatenation(); !whole.IsEmpty()) {
    text += Field("concatenation", whole.GetConcatenationUID(), whole.GetConcatenationFrameOffsetNumber(),
                  whole.GetInConcatenationNumber(), whole.GetInConcatenationTotalNumber());
  }
  // The frames come last, so that the fields above, which hold for the whole image, can't be
  // mistaken for those of a frame.
  for (const auto& frame : item.PerFrame()) text += Describe(frame);
  return text;
}
