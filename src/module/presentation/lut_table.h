// Lookup tables: entries of 8 or 16 bits for a run of input values.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <variant>
#include <vector>

namespace ndl_impl {

class TanLUTDataGeneral {
 public:
  using Bytes = std::vector<std::uint8_t>;
  using Words = std::vector<std::uint16_t>;
  static constexpr std::int32_t kByteBits = 8;
  static constexpr std::int32_t kWordBits = 16;

  // Entry 0 maps the input `first`.
  TanLUTDataGeneral(Bytes entries, std::int32_t first)
      : entries_(std::move(entries)), first_(first), output_bits_(kByteBits) {}
  TanLUTDataGeneral(Words entries, std::int32_t first, std::int32_t output_bits = kWordBits)
      : entries_(std::move(entries)), first_(first), output_bits_(output_bits) {}
  template <typename Entry>
  TanLUTDataGeneral(std::span<const Entry> entries, std::int32_t first)
      : TanLUTDataGeneral(std::vector<Entry>(entries.begin(), entries.end()), first) {}

  bool IsEmpty() const { return GetCount() == 0; }
  std::int32_t GetCount() const;
  std::int32_t GetFirstMapped() const { return first_; }
  std::int32_t GetLastMapped() const;
  std::int32_t GetBytesPerEntry() const { return GetBitsPerEntry() / kByteBits; }
  std::int32_t GetBitsPerEntry() const {
    return std::holds_alternative<Bytes>(entries_) ? kByteBits : kWordBits;
  }
  // How many of them the output has: for a table of 12 bits, the entry 4095 is the top of the range.
  std::int32_t GetOutputBits() const { return output_bits_; }

  // Side by side, for those who index them themselves.
  const void* GetEntries() const;
  // A copy with a word for each entry, whatever its width.
  Words GetWords() const;

  // An input outside the table takes the nearest entry. All three are 0 for an empty table.
  std::int32_t GetValue(std::int32_t input) const;
  std::int32_t GetMinValue() const;
  std::int32_t GetMaxValue() const;

  // Tables of different widths are never equal.
  bool Equals(const TanLUTDataGeneral& other) const { return *this == other; }
  // Throws `std::bad_cast`, and changes nothing, when `other` has the other width.
  void Assign(const TanLUTDataGeneral& other);

  friend bool operator==(const TanLUTDataGeneral& a, const TanLUTDataGeneral& b) {
    return a.first_ == b.first_ && a.entries_ == b.entries_;
  }

 private:
  std::variant<Bytes, Words> entries_;
  std::int32_t first_;
  std::int32_t output_bits_;
};

// A table of grey values, with the text that names it for the user.
class TanLUTData : public TanLUTDataGeneral {
 public:
  explicit TanLUTData(TanLUTDataGeneral table, std::u16string_view explanation = {})
      : TanLUTDataGeneral(std::move(table)), explanation_(explanation) {}

  const std::u16string& GetExplanation() const { return explanation_; }
  void SetExplanation(std::u16string_view explanation) { explanation_ = explanation; }

  bool Equals(const TanLUTData& other) const { return *this == other; }
  void Assign(const TanLUTData& other);
  void Assign(const TanLUTDataGeneral& other) { Assign(TanLUTData(other)); }

  friend bool operator==(const TanLUTData&, const TanLUTData&) = default;

 private:
  std::u16string explanation_;
};

using iLUT_DATA_GENERAL = TanLUTDataGeneral;
using iLUT_DATA = TanLUTData;

}  // namespace ndl_impl
