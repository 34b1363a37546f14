// A stretch of pixel bytes in a stored object, and its samples while they are loaded.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/bytes.h"

namespace ndl {

struct ByteRange {
  std::uint64_t offset = 0;  // from the first byte of the object
  std::uint32_t length = 0;

  friend bool operator==(const ByteRange&, const ByteRange&) = default;
};

// The offset of what has no bytes.
inline constexpr std::uint64_t kNoOffset = 0xFFFFFFFF;

// As what bytes are read: little-endian samples of one or two of them.
struct SampleType {
  std::int32_t size = 1;
  bool is_signed = false;
};

}  // namespace ndl

namespace ndl_impl {

// Whether the named object has a byte at `offset`. It costs a read through the file proxy.
bool ObjectReaches(std::string_view object_name, std::uint64_t offset);

// Samples as they were stored. Eight bytes of zeros follow them, for readers that take several at a time.
class TanPixelDataValuesImpl {
 public:
  TanPixelDataValuesImpl(ndl::SampleType type, std::size_t byte_count);  // zeros
  TanPixelDataValuesImpl(ndl::SampleType type, platform::Bytes bytes);

  bool IsEmpty() const { return bytes_.empty(); }
  std::int32_t GetSampleSize() const { return type_.size; }
  std::int64_t GetCount() const { return GetData().size() / type_.size; }
  // Without the zeros.
  platform::Bytes GetData() const { return {bytes_.data(), byte_count_}; }
  platform::MutableBytes GetData() { return {bytes_.data(), byte_count_}; }
  // 0 without samples.
  std::int32_t GetMin() const;
  std::int32_t GetMax() const;
  // These reach the zeros too, and throw `std::out_of_range` behind them.
  std::int32_t GetValue(std::size_t index) const;
  void SetValue(std::size_t index, std::int32_t value);

 private:
  std::size_t Place(std::size_t index) const;
  std::int32_t Extreme(bool highest) const;

  ndl::SampleType type_;
  std::size_t byte_count_;
  std::vector<std::uint8_t> bytes_;
};

class TanPixelDataFragmentImpl {
 public:
  explicit TanPixelDataFragmentImpl(ndl::SampleType type) : type_(type) {}

  bool IsVoid() const { return range_.length == 0; }
  std::uint64_t GetOffset() const { return range_.offset; }
  // In bytes; while it is loaded, in those of whole samples.
  std::uint32_t GetSize() const { return values_ ? GetCount() * type_.size : range_.length; }
  // Unloads it. A length of 0 is refused.
  bool SetRange(ndl::ByteRange range);
  void Clear();

  bool IsLoaded() const { return values_.has_value(); }
  // Reads through the file proxy. After a failure it holds what it held before.
  bool Load(std::string_view object_name);
  void Unload() { values_.reset(); }

  // Those of the samples. While none are loaded they answer nothing or 0, and the last two throw.
  bool IsEmpty() const { return !values_; }
  std::int32_t GetSampleSize() const { return values_ ? type_.size : 0; }
  std::int64_t GetCount() const { return values_ ? values_->GetCount() : 0; }
  platform::Bytes GetData() const { return values_ ? values_->GetData() : platform::Bytes(); }
  platform::MutableBytes GetData() { return values_ ? values_->GetData() : platform::MutableBytes(); }
  std::int32_t GetMin() const { return values_ ? values_->GetMin() : 0; }
  std::int32_t GetMax() const { return values_ ? values_->GetMax() : 0; }
  std::int32_t GetValue(std::size_t index) const;
  void SetValue(std::size_t index, std::int32_t value);

 private:
  ndl::SampleType type_;
  ndl::ByteRange range_;
  std::optional<TanPixelDataValuesImpl> values_;
};

}  // namespace ndl_impl

namespace ndl {

using iPIXEL_DATA_VALUES = ndl_impl::TanPixelDataValuesImpl;
using iPIXEL_DATA_FRAGMENT = ndl_impl::TanPixelDataFragmentImpl;

}  // namespace ndl
