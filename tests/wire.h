// Encoded DICOM for tests: spelled out by hand, taken from a sample file, or written by the engine.
#pragma once

#include <cstdint>
#include <fstream>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

#include "element/element_set.h"

using Blob = std::vector<std::uint8_t>;

// Pairs of hexadecimal digits and 'quoted characters'; blanks only help the reader.
inline Blob Wire(std::string_view spelled) {
  Blob bytes;
  for (std::size_t at = 0; at < spelled.size(); ++at) {
    if (spelled[at] == '\'') {
      while (spelled.at(++at) != '\'') bytes.push_back(spelled[at]);
    } else if (spelled[at] != ' ') {
      bytes.push_back(std::stoi(std::string(spelled.substr(at++, 2)), nullptr, 16));
    }
  }
  return bytes;
}

inline Blob ToBlob(platform::Bytes bytes) { return {bytes.begin(), bytes.end()}; }

inline std::istringstream StreamOf(platform::Bytes bytes) {
  return std::istringstream(std::string(platform::AsChars(bytes)));
}

// Of an element or a list.
inline Blob Encoded(const auto& encodable) {
  Blob bytes;
  encodable.Encode([&](platform::Bytes piece) { bytes.insert(bytes.end(), piece.begin(), piece.end()); });
  return bytes;
}

inline std::string SamplePath(std::string_view name) {
  return SAMPLE_FOLDER "/test_files/" + std::string(name);
}

inline Blob Sample(std::string_view name) {
  std::ifstream file(SamplePath(name), std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}
