// Reading elements, and making them from values.
#include "dataset/factory_basis.h"

#include "dataset/element_reader.h"
#include "element/registry.h"
#include "element/value_classes.h"
#include "platform/system/swallowed.h"

namespace NUV_dicom {
namespace {

using Arguments = std::span<const DDEArgument>;

// The integer 0 passes for an empty text. Any other number, a real or bytes give nothing, which
// makes the whole element fail.
std::optional<std::string_view> AsText(const DDEArgument& value) {
  if (const auto* text = std::get_if<std::string_view>(&value)) return *text;
  const auto* number = std::get_if<std::int64_t>(&value);
  return number && *number == 0 ? std::optional("") : std::nullopt;
}

template <typename T>
bool PushNumbers(TanValueBuffer& buffer, Arguments values) {
  // Stops at the first value that is refused. Values pushed before it stay in the buffer, but
  // MakeFromValues then drops the element.
  return std::ranges::all_of(values, [&](const DDEArgument& value) {
    // Signed kinds share the unsigned type of their width: -1 becomes 0xFFFF for 16 bits, the same
    // bits as the signed short.
    if (const auto* integer = std::get_if<std::int64_t>(&value))
      return buffer.PushNumber(static_cast<T>(*integer));
    const auto* real = std::get_if<double>(&value);
    // A real is taken for floating-point kinds only; for an integer kind it fails the element
    // rather than being rounded.
    return real && std::is_floating_point_v<T> && buffer.PushNumber(static_cast<T>(*real));
  });
}

bool PushTexts(iDDE& element, Arguments values) {
  // In DICOM '=' parts the component groups of one person's name, while a backslash parts separate
  // values.
  if (element.VR() == "PN") element.As<TanCharArray>()->SetDelimiter('=');
  return std::ranges::all_of(values, [&](const DDEArgument& value) {
    const auto text = AsText(value);
    return text && element.PushText(*text);
  });
}

// `values` isn't empty.
bool Fill(iDDE& element, Arguments values) {
  TanValueBuffer& buffer = *element.AsBuffer();
  switch (buffer.kind()) {
    case ValueKind::kTexts:
      return PushTexts(element, values);
    case ValueKind::kText: {
      // Only the first value counts here, as this kind holds a single text; further ones are
      // ignored.
      const auto text = AsText(values.front());
      return text && buffer.Assign(platform::AsBytes(*text));
    }
    case ValueKind::kUShort:
    case ValueKind::kShort:
      return PushNumbers<std::uint16_t>(buffer, values);
    case ValueKind::kULong:
    case ValueKind::kLong:
      return PushNumbers<std::uint32_t>(buffer, values);
    case ValueKind::kFloat:
      return PushNumbers<float>(buffer, values);
    case ValueKind::kDouble:
      return PushNumbers<double>(buffer, values);
    default: {
      // The remaining kinds take raw bytes, again from the first value alone. A number or a text
      // fails.
      const auto* bytes = std::get_if<platform::Bytes>(&values.front());
      return bytes && buffer.Assign(*bytes);
    }
  }
}

}  // namespace

std::unique_ptr<iDDE> TanDDEFactoryBasis::Read(Input& input) try {
  // The lambda looks the attribute up when the reader calls it, so it sees the target as it is at
  // that moment. A missing attribute compares unequal to 1 and counts as unsigned.
  ElementReader reader(input, kind_,
                       [this] { return FirstUShort(FindInTarget(tags::kPixelRepresentation)) == 1; });
  auto element = reader.Read();
  if (element) {
    LastErrorText.clear();
  } else {
    LastErrorText = reader.ErrorText();
  }
  return element;
} catch (const std::bad_alloc&) {
  // Without a text GetLastError answers null, so running out of memory can't show the message of
  // an earlier read.
  LastErrorText.clear();
  return nullptr;
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::MakeFromValues(TanTag tag, std::optional<TanVR> vr,
                                                         Arguments values) try {
  // The caller's VR counts only in explicit VR, and even there not for pixel data or for the group
  // of items and delimiters. In those cases the registry decides.
  if (!vr || !encoding_.explicit_vr || tag == tags::kPixelData || GroupOf(tag) == GroupOf(tags::kItem)) {
    vr = nuv_dicom_impl::TanDDERegistry().VR(tag);
  }
  if (tag == tags::kItem || *vr == "SQ") {
    // For a list the first value is no content but the flag for undefined length, and only its low
    // byte counts: 1 sets it, 0x100 doesn't. A first value of another type gives null.
    const auto* flag = values.empty() ? nullptr : std::get_if<std::int64_t>(&values.front());
    return flag || values.empty() ? MakeList(tag, *vr, flag && (*flag & 0xFF) != 0) : nullptr;
  }
  auto element = IsKnown(*vr) ? MakeElement(encoding_, tag, *vr) : nullptr;
  // No values is a valid request and leaves the element as it was made. Fill must not be called
  // then, because it looks at the first value.
  return element && (values.empty() || Fill(*element, values)) ? std::move(element) : nullptr;
} catch (const std::exception&) {
  platform::ReportSwallowed();
  return nullptr;  // a text that finds no memory throws too
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::MakeSequence(std::uint16_t group, std::uint16_t element,
                                                       bool undefined_length) {
  return MakeList(MakeTag(group, element), "SQ", undefined_length);
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::MakeItem(bool undefined_length) {
  return MakeList(tags::kItem, "no", undefined_length);
}

// Items and sequences share this path. Null comes back as well when the list was made but refuses
// an undefined length.
std::unique_ptr<iDDE> TanDDEFactoryBasis::MakeList(TanTag tag, TanVR vr, bool undefined_length) try {
  const ValueKind kind = tag == tags::kItem ? ValueKind::kItem : ValueKind::kSequence;
  auto list = MakeElement(TanDDEHeader::Make(encoding_, tag, vr), kind);
  return list && (!undefined_length || list->MakeLengthUndefined()) ? std::move(list) : nullptr;
} catch (const std::bad_alloc&) {
  return nullptr;
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::MakePixelDataFromFragments(
    TanVR vr, std::span<const platform::Bytes> fragments) {
  return JoinPixelData(vr, fragments);
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::MakePixelDataFromBuffer(TanVR vr, platform::Bytes bytes) {
  return JoinPixelData(vr, {&bytes, 1});
}

std::unique_ptr<iDDE> TanDDEFactoryBasis::JoinPixelData(TanVR vr,
                                                        std::span<const platform::Bytes> pieces) try {
  // Implicit VR has no place to state a VR, and the standard fixes OW for pixel data there, so the
  // caller's choice is overridden.
  if (!encoding_.explicit_vr) vr = "OW";
  auto element = vr == "OB" || vr == "OW" ? MakeElement(encoding_, tags::kPixelData, vr) : nullptr;
  std::uint64_t total = 0;
  // The sum is taken first so that the buffer is sized once. Pieces of 10 and 6 bytes then need
  // 16, and go to offsets 0 and 10.
  for (const platform::Bytes piece : pieces) total += piece.size();
  if (!element || !element->AsBuffer()->Resize(total)) return nullptr;
  std::uint64_t offset = 0;
  for (const platform::Bytes piece : pieces) {
    // The pieces are declared to be in the factory's own byte order, unlike decoded pixels, which
    // Decode hands over as little endian.
    element->AsBuffer()->Overwrite(offset, piece, encoding_.order);
    offset += piece.size();
  }
  return element;
} catch (const std::bad_alloc&) {
  return nullptr;
}

}  // namespace NUV_dicom
