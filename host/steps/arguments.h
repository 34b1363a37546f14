#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "platform/geometry.h"

namespace host {

// The words of a step, taken one by one from the front. Double quotes make one word of several.
// Whatever is missing, or isn't what it should be, throws.
class Arguments {
 public:
  explicit Arguments(const std::string& line = "");

  bool IsEmpty() const { return words_.empty(); }
  // The runs of words between those that equal `separator`.
  std::vector<Arguments> SplitAt(const std::string& separator) const;

  std::string Word();
  // Takes the next word only when it is this one.
  bool Take(const std::string& word);
  // All that is left, as one text.
  std::string Rest();
  double Number();
  // "a|b" packs two of them into one.
  std::int64_t Integer();
  platform::Point Point();
  platform::Size Size();
  // A switch that `is_on` now: "on", "off", or without a word the opposite.
  bool SwitchedFrom(bool is_on);
  // There must be no more.
  void End() const;

 private:
  std::deque<std::string> words_;
};

}  // namespace host
