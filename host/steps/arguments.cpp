/*
 * Splits the line of a step into words and turns them, from front to back, into text, numbers,
 * points and switches. The typed readers go through Word(), which removes what it returns, so
 * their calls must follow the order of the words. SplitAt() and End() leave the words in place.
 */
#include "host/steps/arguments.h"

#include <charconv>
#include <iomanip>
#include <sstream>

#include "host/failure.h"
#include "platform/text.h"
#include "platform/windows/message.h"

namespace host {
namespace {

constexpr std::int32_t kLongestSide = 16384;

std::int64_t IntegerOf(const std::string& word) {
  // The split is at the first bar and each side is read by this function again, so each must be a
  // whole number itself: "1|" throws because its right side is empty.
  if (const std::size_t bar = word.find('|'); bar != word.npos) {
    return platform::PackWords(IntegerOf(word.substr(0, bar)), IntegerOf(word.substr(bar + 1)));
  }
  std::int64_t number = 0;
  const char* const end = word.data() + word.size();
  const auto [stop, error] = std::from_chars(word.data(), end, number);
  if (error != std::errc() || stop != end) throw Failure(word + " is no whole number");
  return number;
}

}  // namespace

Arguments::Arguments(const std::string& line) {
  std::istringstream words(line);
  // Inside double quotes a backslash escapes the next character, so a quoted path needs its
  // backslashes doubled.
  for (std::string word; words >> std::quoted(word);) words_.push_back(word);
}

std::vector<Arguments> Arguments::SplitAt(const std::string& separator) const {
  // Without words there are no runs; otherwise one is there from the start, so runs.back() exists.
  // "a + + b" split at "+" gives three, the middle one empty.
  std::vector<Arguments> runs(IsEmpty() ? 0 : 1);
  for (const std::string& word : words_) {
    if (word == separator) {
      runs.emplace_back();
    } else {
      runs.back().words_.push_back(word);
    }
  }
  return runs;
}

std::string Arguments::Word() {
  if (IsEmpty()) throw Failure("a value is missing");
  const std::string word = words_.front();
  words_.pop_front();
  return word;
}

bool Arguments::Take(const std::string& word) {
  if (IsEmpty() || words_.front() != word) return false;
  words_.pop_front();
  return true;
}

std::string Arguments::Rest() {
  std::string text = Word();
  while (!IsEmpty()) text += ' ' + Word();
  return text;
}

double Arguments::Number() {
  const std::string word = Word();
  if (const auto number = platform::TextToNumber(word)) return *number;
  throw Failure(word + " is no number");
}

std::int64_t Arguments::Integer() { return IntegerOf(Word()); }

// Braces evaluate from left to right, so x is read before y.
platform::Point Arguments::Point() { return {platform::Saturate(Integer()), platform::Saturate(Integer())}; }

platform::Size Arguments::Size() {
  const auto [width, height] = Point();
  if (std::min(width, height) < 1 || std::max(width, height) > kLongestSide) {
    throw Failure("width and height lie between 1 and " + std::to_string(kLongestSide));
  }
  return {width, height};
}

bool Arguments::SwitchedFrom(bool is_on) {
  if (IsEmpty()) return !is_on;
  const std::string word = Word();
  if (word != "on" && word != "off") throw Failure(word + " is neither on nor off");
  return word == "on";
}

void Arguments::End() const {
  if (!IsEmpty()) throw Failure(words_.front() + " is one word too many");
}

}  // namespace host
