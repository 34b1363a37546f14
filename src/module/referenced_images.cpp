/*
 * Converts between the Referenced Image Sequence and a list of references, each to one frame or to
 * all frames of an image. Reading gives an item with several frame numbers one reference for each,
 * and a single bad item discards the whole list. Writing puts at most one frame number into an
 * item. The comparison at the end lets a reference to all frames match any frame of the same
 * image.
 */
#include "module/referenced_images.h"

#include "element/number_texts.h"
#include "module/attribute_writer.h"

namespace ndl_impl {
namespace {

using Reference = TanImageSOPInstanceReferenceMacro;

constexpr TanTag kReferencedSOPClassUID = 0x0008'1150;
constexpr TanTag kReferencedSOPInstanceUID = 0x0008'1155;
constexpr TanTag kReferencedFrameNumber = 0x0008'1160;

// Each frame that is named gets a copy, so the length needs a limit: twice what DICOM allows.
bool IsUID(std::string_view text) {
  constexpr std::size_t kLongest = 128;
  return !text.empty() && text.size() <= kLongest;
}

bool ReadReferences(const AttributeReader& item, ndl::ReferencedImageList& images) {
  const std::string class_uid = item.Text(kReferencedSOPClassUID);
  const std::string instance_uid = item.Text(kReferencedSOPInstanceUID);
  if (!IsUID(class_uid) || !IsUID(instance_uid)) return false;
  const auto add = [&](std::int32_t frame) {
    // Set may refuse the values after Insert has already added the item. The caller clears the
    // list on failure, so no blank item stays.
    return images.Insert(ndl::kAtEnd).Set(class_uid, instance_uid, frame);
  };
  if (!item.Has(kReferencedFrameNumber)) return add(Reference::kAllFrames);
  const std::vector<std::string> frames = item.Texts(kReferencedFrameNumber);
  return !frames.empty() && std::ranges::all_of(frames, [&](const std::string& frame) {
    return frame.empty() || add(NUV_utility::TanStr2Int(frame).ToInt());
  });
}

bool WriteReference(AttributeWriter& item, const Reference& image) {
  if (image.IsEmpty()) return true;
  // Frame 0 leaves the frame number out, which reads back as all frames.
  return item.Put(kReferencedSOPClassUID, image.GetSOPClassUID()) &&
         item.Put(kReferencedSOPInstanceUID, image.GetSOPInstanceUID()) &&
         (image.GetFrameNumber() == Reference::kAllFrames ||
          item.Put(kReferencedFrameNumber, image.GetFrameNumber()));
}

}  // namespace

Reference::TanImageSOPInstanceReferenceMacro(std::string_view class_uid, std::string_view instance_uid,
                                             std::int32_t frame_number)
    : image_(class_uid, instance_uid), frame_number_(frame_number) {
  // This covers kUnset too, so only a default-constructed reference starts without a frame.
  if (frame_number < 0) throw std::runtime_error("IMAGE-SOP-INSTANCE-REFERENCE-MACRO-initializetion-error");
}

bool Reference::SetFrom(const Reference& other) {
  *this = other;
  return true;
}

// An empty reference may still hold one UID or a frame number; a new one keeps such remains out.
void Reference::Assign(const Reference& other) { *this = other.IsEmpty() ? Reference() : other; }

void Reference::Assign(const TanSOPUIDPair& image) {
  // Set falls back on frame 1. When it refuses the pair, the old reference is dropped as well.
  if (!Set(image.GetSOPClassUID(), image.GetSOPInstanceUID())) Clear();
}

bool Reference::Equals(const Reference& other) const {
  // This isn't transitive: 3 equals 0 and 0 equals 4, but 3 doesn't equal 4. Don't sort or group
  // references by it.
  const bool same_frame = frame_number_ == other.frame_number_ || frame_number_ == kAllFrames ||
                          other.frame_number_ == kAllFrames;
  return same_frame && image_ == other.image_;
}

bool ReadReferencedImageSequence(const AttributeReader& data, ndl::ReferencedImageList& images) {
  for (const AttributeReader& item : data.Items(tags::kReferencedImageSequence)) {
    if (!item.IsEmpty() && !ReadReferences(item, images)) {
      // Also drops what the list held before the call.
      images.Clear();
      return false;
    }
  }
  return true;
}

bool WriteReferencedImageSequence(AttributeWriter& target, const ndl::ReferencedImageList& images) {
  return target.PutItems(tags::kReferencedImageSequence, images, WriteReference);
}

}  // namespace ndl_impl
