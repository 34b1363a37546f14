/*
 * Reads the functional groups of a frame from a sequence item into a `TanFunctionalGroupMacro`,
 * and compares and copies such frames. `ReadFrameGroups` passes the same item to one helper for
 * each group. A helper changes the frame only where the item has something to say, so several
 * items can be read over one another into the same frame.
 */
#include "module/image/frame_groups.h"

namespace ndl_impl {
namespace {

using Frame = TanFunctionalGroupMacro;
using NUV_dicom::TanDicomFileObject;

constexpr TanTag kFrameType = 0x0008'9007;
constexpr TanTag kStackID = 0x0020'9056;
constexpr TanTag kInStackPositionNumber = 0x0020'9057;
constexpr TanTag kFrameAnatomySequence = 0x0020'9071;
constexpr TanTag kFrameLaterality = 0x0020'9072;
constexpr TanTag kFrameContentSequence = 0x0020'9111;
constexpr TanTag kPlanePositionSequence = 0x0020'9113;
constexpr TanTag kPlaneOrientationSequence = 0x0020'9116;
constexpr TanTag kTemporalPositionIndex = 0x0020'9128;
constexpr TanTag kPixelMeasuresSequence = 0x0028'9110;
constexpr TanTag kFrameVOILUTSequence = 0x0028'9132;
// Of MR images, MR spectroscopy, CT images and 3D X-ray images.
constexpr TanTag kFrameTypeSequences[] = {0x0018'9226, 0x0018'9227, 0x0018'9329, 0x0018'9504};

// The view ends before the terminating zero of the literal, so 0, the value of a frame without
// laterality, is refused. `IsEmpty` relies on that.
bool IsLaterality(char letter) { return std::string_view("RLUB").find(letter) != std::string_view::npos; }

template <ndl::ModuleNumber N>
Items<ItemOfModule<N>> ReadModule(const AttributeReader& group, const TanDicomFileObject& file) {
  Items<ItemOfModule<N>> items;
  TanDICOMObjectModule<N>::ReadItems(group, file, items);
  return items;
}

void ReadFrameAnatomy(const AttributeReader& groups, Frame& frame) {
  const std::string laterality = groups.FirstItem(kFrameAnatomySequence).Text(kFrameLaterality);
  // For an empty text `laterality[0]` is the terminating zero, which isn't a laterality, so the
  // frame keeps what it has.
  if (IsLaterality(laterality[0])) frame.SetFrameLaterality(laterality[0]);
}

void ReadFrameType(const AttributeReader& groups, Frame& frame) {
  // The first sequence present, in the order of the array, decides. If its item has no frame type,
  // the others aren't tried.
  const auto sequence =
      std::ranges::find_if(kFrameTypeSequences, [&](TanTag tag) { return groups.Has(tag); });
  if (sequence == std::end(kFrameTypeSequences)) return;
  if (const std::string type = groups.FirstItem(*sequence).Text(kFrameType); !type.empty())
    frame.SetFrameType(type);
}

void ReadPixelValueTransformation(const AttributeReader& groups, const TanDicomFileObject& file,
                                  Frame& frame) {
  const auto luts = ReadModule<ndl::ModuleNumber::kModalityLUT>(
      groups.FirstItem(tags::kPixelValueTransformationSequence), file);
  // A frame has one transformation, so only the first item counts. Without any, the earlier one
  // stays.
  if (!luts.empty()) frame.PixelValueTransformation() = std::move(*luts.front());
}

void ReadFrameVOILUT(const AttributeReader& groups, const TanDicomFileObject& file, Frame& frame) {
  for (const auto& lut :
       ReadModule<ndl::ModuleNumber::kVOILUT>(groups.FirstItem(kFrameVOILUTSequence), file)) {
    // Added behind those the frame already holds: one VOI LUT from a first item and two from a
    // second make three.
    frame.FrameVOILUTs().Append(std::move(*lut));
  }
}

void ReadPlaneGeometry(const AttributeReader& groups, TanImagePlane& plane) {
  const AttributeReader measures = groups.FirstItem(kPixelMeasuresSequence);
  const auto spacing = ReadPixelSpacing(measures);
  const auto thickness = measures.Decimal(tags::kSliceThickness);
  const auto position = ReadImagePosition(groups.FirstItem(kPlanePositionSequence));
  const auto orientation = ReadImageOrientation(groups.FirstItem(kPlaneOrientationSequence));
  // `Set` below writes the whole plane and puts 0 beside the slice thickness, so an item without
  // any geometry must not get that far.
  if (!spacing && !thickness && !position && !orientation) return;
  // What the item lacks is taken from the plane itself. If one item gave the spacing and the next
  // gives only a position, the plane ends up with both.
  plane.Set(spacing.value_or(plane.PixelSpacing()), orientation.value_or(plane.ImageOrientation()),
            position.value_or(plane.ImagePosition()),
            {thickness.value_or(plane.Slice().GetSliceThickness()), 0});
}

void ReadFrameContent(const AttributeReader& groups, TanFrameContent& content) {
  const AttributeReader group = groups.FirstItem(kFrameContentSequence);
  // A missing number leaves the old one, which is `kUnset` in new content. Writing a default here
  // would wipe out what an earlier item gave.
  if (const auto index = group.Number<std::int32_t>(kTemporalPositionIndex))
    content.SetTemporalPositionIndex(*index);
  if (const auto number = group.Number<std::int32_t>(kInStackPositionNumber))
    content.SetInStackPositionNumber(*number);
  if (const std::string id = group.Text(kStackID); !id.empty()) content.SetStackID(id);
}

}  // namespace

bool Frame::IsEmpty() const {
  // Lacking one of the four is enough. The plane, the VOI LUTs and the frame number have no say,
  // so a frame with nothing but a plane is empty.
  return !IsLaterality(laterality_) || frame_type_.empty() || transformation_.IsEmpty() || content_.IsEmpty();
}

void Frame::Assign(const Frame& other) {
  // Assigning a frame to itself must change nothing, but the step at the end would drop its empty
  // VOI LUTs.
  if (&other == this) return;
  *this = other;
  // `IsEmpty` is also true for a list of empty items, which the copy has brought along and which
  // go here.
  if (voi_luts_.IsEmpty()) voi_luts_.Clear();
}

bool Frame::Equals(const Frame& other) const {
  // The frame number counts too, so frames with the same groups at different places in a data set
  // are unequal.
  return plane_ == other.plane_ && transformation_.Equals(other.transformation_) &&
         content_ == other.content_ && laterality_ == other.laterality_ && frame_type_ == other.frame_type_ &&
         frame_number_ == other.frame_number_ && voi_luts_.Count() == other.voi_luts_.Count() &&
         (other.voi_luts_.IsEmpty() || voi_luts_ == other.voi_luts_);
}

// Each helper writes to a different part of the frame, so their order is free. The order of the
// calls to this function isn't: a later item wins, so the shared one has to come before that of
// the frame itself.
void ReadFrameGroups(const AttributeReader& groups, const TanDicomFileObject& file, Frame& frame) {
  ReadFrameAnatomy(groups, frame);
  ReadFrameType(groups, frame);
  ReadPixelValueTransformation(groups, file, frame);
  ReadFrameVOILUT(groups, file, frame);
  ReadPlaneGeometry(groups, frame.ImagePlane());
  ReadFrameContent(groups, frame.FrameContent());
}

}  // namespace ndl_impl
