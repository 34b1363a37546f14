/*
 * Turns a slice of a new stack into the bytes of its file and back. Read and Write must keep the
 * same order of fields, since the bytes carry no names.
 */
#include "export/records/mpr_data.h"

#include "export/records/job_folder.h"

namespace NUV_pelorin {

using platform::Bytes;
using platform::BytesOf;

bool TanSecondaryMprData::Read(platform::ByteCursor& cursor) {
  const auto numbers = cursor.Read<TanPixelMacro::Numbers>();
  const auto photometric = platform::ReadCStringFromBuffer(cursor);
  const auto place = cursor.Read<TanImagePlane>();
  const auto images = cursor.Read<TanSourceImageIndxes>();
  const auto levels = cursor.Read<TanWindowLevel>();
  const auto size = cursor.Read<std::uint32_t>();
  // A missing size counts as zero here, and the check below then rejects the record as a whole.
  const auto bytes = cursor.Take(size.value_or(0));
  if (!numbers || !photometric || !place || !images || !levels || !size || !bytes) return false;
  *this = {{*numbers, std::string(*photometric)}, *place, *images, *levels, {bytes->begin(), bytes->end()}};
  return true;
}

std::vector<std::uint8_t> TanSecondaryMprData::Write() const {
  // The zero has to be written too, because Read finds the end of the text by it. With
  // "MONOCHROME2" the pixels start at 16 + 12 + 104 + 8 + 16 + 4 = 160.
  const std::string photometric = description.photometric_interpretation + '\0';
  const std::uint32_t size = pixels.size();
  std::vector<std::uint8_t> bytes;
  for (const Bytes run : {BytesOf(description.numbers), platform::AsBytes(photometric), BytesOf(plane),
                          BytesOf(sources), BytesOf(window), BytesOf(size), Bytes(pixels)}) {
    bytes.insert(bytes.end(), run.begin(), run.end());
  }
  return bytes;
}

bool WriteMprDataRecords(const TanSecondaryMprData& record, const std::string& path) {
  const std::vector<std::uint8_t> bytes = record.Write();
  return NUV_image::StoreFile(path, {Bytes(bytes)});
}

}  // namespace NUV_pelorin
