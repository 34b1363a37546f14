/*
 * Answers questions about a table whose entries are a vector of bytes or of words, by visiting
 * whichever it holds. Lookups clamp the input to the mapped run, and assignment keeps the width
 * that a table was made with.
 */
#include "module/presentation/lut_table.h"

#include <algorithm>
#include <typeinfo>

#include "platform/geometry.h"

namespace ndl_impl {

std::int32_t TanLUTDataGeneral::GetCount() const {
  return std::visit([](const auto& entries) { return static_cast<std::int32_t>(entries.size()); }, entries_);
}

std::int32_t TanLUTDataGeneral::GetLastMapped() const {
  // Added in 64 bits, then limited to 32: two entries from 2147483647 on end there instead of
  // overflowing. An empty table ends one before its first input.
  return platform::Saturate(std::int64_t{first_} + GetCount() - 1);
}

// The pointer goes stale when the table is assigned to or destroyed. `GetBitsPerEntry` tells how
// to read it.
const void* TanLUTDataGeneral::GetEntries() const {
  return std::visit([](const auto& entries) -> const void* { return entries.data(); }, entries_);
}

TanLUTDataGeneral::Words TanLUTDataGeneral::GetWords() const {
  return std::visit([](const auto& entries) { return Words(entries.begin(), entries.end()); }, entries_);
}

std::int32_t TanLUTDataGeneral::GetValue(std::int32_t input) const {
  // `std::clamp` needs bounds in order, and an empty table's last input lies below its first.
  if (IsEmpty()) return 0;
  // With 4 entries from -2 on, the input 5 is clamped to 1 and takes index 3.
  const std::size_t index = std::clamp(input, first_, GetLastMapped()) - first_;
  return std::visit([&](const auto& entries) -> std::int32_t { return entries[index]; }, entries_);
}

std::int32_t TanLUTDataGeneral::GetMinValue() const {
  if (IsEmpty()) return 0;
  return std::visit([](const auto& entries) -> std::int32_t { return std::ranges::min(entries); }, entries_);
}

std::int32_t TanLUTDataGeneral::GetMaxValue() const {
  if (IsEmpty()) return 0;
  return std::visit([](const auto& entries) -> std::int32_t { return std::ranges::max(entries); }, entries_);
}

void TanLUTDataGeneral::Assign(const TanLUTDataGeneral& other) {
  if (other.GetBitsPerEntry() != GetBitsPerEntry()) throw std::bad_cast();
  *this = other;
}

void TanLUTData::Assign(const TanLUTData& other) {
  // Goes first because it may throw, and the explanation must then stay as it was.
  TanLUTDataGeneral::Assign(other);
  explanation_ = other.explanation_;
}

}  // namespace ndl_impl
