/*
 * Finds the traits of a VR without a search: its two letters make a slot number, the slot holds a
 * row number, and the row is in a constant table. The slots are filled at compile time from that
 * table, so a new VR needs only a new row.
 */
#include "element/vr.h"

#include <array>

namespace NUV_dicom {
namespace {

using enum ValueKind;
// Aliases, because `using enum` already brings in `ValueKind::kShort`, which is a number type and
// not a header form.
constexpr HeaderForm kShortForm = HeaderForm::kShort;
constexpr HeaderForm kLongForm = HeaderForm::kLong;

// clang-format off
constexpr VRTraits kTraits[] = {
    {"UN", kBytes,     kLongForm,  1, 0},
    {"AE", kTexts,     kShortForm, 1, ' '},
    {"CS", kTexts,     kShortForm, 1, ' '},
    {"DA", kTexts,     kShortForm, 1, ' '},
    {"DS", kTexts,     kShortForm, 1, ' '},
    {"DT", kTexts,     kShortForm, 1, ' '},
    {"IS", kTexts,     kShortForm, 1, ' '},
    {"LO", kTexts,     kShortForm, 1, ' '},
    {"PN", kTexts,     kShortForm, 1, ' '},
    {"SH", kTexts,     kShortForm, 1, ' '},
    {"TM", kTexts,     kShortForm, 1, ' '},
    {"UI", kTexts,     kShortForm, 1, 0},
    {"AS", kText,      kShortForm, 1, ' '},
    {"LT", kText,      kShortForm, 1, ' '},
    {"ST", kText,      kShortForm, 1, ' '},
    {"UT", kText,      kLongForm,  1, ' '},
    {"US", kUShort,    kShortForm, 2, 0},
    {"SS", kShort,     kShortForm, 2, 0},
    {"UL", kULong,     kShortForm, 4, 0},
    {"SL", kLong,      kShortForm, 4, 0},
    {"FL", kFloat,     kShortForm, 4, 0},
    {"FD", kDouble,    kShortForm, 8, 0},
    {"AT", kWords,     kShortForm, 2, 0},
    {"OB", kBytes,     kLongForm,  1, 0},
    {"OW", kWords,     kLongForm,  2, 0},
    {"OF", kLongWords, kLongForm,  4, 0},
    {"SQ", kSequence,  kLongForm,  1, 0},
    // Nothing in the engine reads these, but they must come through a conversion unharmed.
    {"OD", kBytes,     kLongForm,  8, 0},
    {"OL", kBytes,     kLongForm,  4, 0},
    {"OV", kBytes,     kLongForm,  8, 0},
    {"SV", kBytes,     kLongForm,  8, 0},
    {"UV", kBytes,     kLongForm,  8, 0},
    {"UC", kBytes,     kLongForm,  1, ' '},
    {"UR", kBytes,     kLongForm,  1, ' '},
};
// clang-format on

constexpr int kLetters = 26;
// From 0 for "AA" to 675 for "ZZ"; "UN" gives 20 * 26 + 13 = 533. Both letters must be capitals,
// or the result may fall outside the array.
constexpr int Slot(TanVR vr) { return (vr.first() - 'A') * kLetters + (vr.second() - 'A'); }

// Every element that is read asks for its row, so no search. A slot that isn't set points to "UN".
constexpr auto kRows = [] {
  // The zeros mean row 0, so "UN" must stay first in the table.
  std::array<std::uint8_t, kLetters * kLetters> rows{};
  for (std::uint8_t row = 0; row < std::size(kTraits); ++row) rows[Slot(kTraits[row].vr)] = row;
  return rows;
}();

}  // namespace

// "no" isn't well-formed and goes straight to row 0; "NO" is, but its slot is unset and leads
// there too.
const VRTraits& TraitsOf(TanVR vr) { return kTraits[vr.IsWellFormed() ? kRows[Slot(vr)] : 0]; }

}  // namespace NUV_dicom
