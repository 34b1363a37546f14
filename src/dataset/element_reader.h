#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "dataset/input.h"
#include "element/element_set.h"

namespace NUV_dicom {

// Reads one element of any encoding with everything inside it. No length in the data is trusted: nothing is
// read or allocated beyond the end of the input, or of the item or sequence around an element.
class ElementReader {
 public:
  static constexpr int kMaxDepth = 128;  // of sequences

  // `has_signed_pixels` is asked about the data set around the element, and only in implicit VR.
  ElementReader(Input& input, TransferSyntaxKind kind, std::function<bool()> has_signed_pixels);

  // Null when no element can be made. In explicit VR an element that the end of a stream cuts off comes back
  // invalid.
  std::unique_ptr<iDDE> Read();

  // After a failure inside a sequence: where, for a stream; and that it was too deep, for any input.
  std::string ErrorText() const;

 private:
  // What the elements of one list have in common.
  struct Scope {
    Encoding wire;  // not the data set's inside a sequence that came as "UN"
    std::uint64_t end;
    int depth;
    std::optional<bool> has_signed_pixels = std::nullopt;  // where an item says so itself
  };

  TanDDEHeader PeekHeader(const Scope& scope);
  bool HasSignedPixels(const Scope& scope) const;
  std::unique_ptr<iDDE> Begin(const TanDDEHeader& header, TanVR vr, ValueKind kind);
  std::unique_ptr<iDDE> CutOff(const TanDDEHeader& header, ValueKind kind);

  std::unique_ptr<iDDE> ReadElement(const TanDDEHeader& header, Scope scope);
  std::unique_ptr<iDDE> ReadNamed(const iDDE& unnamed, Scope scope);
  std::unique_ptr<iDDE> ReadValue(const TanDDEHeader& header, ValueKind kind, Scope scope);
  std::unique_ptr<iDDE> ReadDelimiter(const TanDDEHeader& header);
  std::unique_ptr<iDDE> ReadSequence(const TanDDEHeader& header, Scope scope);
  std::unique_ptr<iDDE> ReadItem(const TanDDEHeader& header, Scope scope);
  std::unique_ptr<iDDE> ReadFragments(const TanDDEHeader& header, Scope scope);
  template <typename ReadMember>
  bool ReadMembers(TanDDESet& list, std::uint32_t length, TanTag delimiter, Scope scope,
                   ReadMember read_member);

  Input& input_;
  const Encoding encoding_;
  const bool encapsulates_;
  const std::function<bool()> has_signed_pixels_;
  bool too_deep_ = false;
  std::string failed_at_;
};

}  // namespace NUV_dicom
