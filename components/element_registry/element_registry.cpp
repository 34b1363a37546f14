// The data-element registry: answers from the dictionary file that `scripts/make_dictionary.py` writes.
#include "include/components/element_registry.h"

#include <cerrno>
#include <charconv>
#include <fstream>
#include <string>
#include <unordered_map>

#include "platform/com/com_server.h"
#include "platform/text.h"

namespace {

using namespace platform;

struct Entry {
  std::string vr;
  bool retired;
  std::string name;
};

// Handles are the numbers themselves.
class ElementRegistry final : public ComObject<nuv_com_wrapper::IDicomDataElementRegistry> {
 public:
  // Adds to what earlier calls have loaded: nothing is cleared, a tag that comes again replaces
  // its entry, and the lines before a bad one stay.
  Result LoadFile(const char16_t* path) override {
    if (!path) return E_POINTER;
    return Guarded([&] {
      std::ifstream file(Narrow(path));
      if (!file) return ResultFromError(errno);
      for (std::string line; std::getline(file, line);) {
        // An empty line counts as bad too, since Add wants at least 15 characters.
        if (!line.starts_with('#') && !Add(line)) return ResultFromError(EBADMSG);
      }
      // The loop ends both at the end of the file and on a read error, and bad() tells the two
      // apart. A registry that is still empty is a failure as well.
      return file.bad() || (standard_.empty() && repeating_.empty()) ? ResultFromError(EBADMSG) : S_OK;
    });
  }

  // Every even group has at least its group length.
  Result FindGroup(std::uint16_t number, std::uint16_t* group) override {
    return number % 2 == 0 ? Answer(number, group) : S_FALSE;
  }
  Result FindElement(std::uint16_t group, std::uint16_t number, std::uint16_t* element) override {
    return Find(group, number) ? Answer(number, element) : S_FALSE;
  }

  // Both attributes are the same for every element, so the tag isn't looked up.
  Result AttributeA(std::uint16_t, std::uint16_t, std::uint16_t* out) override { return Answer(0xFFFF, out); }
  Result AttributeB(std::uint16_t, std::uint16_t, std::uint16_t* out) override { return Answer(0xFFFF, out); }
  // An unknown tag is an error here and in the two methods below, while FindElement answers it
  // with S_FALSE.
  Result IsRetired(std::uint16_t group, std::uint16_t element, std::uint16_t* retired) override {
    const Entry* entry = Find(group, element);
    return entry ? Answer(entry->retired, retired) : E_INVALIDARG;
  }
  // The letters belong to the entry, as does the text from Name. Loading other tags doesn't move
  // them, but they are lost when LoadFile replaces this tag or the registry goes away.
  Result VR(std::uint16_t group, std::uint16_t element, const char** letters) override {
    const Entry* entry = Find(group, element);
    return entry ? Answer(entry->vr.c_str(), letters) : E_INVALIDARG;
  }
  Result Name(std::uint16_t group, std::uint16_t element, const char** name) override {
    const Entry* entry = Find(group, element);
    return entry ? Answer(entry->name.c_str(), name) : E_INVALIDARG;
  }

 private:
  static Result Answer(auto value, auto* out) {
    if (!out) return E_POINTER;
    *out = value;
    return S_OK;
  }

  // "00080001 UL R Length to End": tag, VR, "R" for retired or "-", name. "60xx0010" stands for 256 groups.
  bool Add(std::string_view line) {
    // Eight digits, two letters and a flag, each followed by a space, take 14 characters, so 15
    // means that the name has at least one.
    if (line.size() < 15 || line[8] != ' ' || line[11] != ' ' || line[13] != ' ') return false;
    std::string digits(line.substr(0, 8));
    const bool repeats = digits.substr(2, 2) == "xx";
    if (repeats) digits.replace(2, 2, "00");
    std::uint32_t tag = 0;
    // Parsing stops at the first character that isn't a hexadecimal digit, so reaching the end
    // shows that all eight are.
    if (std::from_chars(digits.data(), digits.data() + 8, tag, 16).ptr != digits.data() + 8) return false;
    (repeats ? repeating_ : standard_)[tag] = {std::string(line.substr(9, 2)), line[12] == 'R',
                                               std::string(Trim(line.substr(14)))};
    return true;
  }

  const Entry* Find(std::uint16_t group, std::uint16_t element) const {
    const std::uint32_t tag = std::uint32_t{group} << 16 | element;
    if (const auto found = standard_.find(tag); found != standard_.end()) return &found->second;
    // Clears the low byte of the group, as Add did with "xx": group 6002, element 0010 gives
    // 60020010 and then 60000010, the key of "60xx0010". An exact entry has been looked for first
    // and wins.
    if (const auto found = repeating_.find(tag & 0xFF00FFFF); found != repeating_.end())
      return &found->second;
    // Element 0 is known in any group, listed or not.
    return element == 0 ? &group_length_ : nullptr;
  }

  std::unordered_map<std::uint32_t, Entry> standard_;
  std::unordered_map<std::uint32_t, Entry> repeating_;  // by the first group of each
  // Lives as long as the registry, so Find can point to it as to a loaded entry.
  const Entry group_length_ = {"UL", false, "Group Length"};
};

}  // namespace

PLATFORM_EXPORT Result DllGetClassObject(const Guid& class_id, const Guid& interface_id, void** out) {
  return ServeClass<ElementRegistry>(components::CLSID_DicomDataElementRegistry, class_id, interface_id, out);
}
