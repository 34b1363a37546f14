#pragma once

#include <string>
#include <string_view>

#include "element/element_set.h"

namespace NUV_dicom {

// A whole data set, and the transfer syntax that its elements are encoded in.
class TanIOD : public TanDDESet {
 public:
  TanIOD() : TanDDESet(ValueKind::kItem) {}

  // A kind without a UID, and a UID without a kind, leave the data set with neither.
  void SetTransferSyntaxKind(TransferSyntaxKind kind) { SetTransferSyntaxUID(UIDOfKind(kind)); }
  void SetTransferSyntaxUID(std::string_view uid) {
    syntax_kind_ = KindOfUID(uid);
    uid_ = uid;
  }
  std::string GetTransferSyntaxUID() const { return syntax_kind_ == TransferSyntaxKind::kNone ? "" : uid_; }

 private:
  std::string uid_;
};

}  // namespace NUV_dicom
