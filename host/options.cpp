/*
 * Reads the command line once, from left to right, into Options. A word with "--" sets a flag,
 * takes the next word as its value, or redirects the paths after it; other words are paths. What
 * can't be understood ends in a Failure.
 */
#include "host/options.h"

#include <algorithm>

#include "host/failure.h"
#include "host/steps/step.h"

namespace host {
namespace {

// "640x480" becomes "640 480", which the reader of step arguments can take apart.
platform::Size ParseSize(std::string text) {
  std::ranges::replace(text, 'x', ' ');
  Arguments sides(text);
  const platform::Size size = sides.Size();
  sides.End();
  return size;
}

}  // namespace

const char* Options::Usage() {
  return R"(usage: viewer [--size WxH] [--state FILE]... [--trace] [--do STEP]... FILE|FOLDER...
              [--beside FILE|FOLDER...]

  --size WxH    the size of the view, in pixels
  --state FILE  a presentation state of the images
  --beside      the files and folders after it open in a second viewer
  --trace       prints each message to the window: "NUMBER WPARAM LPARAM", or "data KIND BYTES"
  --do STEP     needs no screen: loads all images, runs each step to its last paint, and ends.
                "STEP and STEP" doesn't wait in between; "-" reads steps from the input, one a line
)";
}

Options Options::Parse(std::span<char*> words) {
  Options options;
  // Where the next path goes. After --beside that is the second list for good.
  std::vector<std::string>* paths = &options.paths;
  for (auto next = words.begin(); next != words.end();) {
    const std::string word = *next++;
    // Moves the loop's own iterator, so a value is never taken for an option: "--do --help" gives
    // a step named "--help".
    const auto value = [&] { return next != words.end() ? *next++ : throw Failure(word + " needs a value"); };
    if (word == "--help") {
      options.help = true;
    } else if (word == "--size") {
      options.style.size = ParseSize(value());
    } else if (word == "--state") {
      options.states.push_back(value());
    } else if (word == "--beside") {
      paths = &options.paths_beside;
    } else if (word == "--trace") {
      options.style.trace = true;
    } else if (word == "--do") {
      options.steps.push_back(value());
    } else if (word.starts_with("--")) {
      throw Failure("there is no option " + word + "; try --help");
    } else {
      paths->push_back(word);
    }
  }
  // `paths` is the list in use at the end: "a --beside" fails because the second one is empty.
  if ((options.paths.empty() || paths->empty()) && !options.help)
    throw Failure("name a file or a folder; try --help");
  // Only after the loop, as --do may stand anywhere.
  options.style.on_screen = options.steps.empty();
  return options;
}

}  // namespace host
