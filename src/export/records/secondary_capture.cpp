/*
 * Puts a header, the count of source images, their ids and the pixels together, in that order, as
 * a secondary capture block. The runs point into this object and the caller's pixels, so both must
 * stay as they are until the file is written. Ids are added first and the block is asked for last.
 * The limit on the size holds for each block, not for a file of several.
 */
#include "export/records/secondary_capture.h"

#include <limits>

#include "stack/instance_stack.h"

namespace NUV_image {

using platform::Bytes;

// The pixel size is fixed here, and a later change through `header()` leaves it as it is.
TgbSCDataBasis::TgbSCDataBasis(const FrameLayout& layout, CaptureKind kind)
    : header_{.rows = layout.size.height,
              .columns = layout.size.width,
              .samples_per_pixel = layout.samples_per_pixel,
              .bits_allocated = layout.bits_allocated,
              .bits_stored = layout.bits_allocated,
              .planar_configuration = layout.is_planar,
              .pixel_representation = layout.is_signed,
              .kind = kind},
      pixel_bytes_(layout.ByteCount()) {
  SetTextField(header_.photometric_interpretation, layout.samples_per_pixel == 3 ? "RGB" : "MONOCHROME2");
}

void TgbSCDataBasis::AddImageId(const ndl::TanDICOMInstanceStack& image_set, std::int32_t image) {
  // Filled before it joins the list, so that an image that isn't there leaves ids and count as
  // they were.
  TgbSCImageID id{.image_index = image};
  SetTextField(id.sop_class_uid, image_set.GetImage(image).sopClassUID());
  SetTextField(id.sop_instance_uid, image_set.GetImage(image).sopInstanceUID());
  ids_.push_back(id);
  ++id_count_;
}

// All that stands before the pixels.
bool TgbSCDataBasis::AppendHead(ByteRuns& runs) const {
  const Bytes ids = platform::BytesOfAll(ids_);
  const std::size_t size = sizeof header_ + sizeof id_count_ + ids.size() + pixel_bytes_;
  if (size > std::numeric_limits<std::int32_t>::max()) return false;
  runs.insert(runs.end(), {platform::BytesOf(header_), platform::BytesOf(id_count_), ids});
  return true;
}

bool TgbSCDataBasis::AppendBlock(Bytes pixels, ByteRuns& runs) const {
  if (pixels.size() != pixel_bytes_ || !AppendHead(runs)) return false;
  runs.push_back(pixels);
  return true;
}

std::optional<std::vector<std::uint8_t>> TgbSCDataBasis::BlankBlock() const {
  ByteRuns head;
  if (!AppendHead(head)) return std::nullopt;
  std::vector<std::uint8_t> block;
  for (const Bytes run : head) block.insert(block.end(), run.begin(), run.end());
  block.resize(block.size() + pixel_bytes_);
  return block;
}

// Works on its own copy of `prefix`, so the caller's list doesn't grow.
bool TgbSDDataStore::Store(const std::string& path, Bytes pixels, ByteRuns prefix) const {
  return AppendBlock(pixels, prefix) && StoreFile(path, prefix);
}

bool TgbSDDataStore::StoreMany(const std::string& path, const ByteRuns& frames) const {
  ByteRuns runs;
  // One frame that doesn't fit ends this before a file is written.
  return std::ranges::all_of(frames, [&](Bytes frame) { return AppendBlock(frame, runs); }) &&
         StoreFile(path, runs);
}

}  // namespace NUV_image
