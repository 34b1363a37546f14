/*
 * Lets a later reader of frames check that a name still stands for the object first described. The
 * cheap test of the file version comes first, and only when it differs is the description read
 * again and its marks compared.
 */
#include "stack/images/object_identity.h"

#include "file/file_proxy.h"
#include "module/attribute_reader.h"

namespace ndl {

ObjectIdentity::ObjectIdentity(std::string name, std::optional<platform::FileVersion> version,
                               const NUV_dicom::TanDicomFileObject& description)
    : name_(std::move(name)), marks_(MarksOf(description)), version_(version) {}

bool ObjectIdentity::Holds() {
  // Held during the reading too: threads that ask meanwhile wait, then find the renewed version.
  const std::lock_guard lock(mutex_);
  const auto version = platform::GetFileVersion(name_);
  if (version == version_) return true;
  // It may only have been touched, or received once more.
  NUV_dicom::TanDicomFileObject description;
  if (NUV_dicom::GetDICOMFileObjectProxy()->ReadUpToPixelData(name_, description) != NUV_dicom::kProxyOk ||
      MarksOf(description) != marks_) {
    return false;
  }
  // This version was taken before the reading, so a file replaced during it is looked at again
  // next time.
  version_ = version;
  return true;
}

ObjectIdentity::Marks ObjectIdentity::MarksOf(const NUV_dicom::TanDicomFileObject& description) {
  const auto& pixels = description.GetPixelDataLocation();
  const ndl_impl::AttributeReader attributes(&description.GetContent());
  return {attributes.Text(NUV_dicom::tags::kSOPClassUID), attributes.Text(NUV_dicom::tags::kSOPInstanceUID),
          description.GetContentKind(), pixels ? pixels->value_position : 0, pixels ? pixels->length : 0};
}

}  // namespace ndl
