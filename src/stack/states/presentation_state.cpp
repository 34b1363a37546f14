#include "stack/states/presentation_state.h"

#include <algorithm>
#include <tuple>

namespace ndl {
namespace {

// `latest` with the digits of `text` in place of its first ones, but never later: the default state has that
// key, and must stay in front.
std::string KeyOf(std::string_view text, const std::string& latest) {
  constexpr char kDigits[] = "0123456789";
  std::string key = latest;
  std::size_t from = text.find_first_of(kDigits);
  for (char& place : key) {
    if (from == text.npos) break;
    if (place == '.') continue;
    place = text[from];
    from = text.find_first_of(kDigits, from + 1);
  }
  return std::min(key, latest);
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
