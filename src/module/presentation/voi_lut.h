// The VOI LUT module: which range of modality values is shown, and how.
#pragma once

#include <optional>

#include "module/presentation/lut_item.h"

namespace ndl_impl {

// A linear window only clamps its input to its edges. A sigmoid one maps it to the range of `sigmoid_bits`.
struct WindowFormula : LUTFormula {
  WindowFormula(double its_center, double its_width, std::u16string_view its_explanation,
                std::optional<std::int32_t> bits = {})
      : center(its_center), width(its_width), explanation(its_explanation), sigmoid_bits(bits) {}

  ndl::LUTKind GetKind() const {
    return sigmoid_bits ? ndl::LUTKind::kSigmoidWindow : ndl::LUTKind::kLinearWindow;
  }
  bool IsEmpty() const { return width <= 0; }
  std::int32_t GetValue(std::int32_t input) const;
  std::int32_t GetCount() const { return Truncate(width); }
  double GetFirstMapped() const { return center - width / 2; }
  double GetLastMapped() const { return center + width / 2; }
  std::u16string_view GetExplanation() const { return explanation; }
  void SetExplanation(std::u16string_view text) { explanation = text; }

  bool operator==(const WindowFormula& other) const;  // whatever the number of bits

  double center;
  double width;
  std::u16string explanation;
  std::optional<std::int32_t> sigmoid_bits;
};

// A window or a table.
class TanVOIObject : public LUTItem<TanVOIObject, WindowFormula> {
 public:
  using LUTItem::LUTItem;

  bool SetLinearWindow(double center, double width, std::u16string_view explanation = {}) {
    return SetFormula({center, width, explanation});
  }
  bool SetSigmoidWindow(std::int32_t bits_stored, double center, double width,
                        std::u16string_view explanation = {}) {
    return SetFormula({center, width, explanation, bits_stored});
  }
};

}  // namespace ndl_impl

namespace ndl {

using iDICOM_VOI_LUT = ndl_impl::TanVOIObject;
using VOILUTSet = DICOM_OBJECT_MODULE_SET_INTERFACE<iDICOM_VOI_LUT>;

struct TanVOILUTFactory : ndl_impl::LUTItemFactory<iDICOM_VOI_LUT> {
  static auto CreateLinearWindow(double center, double width, std::u16string_view explanation = {}) {
    return Create(ndl_impl::WindowFormula(center, width, explanation));
  }
  static auto CreateSigmoidWindow(std::int32_t bits_stored, double center, double width,
                                  std::u16string_view explanation = {}) {
    return Create(ndl_impl::WindowFormula(center, width, explanation, bits_stored));
  }
};

}  // namespace ndl

namespace ndl_impl {

// One item for each pair of a centre and a width.
void ReadWindowItems(const AttributeReader& data, Items<TanVOIObject>& items);
inline constexpr auto ReadVOILUTSequenceItems = ReadTableItem<TanVOIObject>;
inline constexpr auto WriteVOILUTSequenceItems = WriteTableItem<TanVOIObject>;

// All windows share their attributes. Saved ones follow those that are there, and the first decides whether
// all are sigmoid.
struct WindowSource {
  static void ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject&, auto& items) {
    ReadFromIOD(data, tags::kWindowCenter, items, ReadWindowItems);
  }
  static bool WriteItems(AttributeWriter& target, const ndl::VOILUTSet& set);
};

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kVOILUT>
    : BothSources<WindowSource, TanDICOMObjectModuleSetFromSQ<tags::kVOILUTSequence, ReadVOILUTSequenceItems,
                                                              WriteVOILUTSequenceItems>> {
  using Factory = ndl::TanVOILUTFactory;
  static constexpr char kTagText[] = "DICOM-VOI-LUT-MODULE";
};

}  // namespace ndl_impl
