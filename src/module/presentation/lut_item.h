// What the modality, VOI and presentation LUT items have in common: each holds a table, a formula or nothing.
#pragma once

#include <cmath>
#include <variant>

#include "module/module.h"
#include "module/presentation/lut_attributes.h"

namespace ndl {

enum class LUTKind : std::uint8_t {
  kNone = 0,
  kTable = 1,
  kRescale = 2,  // of a modality LUT
  kShape = 2,    // of a presentation LUT
  kLinearWindow = 2,
  kSigmoidWindow = 3,
};

}  // namespace ndl

namespace ndl_impl {

// A formula answers what a table does. These are the answers of one that has nothing else to say.
struct LUTFormula {
  std::int32_t GetCount() const { return -1; }
  std::int32_t GetBytesPerEntry() const { return -1; }
  double GetFirstMapped() const { return 0; }
  double GetLastMapped() const { return 0; }
  std::u16string_view GetExplanation() const { return {}; }
  void SetExplanation(std::u16string_view) {}

  // Formulas compute in extended precision.
  static std::int32_t Truncate(long double value) { return platform::Truncate(std::trunc(value)); }

  friend bool operator==(const LUTFormula&, const LUTFormula&) = default;
};

// An item that holds nothing is empty, and answers 0, null or no text.
template <typename Item, std::derived_from<LUTFormula> Formula>
class LUTItem : public ModuleItem<Item> {
 public:
  LUTItem() = default;
  explicit LUTItem(TanLUTData table) : form_(std::move(table)) {}
  explicit LUTItem(Formula formula) : form_(std::move(formula)) {}
  template <typename Entry>
  LUTItem(std::span<const Entry> entries, std::int32_t first, std::u16string_view explanation)
      : LUTItem(TanLUTData({entries, first}, explanation)) {}

  bool IsEmpty() const {
    return !Ask<bool>([](auto& form) { return !form.IsEmpty(); });
  }
  ndl::LUTKind GetKind() const {
    if (GetFormula()) return GetFormula()->GetKind();
    return GetTable() ? ndl::LUTKind::kTable : ndl::LUTKind::kNone;
  }
  // Null when it holds something else.
  const TanLUTData* GetTable() const { return std::get_if<TanLUTData>(&form_); }
  const Formula* GetFormula() const { return std::get_if<Formula>(&form_); }
  const void* GetEntries() const { return GetTable() ? GetTable()->GetEntries() : nullptr; }

  std::int32_t GetValue(std::int32_t input) const {
    return Ask<std::int32_t>([&](auto& form) { return form.GetValue(input); });
  }
  std::int32_t GetCount() const {
    return Ask<std::int32_t>([](auto& form) { return form.GetCount(); });
  }
  std::int32_t GetBytesPerEntry() const {
    return Ask<std::int32_t>([](auto& form) { return form.GetBytesPerEntry(); });
  }
  double GetFirstMapped() const {
    return Ask<double>([](auto& form) { return form.GetFirstMapped(); });
  }
  double GetLastMapped() const {
    return Ask<double>([](auto& form) { return form.GetLastMapped(); });
  }
  // A formula answers with the two above.
  double GetMinValue() const { return GetTable() ? GetTable()->GetMinValue() : GetFirstMapped(); }
  double GetMaxValue() const { return GetTable() ? GetTable()->GetMaxValue() : GetLastMapped(); }

  std::u16string_view GetExplanation() const {
    return Ask<std::u16string_view>([](auto& form) -> std::u16string_view { return form.GetExplanation(); });
  }
  Item& SetExplanation(std::u16string_view explanation) {
    if (auto* table = std::get_if<TanLUTData>(&form_)) table->SetExplanation(explanation);
    if (auto* formula = std::get_if<Formula>(&form_)) formula->SetExplanation(explanation);
    return static_cast<Item&>(*this);
  }

  // Without entries: false, and the item stays as it is.
  bool SetTable8(std::span<const std::uint8_t> entries, std::int32_t first,
                 std::u16string_view explanation = {}) {
    return this->Update(entries, first, explanation);
  }
  bool SetTable16(std::span<const std::uint16_t> entries, std::int32_t first,
                  std::u16string_view explanation = {}) {
    return this->Update(entries, first, explanation);
  }

  bool Equals(const Item& other) const { return form_ == other.form_; }

 protected:
  // An empty one gives false, and leaves the item with nothing.
  bool SetFormula(Formula formula) {
    form_ = std::move(formula);
    if (IsEmpty()) this->Clear();
    return !IsEmpty();
  }

 private:
  template <typename Answer>
  Answer Ask(auto question) const {
    if (GetTable()) return question(*GetTable());
    return GetFormula() ? question(*GetFormula()) : Answer();
  }

  std::variant<std::monostate, TanLUTData, Formula> form_;
};

template <typename Item>
struct LUTItemFactory : ItemFactory<Item> {
  static auto CreateTable8(std::span<const std::uint8_t> entries, std::int32_t first,
                           std::u16string_view explanation = {}) {
    return ItemFactory<Item>::Create(entries, first, explanation);
  }
  static auto CreateTable16(std::span<const std::uint16_t> entries, std::int32_t first,
                            std::u16string_view explanation = {}) {
    return ItemFactory<Item>::Create(entries, first, explanation);
  }
};

// For a sequence whose items hold a table and no more. The writer passes over a formula.
template <typename Item>
void ReadTableItem(const AttributeReader& data, Items<Item>& items) {
  if (auto table = ReadLUTSequenceItem(data)) AppendUnlessEmpty(items, Item(std::move(*table)));
}

template <typename Item>
bool WriteTableItem(AttributeWriter& target, const Item& item) {
  return !item.GetTable() || WriteLUTSequenceItem(target, *item.GetTable());
}

}  // namespace ndl_impl
