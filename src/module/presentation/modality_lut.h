// The Modality LUT module: how stored values become those of the modality, such as Hounsfield units.
#pragma once

#include "module/presentation/lut_item.h"

namespace ndl {

enum class ModalityLUTType : std::uint8_t { kNone, kOpticalDensity, kHounsfieldUnits, kUnspecified };

}  // namespace ndl

namespace ndl_impl {

struct RescaleFormula : LUTFormula {
  RescaleFormula(double its_slope, double its_intercept) : slope(its_slope), intercept(its_intercept) {}

  ndl::LUTKind GetKind() const { return ndl::LUTKind::kRescale; }
  bool IsEmpty() const { return slope == 0 && intercept == 0; }
  std::int32_t GetValue(long double input) const { return Truncate(input * slope + intercept); }
  double GetFirstMapped() const { return slope; }
  double GetLastMapped() const { return intercept; }

  friend bool operator==(const RescaleFormula&, const RescaleFormula&) = default;

  double slope;
  double intercept;
};

// A rescale or a table. `Equals` leaves the type out.
class TanModalityObject : public LUTItem<TanModalityObject, RescaleFormula> {
 public:
  using Type = ndl::ModalityLUTType;

  TanModalityObject() = default;
  // `values` make a table or a rescale, as they do of any `LUTItem`.
  template <typename... Values>
  explicit TanModalityObject(Type type, Values&&... values)
      : LUTItem(std::forward<Values>(values)...), type_(type) {}

  Type GetModalityLUTType() const { return type_; }
  bool IsOutputSigned() const;
  // The modality's value of a stored one, with its fraction. An item that holds nothing changes none.
  double ValueOf(double stored) const;

  bool SetRescale(Type type, double slope, double intercept);
  bool SetTable8(Type type, std::span<const std::uint8_t> entries, std::int32_t first,
                 std::u16string_view explanation = {}) {
    return Update(type, entries, first, explanation);
  }
  bool SetTable16(Type type, std::span<const std::uint16_t> entries, std::int32_t first,
                  std::u16string_view explanation = {}) {
    return Update(type, entries, first, explanation);
  }

 private:
  Type type_ = Type::kNone;
};

}  // namespace ndl_impl

namespace ndl {

using iDICOM_MODALITY_LUT = ndl_impl::TanModalityObject;

struct TanModalityLUTFactory : ndl_impl::ItemFactory<iDICOM_MODALITY_LUT> {
  static auto CreateRescale(ModalityLUTType type, double slope, double intercept) {
    return Create(type, ndl_impl::RescaleFormula(slope, intercept));
  }
  static auto CreateTable8(ModalityLUTType type, std::span<const std::uint8_t> entries, std::int32_t first,
                           std::u16string_view explanation = {}) {
    return Create(type, entries, first, explanation);
  }
  static auto CreateTable16(ModalityLUTType type, std::span<const std::uint16_t> entries, std::int32_t first,
                            std::u16string_view explanation = {}) {
    return Create(type, entries, first, explanation);
  }
};

}  // namespace ndl

namespace ndl_impl {

// Each writer passes over the items of the other. The type only names a unit, and any will do.
void ReadModalityRescaleItems(const AttributeReader& data, Items<TanModalityObject>& items);
bool WriteModalityRescaleItems(AttributeWriter& target, const TanModalityObject& item);
void ReadModalityLUTSequenceItems(const AttributeReader& data, Items<TanModalityObject>& items);
bool WriteModalityLUTSequenceItems(AttributeWriter& target, const TanModalityObject& item);

// X-ray images may have an idle rescale beside their table, against the standard. The first item counts.
template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kModalityLUT>
    : BothSources<TanDICOMObjectModuleSetFromSQ<tags::kModalityLUTSequence, ReadModalityLUTSequenceItems,
                                                WriteModalityLUTSequenceItems>,
                  TanDICOMObjectModuleSetFromIOD<tags::kRescaleIntercept, ReadModalityRescaleItems,
                                                 WriteModalityRescaleItems>> {
  using Factory = ndl::TanModalityLUTFactory;
  static constexpr char kTagText[] = "DICOM-MODALUTY-LUT-MODULE";
};

}  // namespace ndl_impl
