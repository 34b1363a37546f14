// A mutation for targets that are too slow to find by chance what matters: one number of a DICOM file becomes
// an extreme one, and the file stays readable. It knows explicit VR in little endian, and sequences of
// undefined length.
#pragma once

#include <cmath>
#include <random>
#include <string>
#include <vector>

#include "platform/bytes.h"

class ExtremeValues {
 public:
  explicit ExtremeValues(unsigned seed) : random_(seed) {}

  std::size_t Below(std::size_t count) { return random_() % count; }

  void Plant(std::string& file) {
    const std::vector<std::size_t> places = NumberElements(file);
    if (places.empty()) return;
    const std::size_t place = places[Below(places.size())];
    std::string value = file.substr(place + kHeaderSize, LengthAt(file, place));
    Change(file.substr(place, 2), value);
    file.replace(place + 2, 2 + LengthAt(file, place), BytesOf<std::uint16_t>(value.size()) + value);
  }

 private:
  static constexpr std::size_t kHeaderSize = 4;  // from the VR on
  static constexpr const char* kNumbers[] = {
      "0",     "1",      "-1",    "2",      "3",          "8",           "16",         "255",    "256",
      "32767", "-32768", "65535", "100000", "2147483647", "-2147483648", "0.5",        "1e-5",   "1e-40",
      "1e9",   "-1e9",   "3e38",  "-3e38",  "1e308",      "-1e308",      "4294967295", "1e-308", "nan"};

  template <typename T>
  static std::string BytesOf(T number) {
    return {reinterpret_cast<const char*>(&number), sizeof number};
  }

  static std::size_t LengthAt(std::string_view file, std::size_t place) {
    return platform::Load<std::uint16_t>(&platform::AsBytes(file)[place + 2]);
  }

  // Where their VRs stand. It guesses, and a wrong guess is just another mutation.
  static std::vector<std::size_t> NumberElements(std::string_view file) {
    constexpr std::size_t kLongest = 200;
    std::vector<std::size_t> places;
    for (const char* vr : {"DS", "IS", "US", "SS", "UL", "SL", "FL", "FD"}) {
      for (std::size_t at = 0; (at = file.find(vr, at)) < file.size() - std::min(file.size(), kHeaderSize);
           ++at) {
        if (LengthAt(file, at) <= kLongest) places.push_back(at);
      }
    }
    return places;
  }

  void Change(std::string_view vr, std::string& value) {
    const std::string text = kNumbers[Below(std::size(kNumbers))];
    if (vr == "DS" || vr == "IS") return ReplaceText(value, text);
    const double number = std::strtod(text.c_str(), nullptr);
    const std::string bytes = vr == "FD"   ? BytesOf(number)
                              : vr == "FL" ? BytesOf<float>(number)
                                           : BytesOf(std::llrint(number)).substr(0, vr[1] == 'S' ? 2 : 4);
    if (const std::size_t count = value.size() / bytes.size())
      value.replace(Below(count) * bytes.size(), bytes.size(), bytes);
  }

  void ReplaceText(std::string& values, const std::string& text) {
    const std::size_t first = values.rfind('\\', Below(values.size() + 1)) + 1;
    values.replace(first, values.find('\\', first) - first, text);
    if (values.size() % 2 != 0) values += ' ';
  }

  std::minstd_rand random_;
};
