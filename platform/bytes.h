// Numbers in raw bytes, and the cursor through which outside input is read.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>
#include <string_view>

namespace platform {

static_assert(std::endian::native == std::endian::little);

using Bytes = std::span<const std::uint8_t>;
using MutableBytes = std::span<std::uint8_t>;

inline Bytes AsBytes(std::string_view text) {
  return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view AsChars(Bytes bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// The bytes of a record, and of a row of them, as they lie in memory.
template <typename Record>
requires std::is_trivially_copyable_v<Record> Bytes BytesOf(const Record& record) {
  return {reinterpret_cast<const std::uint8_t*>(&record), sizeof record};
}
template <typename Row>
Bytes BytesOfAll(const Row& row) {
  return {reinterpret_cast<const std::uint8_t*>(std::data(row)), std::span(row).size_bytes()};
}

// Whether `count` things from `first` on lie inside `total`. No sum is formed, so none can overflow.
constexpr bool Fits(std::uint64_t first, std::uint64_t count, std::uint64_t total) {
  return first <= total && count <= total - first;
}

// The number that stands at `at`, which needs no alignment.
template <typename T>
T Load(const std::uint8_t* at, std::endian order = std::endian::little) {
  std::array<std::uint8_t, sizeof(T)> bytes;
  std::memcpy(bytes.data(), at, sizeof(T));
  if (order == std::endian::big) std::ranges::reverse(bytes);
  return std::bit_cast<T>(bytes);
}

template <typename T>
void Store(T number, std::uint8_t* at, std::endian order = std::endian::little) {
  auto bytes = std::bit_cast<std::array<std::uint8_t, sizeof(T)>>(number);
  if (order == std::endian::big) std::ranges::reverse(bytes);
  std::memcpy(at, bytes.data(), sizeof(T));
}

// Walks through borrowed bytes. A read that would cross the end answers nothing and doesn't move.
class ByteCursor {
 public:
  explicit ByteCursor(Bytes bytes) : rest_(bytes) {}

  Bytes rest() const { return rest_; }

  std::optional<Bytes> Take(std::uint64_t count) {
    if (count > rest_.size()) return std::nullopt;
    const Bytes taken = rest_.first(count);
    rest_ = rest_.subspan(count);
    return taken;
  }

  template <typename T>
  std::optional<T> Read(std::endian order = std::endian::little) {
    const auto bytes = Take(sizeof(T));
    return bytes ? std::optional(Load<T>(bytes->data(), order)) : std::nullopt;
  }

 private:
  Bytes rest_;
};

// The text up to the next zero byte, which is taken too. Nothing when no zero byte is left.
inline std::optional<std::string_view> ReadCStringFromBuffer(ByteCursor& cursor) {
  const std::string_view rest = AsChars(cursor.rest());
  const std::size_t length = rest.find('\0');
  if (length == rest.npos) return std::nullopt;
  cursor.Take(length + 1);
  return rest.substr(0, length);
}

}  // namespace platform
