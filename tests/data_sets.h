// Data sets that a test spells out, and the module sets that are read from them and saved into them.
#pragma once

#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "dataset/factories.h"
#include "file/dicom_file.h"
#include "module/module.h"
#include "tests/dump.h"
#include "tests/wire.h"

// Values are one text, whatever the VR: {kRows, "64"}, {kLUTDescriptor, "4\\-16\\8", "SS"}. Those of OW are
// words, those of OB and UN the characters themselves.
struct Attribute {
  Attribute(NUV_dicom::TanTag its_tag, std::string its_values = "",
            std::optional<NUV_dicom::TanVR> its_vr = {})
      : tag(its_tag), values(std::move(its_values)), vr(its_vr) {}

  NUV_dicom::TanTag tag;
  std::string values;
  std::optional<NUV_dicom::TanVR> vr;  // else the registry's
  std::optional<std::vector<std::vector<Attribute>>> items;
};
using Attributes = std::vector<Attribute>;

inline Attribute Sequence(NUV_dicom::TanTag tag, std::vector<Attributes> items) {
  Attribute sequence(tag);
  sequence.items = std::move(items);
  return sequence;
}

// Of two attributes with one tag, the later holds.
inline Attributes operator+(Attributes attributes, const Attributes& more) {
  attributes.insert(attributes.end(), more.begin(), more.end());
  return attributes;
}

inline Attributes Without(Attributes attributes, NUV_dicom::TanTag tag) {
  std::erase_if(attributes, [&](const Attribute& attribute) { return attribute.tag == tag; });
  return attributes;
}

inline std::unique_ptr<NUV_dicom::iDDE> MakeAttribute(NUV_dicom::iDDEFactory& factory,
                                                      const Attribute& attribute) {
  using namespace NUV_dicom;
  if (attribute.items) {
    auto sequence = factory.MakeSequence(GroupOf(attribute.tag), ElementOf(attribute.tag), false);
    for (const Attributes& members : *attribute.items) {
      auto item = factory.MakeItem(false);
      for (const Attribute& member : members) item->AsItem()->Replace(MakeAttribute(factory, member));
      sequence->AsSequence()->Append(std::move(item));
    }
    return sequence;
  }
  auto element = factory.MakeFromValues(attribute.tag, attribute.vr, {});
  if (!element || !element->AsBuffer()) throw std::invalid_argument(FormatTagText(attribute.tag));
  if (const ValueKind kind = element->AsBuffer()->kind(); !HoldsNumbers(kind) && kind != ValueKind::kWords) {
    element->SetText(attribute.values);
    // A reader finds out what it may be.
    return element->VR() == "UN" ? factory.MakeFromRecord(Encoded(*element)) : std::move(element);
  }
  std::istringstream values(attribute.values);
  for (std::string text; std::getline(values, text, '\\');) {
    const double number = std::stod(text);
    const auto whole = platform::Truncate<std::int64_t>(number);
    element->PushUShort(whole) || element->PushShort(whole) || element->PushULong(whole) ||
        element->PushFloat(number) || element->PushDouble(number);
  }
  return element;
}

inline NUV_dicom::TanDicomFileObject FileWith(
    const Attributes& attributes,
    NUV_dicom::TransferSyntaxKind kind = NUV_dicom::TransferSyntaxKind::kExplicitLittle) {
  const NUV_dicom::TanDDEFactory factory(kind);
  NUV_dicom::TanDicomFileObject file;
  file.GetContent().SetTransferSyntaxKind(kind);
  for (const Attribute& attribute : attributes)
    file.GetContent().Replace(MakeAttribute(*factory.Get(), attribute));
  return file;
}

template <ndl::ModuleNumber N>
auto Loaded(const Attributes& attributes) {
  return ndl::TanDICOMObjectModuleFactory<N>::Create(FileWith(attributes));
}

// Both are a `Dump`. That of a save which fails begins with "failed\n".
inline std::string Dumped(const Attributes& attributes) { return Dump(FileWith(attributes).GetContent()); }
inline std::string Saved(const ndl::iDICOM_OBJECT_MODULE_SET_GENERAL& set, const Attributes& into = {}) {
  NUV_dicom::TanDicomFileObject file = FileWith(into);
  const bool saved = set.Save(file.GetContent());
  return (saved ? "" : "failed\n") + Dump(file.GetContent());
}
