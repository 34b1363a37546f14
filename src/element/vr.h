// Value representations, and what each of them means for a header and a value.
#pragma once

#include <cstdint>
#include <string>

namespace NUV_dicom {

// Two letters. Besides those of DICOM there are "no", for items, delimiters and fragments whose odd length is
// kept, and "NO", for fragments that were padded.
class TanVR {
 public:
  constexpr TanVR() = default;
  constexpr TanVR(char first, char second) : first_(first), second_(second) {}
  constexpr TanVR(const char (&letters)[3]) : TanVR(letters[0], letters[1]) {}

  constexpr char first() const { return first_; }
  constexpr char second() const { return second_; }
  std::string Text() const { return {first_, second_}; }

  // Whether it could be a VR of DICOM, today's or tomorrow's.
  constexpr bool IsWellFormed() const { return IsCapital(first_) && IsCapital(second_); }

  friend constexpr bool operator==(TanVR, TanVR) = default;

 private:
  static constexpr bool IsCapital(char c) { return c >= 'A' && c <= 'Z'; }

  char first_ = 0;
  char second_ = 0;
};

// Which class a value has.
enum class ValueKind : std::uint8_t {
  kTexts,  // several, between delimiters
  kText,
  kBytes,
  kWords,
  kLongWords,
  kUShort,
  kShort,
  kULong,
  kLong,
  kFloat,
  kDouble,
  kNull,
  kItem,
  kSequence,
  kEncapsulated,
};

constexpr bool HoldsNumbers(ValueKind kind) {
  return kind >= ValueKind::kUShort && kind <= ValueKind::kDouble;
}
constexpr bool HoldsBytes(ValueKind kind) { return kind < ValueKind::kNull; }  // numbers among them
constexpr bool HoldsElements(ValueKind kind) { return kind > ValueKind::kNull; }

enum class HeaderForm : std::uint8_t {
  kImplicit,  // tag, 32-bit length
  kShort,     // tag, VR, 16-bit length
  kLong,      // tag, VR, two reserved bytes, 32-bit length
};

struct VRTraits {
  TanVR vr;
  ValueKind kind;
  HeaderForm explicit_form;
  std::uint8_t width;  // of the units whose bytes change places in the other byte order
  char pad;            // makes an odd length even
};

// A VR that we don't know has the traits of "UN", as DICOM promises for all that are yet to come.
const VRTraits& TraitsOf(TanVR vr);

inline bool IsKnown(TanVR vr) { return TraitsOf(vr).vr == vr; }

}  // namespace NUV_dicom
