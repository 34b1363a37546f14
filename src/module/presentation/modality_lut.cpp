/*
 * Reads rescales and lookup tables into items of one type, maps stored values through them and
 * writes them back. An item holds a formula, a table or nothing, and the methods find out which by
 * asking for the pointer. Each writer answers true for an item without its own kind of content, so
 * both can go over the same set.
 */
#include "module/presentation/modality_lut.h"

#include "module/terms.h"

namespace ndl_impl {
namespace {

using ndl::ModalityLUTType;

constexpr TanTag kRescaleType = 0x0028'1054;
constexpr TanTag kModalityLUTType = 0x0028'3004;

constexpr Term<ModalityLUTType> kTypes[] = {{ModalityLUTType::kOpticalDensity, "OD"},
                                            {ModalityLUTType::kHounsfieldUnits, "HU"},
                                            {ModalityLUTType::kUnspecified, "US"}};

}  // namespace

// A slope of 1 with an intercept of -1024 turns 0 into -1024, so a negative number in either place
// counts. A table or an empty item answers false.
bool TanModalityObject::IsOutputSigned() const {
  const RescaleFormula* rescale = GetFormula();
  return rescale && (rescale->slope < 0 || rescale->intercept < 0);
}

double TanModalityObject::ValueOf(double stored) const {
  // A table is looked up by whole numbers, so the input loses its fraction here. A formula keeps
  // it: slope 0.5 makes 2.5 of 5.
  if (GetTable()) return GetTable()->GetValue(platform::Truncate(stored));
  return GetFormula() ? GetFormula()->slope * stored + GetFormula()->intercept : stored;
}

bool TanModalityObject::SetRescale(Type type, double slope, double intercept) {
  // The type goes in before the formula: 0 and 0 clear the item, its type included, and a type set
  // afterwards would stay behind.
  type_ = type;
  return SetFormula({slope, intercept});
}

void ReadModalityRescaleItems(const AttributeReader& data, Items<TanModalityObject>& items) {
  // Taken as it is, a slope of 0 would give every pixel the same grey.
  const double slope = data.Decimal(tags::kRescaleSlope).value_or(0);
  // A missing slope was turned into 0 above, so it ends here too.
  if (slope == 0) return;
  const ModalityLUTType type = CodeOf(kTypes, data.Text(kRescaleType)).value_or(ModalityLUTType::kNone);
  const RescaleFormula rescale(slope, data.Decimal(tags::kRescaleIntercept).value_or(0));
  AppendUnlessEmpty(items, TanModalityObject(type, rescale));
}

bool WriteModalityRescaleItems(AttributeWriter& target, const TanModalityObject& item) {
  const RescaleFormula* rescale = item.GetFormula();
  if (!rescale) return true;
  // An item without a type deletes the attribute, or an older type in the target would stay beside
  // the new numbers.
  return target.Put(tags::kRescaleIntercept, rescale->intercept) &&
         target.Put(tags::kRescaleSlope, rescale->slope) &&
         target.PutOrDelete(kRescaleType, TextOf(kTypes, item.GetModalityLUTType()));
}

void ReadModalityLUTSequenceItems(const AttributeReader& data, Items<TanModalityObject>& items) {
  // Unlike a rescale, a table with a missing or unknown type becomes unspecified.
  const auto type = CodeOf(kTypes, data.Text(kModalityLUTType)).value_or(ModalityLUTType::kUnspecified);
  if (auto table = ReadLUTSequenceItem(data))
    AppendUnlessEmpty(items, TanModalityObject(type, std::move(*table)));
}

bool WriteModalityLUTSequenceItems(AttributeWriter& target, const TanModalityObject& item) {
  if (!item.GetTable()) return true;
  const bool has_type = item.GetModalityLUTType() != ModalityLUTType::kNone;
  const auto type = has_type ? item.GetModalityLUTType() : ModalityLUTType::kUnspecified;
  return target.Put(kModalityLUTType, TextOf(kTypes, type)) && WriteLUTSequenceItem(target, *item.GetTable());
}

}  // namespace ndl_impl
