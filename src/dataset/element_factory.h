// Element factories: each reads, makes and converts the elements of one encoding.
#pragma once

#include <array>
#include <functional>
#include <iosfwd>
#include <memory>
#include <optional>
#include <span>
#include <variant>

#include "dataset/input.h"
#include "dataset/pixel_description.h"
#include "element/element.h"

namespace NUV_dicom {

// Of lossy JPEG, from 1 to 100.
inline constexpr std::uint8_t kUsualQuality = 50;

// One value for a new element. Texts and bytes are borrowed.
using DDEArgument = std::variant<std::int64_t, double, std::string_view, platform::Bytes>;

template <typename T>
DDEArgument ToArgument(const T& value) {
  if constexpr (std::is_integral_v<T>) {
    return static_cast<std::int64_t>(value);
  } else if constexpr (std::is_floating_point_v<T>) {
    return static_cast<double>(value);
  } else if constexpr (std::is_convertible_v<T, const char*>) {
    const char* text = value;
    return std::string_view(text ? text : "");
  } else {
    return value;
  }
}

// Whatever makes an element answers null when it can't. A factory serves one thread at a time.
class iDDEFactory {
 public:
  virtual ~iDDEFactory() = default;

  // The next element with everything inside it; test it with `IsValid`. The input then stands behind it.
  virtual std::unique_ptr<iDDE> Read(Input& input) = 0;
  std::unique_ptr<iDDE> MakeFromRecord(platform::Bytes record);
  std::unique_ptr<iDDE> ReadFromStream(std::istream& stream);
  // Where in a sequence the last read failed; null when there is nothing to say.
  virtual const char* GetLastError() const = 0;

  // A valid deep copy of an element of any encoding. Inside items it drops group lengths, and elements
  // of VR "UN" that are neither private nor in the dictionary. Lists get a defined length where they can.
  // What describes pixels doesn't stay "UN" if the dictionary has it.
  virtual std::unique_ptr<iDDE> MakeFromDDE(const iDDE& source) = 0;
  std::unique_ptr<iDDE> ConvertDDE(const iDDE& source) { return MakeFromDDE(source); }

  // An element of the registry's VR, or in explicit VR of the one that is given. Its values are
  //   numbers, of which an integer VR keeps the low bits;
  //   texts, a plain 0 or null being an empty one; those of a PN are the groups of one name;
  //   for an array, its bytes in the factory's byte order;
  //   for a sequence or an item, whether its length is undefined.
  // Null when they don't suit the VR.
  virtual std::unique_ptr<iDDE> MakeFromValues(TanTag tag, std::optional<TanVR> vr,
                                               std::span<const DDEArgument> values) = 0;
  std::unique_ptr<iDDE> MakeByTag(std::uint16_t group, std::uint16_t element, const auto&... values) {
    return Make(MakeTag(group, element), std::nullopt, {ToArgument(values)...});
  }
  std::unique_ptr<iDDE> MakeByTagWithVR(std::uint16_t group, std::uint16_t element, TanVR vr,
                                        const auto&... values) {
    return Make(MakeTag(group, element), vr, {ToArgument(values)...});
  }

  // Empty. With an undefined length they hold their delimiter, which `Insert` leaves at the end.
  virtual std::unique_ptr<iDDE> MakeSequence(std::uint16_t group, std::uint16_t element,
                                             bool undefined_length) = 0;
  virtual std::unique_ptr<iDDE> MakeItem(bool undefined_length) = 0;

  // Joined into one value of VR "OB" or "OW", or for a compressed kind encapsulated as one frame each.
  virtual std::unique_ptr<iDDE> MakePixelDataFromFragments(TanVR vr,
                                                           std::span<const platform::Bytes> fragments) = 0;

  // How the factory reaches the data set that its owner is building, and the source that is being converted.
  // One that isn't installed means "absent".
  std::function<void(std::unique_ptr<iDDE>)> OnReplaceDDE;
  std::function<const iDDE*(TanTag, bool in_target)> OnFindDDE;
  std::function<void(TanTag)> OnDeleteDDE;
  std::function<PixelDescription()> OnPixelDescription;
  std::function<TransferSyntaxKind()> OnSourceTransferSyntaxKind;
  std::function<std::uint8_t()> OnCompressionQuality;

 protected:
  std::unique_ptr<iDDE> Make(TanTag tag, std::optional<TanVR> vr, std::initializer_list<DDEArgument> values) {
    return MakeFromValues(tag, vr, {values.begin(), values.size()});
  }
};

inline std::unique_ptr<iDDE> iDDEFactory::MakeFromRecord(platform::Bytes record) {
  Input input(record);
  return Read(input);
}

inline std::unique_ptr<iDDE> iDDEFactory::ReadFromStream(std::istream& stream) try {
  StreamInput input(stream);
  return Read(input);
} catch (const std::bad_alloc&) {
  return nullptr;
}

}  // namespace NUV_dicom
