/*
 * Runs the load and save of a set of whatever module, and keeps the outcome of the last load, copy
 * or access as one failure code. A load empties the set, has the module's `ReadItems` fill it and
 * judges by whether items are there. A save looks up the target's transfer syntax and hands a
 * writer to `WriteItems`.
 */
#include "module/module_set.h"

#include "dataset/factories.h"
#include "file/dicom_file.h"
#include "module/attribute_writer.h"
#include "platform/system/swallowed.h"

namespace ndl {

using namespace NUV_dicom;

std::string iDICOM_OBJECT_MODULE_SET_GENERAL::GetLastError() const {
  const std::string module(tag_text_);
  switch (failure_) {
    case Failure::kInitialization:
      return "error-occured-during-initialization-of-DICOM-object-module-" + module;
    case Failure::kAccess:
      return "error-occured-during-access-to-DICOM-object-module-" + module;
    case Failure::kResources:
      return "unsufficient-resources-in-DICOM-object-module-" + module;
    default:
      return "";
  }
}

bool iDICOM_OBJECT_MODULE_SET_GENERAL::Load(const TanDicomFileObject& file) {
  return LoadFromDataSet(file, ndl_impl::AttributeReader(&file.GetContent()));
}

bool iDICOM_OBJECT_MODULE_SET_GENERAL::LoadFromDataSet(const TanDicomFileObject& file,
                                                       const ndl_impl::AttributeReader& data) {
  referenced_images_.Clear();
  Clear();
  try {
    ReadItems(data, file);
  } catch (const std::exception&) {
    platform::ReportSwallowed();
    // Items read before the exception go too, so that a broken load never passes for a short one.
    Clear();
  }
  // A file without the module therefore also answers false and leaves an error text.
  return Report(!IsEmpty(), Failure::kInitialization);
}

bool iDICOM_OBJECT_MODULE_SET_GENERAL::Save(TanDDESet& target) const {
  const TanDDEFactory factory(target.GetTransferSyntaxKind());
  if (!factory.Get()) return false;
  ndl_impl::AttributeWriter writer(target, *factory.Get());
  return WriteItems(writer);
}

bool iDICOM_OBJECT_MODULE_SET_GENERAL::Report(bool ok, Failure failure) const {
  if (ok) failure = Failure::kNone;
  // Threads that only read don't fight over this.
  if (failure_ != failure) failure_ = failure;
  return ok;
}

void iDICOM_OBJECT_MODULE_SET_GENERAL::RequireAccess(bool ok) const {
  // `Report` has to come first, since `GetLastError` makes its text from the failure stored there.
  if (!Report(ok, Failure::kAccess)) throw std::out_of_range(GetLastError());
}

}  // namespace ndl
