#pragma once

#include <iosfwd>
#include <memory>
#include <optional>
#include <string>

#include "element/header.h"
#include "element/typed_access.h"

namespace NUV_dicom {

class TanDDESet;

// A data element: a header, and a value that is read and written through `TanValueInterface`.
// Header and value are held as they are encoded, and the header's length always follows the value's.
class iDDE : public TanValueInterface {
 public:
  iDDE(const iDDE&) = delete;
  iDDE& operator=(const iDDE&) = delete;
  virtual ~iDDE() = default;

  TanTag Tag() const { return header_.tag; }
  std::uint16_t Group() const { return GroupOf(Tag()); }
  std::uint16_t Element() const { return ElementOf(Tag()); }
  TanVR VR() const { return header_.vr; }
  // What the header says, which may be `kUndefinedLength`. `Value().Length()` is always a count of bytes.
  std::uint32_t Length() const { return header_.length; }
  bool IsUndefinedLength() const { return header_.IsUndefinedLength(); }
  // Lets a list of elements end in its delimiter in place of a length. False when memory is short.
  bool MakeLengthUndefined();
  const TanValueInterface& Value() const { return *this; }

  std::string TagText() const { return FormatTagText(Tag()); }
  std::string GroupText() const { return FormatHexWord(Group()); }
  std::string ElementText() const { return FormatHexWord(Element()); }
  std::string VRText() const { return VR().Text(); }
  std::string LengthText() const;
  // From the registry, which must be running.
  std::string Name() const;

  bool IsHeaderValid() const { return header_.valid; }
  bool IsValid() const { return header_.valid && value_->IsValid(); }

  // What the element says, for those who want to know it: where a file had it as "UN", the same by the VR of
  // the dictionary, else itself. Dumps keep to what the file had, and so do most conversions.
  const iDDE& Named() const { return named_ ? *named_ : *this; }
  void SetNamed(std::unique_ptr<iDDE> element) { named_ = std::move(element); }

  // Where the value's first byte stood in the file or memory that it was read from. Sums of encoded lengths
  // don't tell: an element isn't always held as it was found.
  std::optional<std::uint64_t> SourcePosition() const { return source_position_; }
  void SetSourcePosition(std::uint64_t position) { source_position_ = position; }

  std::uint32_t HeaderSize() const { return header_.Size(); }
  std::uint64_t EncodedLength() const { return HeaderSize() + value_->Length(); }
  // These throw `std::length_error` for a list that has outgrown a 32-bit length.
  void ExportToBuffer(std::uint8_t* buffer) const;  // has room for EncodedLength()
  void WriteToStream(std::ostream& stream) const;   // the stream's state tells how it went
  void Encode(const ByteSink& sink) const;

 protected:
  explicit iDDE(const TanDDEHeader& header) : header_(header) {}
  void Embed(TanValueBasis& value);

 private:
  friend class TanValueBasis;
  friend class TanDDESet;

  void OnValueLengthChanged(std::uint64_t old_length);

  TanDDEHeader header_;
  TanDDESet* set_ = nullptr;  // the owner, if it is a set
  std::optional<std::uint64_t> source_position_;
  std::unique_ptr<iDDE> named_;
};

// An element with an empty value of class `kind`, and a length of 0 unless the header's is undefined.
// Null when memory is short.
std::unique_ptr<iDDE> MakeElement(TanDDEHeader header, ValueKind kind);

// The same with the class that goes with the tag or else the VR.
std::unique_ptr<iDDE> MakeElement(const TanDDEHeader& header);
inline std::unique_ptr<iDDE> MakeElement(Encoding encoding, TanTag tag, TanVR vr) {
  return MakeElement(TanDDEHeader::Make(encoding, tag, vr));
}

}  // namespace NUV_dicom
