// From the files and folders that the user names to the lists that the engine loads.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace host {

// Whom and where a series shows, as its first image says; empty where that is silent.
struct Origin {
  std::string patient_name;
  std::string patient_id;
  std::string frame_of_reference;
};

struct Series {
  std::int32_t size() const { return std::ssize(files); }

  std::string name;                  // for the title of a window
  std::vector<std::string> files;    // one for each image, in slice order
  std::vector<std::int32_t> frames;  // which frame of its file each image is
  std::vector<std::string> states;   // the files of presentation states
  Origin origin;
};

// Files stand in the order given. A folder, with those in it, gives by Instance Number the largest series
// that can be shown. What isn't an image is passed over with a warning; throws when nothing else is there.
Series ListSeries(const std::vector<std::string>& paths);

// Those that hold a presentation state. The others are left out with a warning.
std::vector<std::string> ListStates(const std::vector<std::string>& paths);

// Why pictures of the two don't belong over each other; empty when nothing speaks against it.
std::string WhyUnrelated(const Origin& a, const Origin& b);

// Why the engine refuses to load a series that begins with this file, as far as the file tells.
std::string WhyRefused(const std::string& path);

}  // namespace host
