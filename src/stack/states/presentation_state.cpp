#include "stack/states/presentation_state.h"

#include <tuple>

namespace ndl {
namespace {

// `key` with the digits of `text` in place of its first ones.
std::string KeyOf(std::string_view text, std::string key) {
  constexpr char kDigits[] = "0123456789";
  std::size_t from = text.find_first_of(kDigits);
  for (char& place : key) {
    if (from == text.npos) break;
    if (place == '.') continue;
    place = text[from];
    from = text.find_first_of(kDigits, from + 1);
  }
  return key;
}

}  // namespace

TanStackViewPresentationState& TanStackViewPresentationState::SetCreationDate(std::string_view date) {
  CreationDateKey = KeyOf(date, kLatestDate);
  CreationDate = date;
  return *this;
}

TanStackViewPresentationState& TanStackViewPresentationState::SetCreationTime(std::string_view time) {
  CreationTimeKey = KeyOf(time, kLatestTime);
  CreationTime = time;
  return *this;
}

bool PresentationStateLess(const TanStackViewPresentationState& a, const TanStackViewPresentationState& b) {
  return std::tie(a.CreationDateKey, a.CreationTimeKey) < std::tie(b.CreationDateKey, b.CreationTimeKey);
}

}  // namespace ndl
