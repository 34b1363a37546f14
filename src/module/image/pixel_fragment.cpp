/*
 * Reads the bytes of one range through the DICOM file proxy and hands them out as little-endian
 * samples of one or two bytes. A fragment has samples only between Load and Unload; access to a
 * single one goes through Holding, which turns away unloaded fragments and bad indices before the
 * values make their own check.
 */
#include "module/image/pixel_fragment.h"

#include <stdexcept>

#include "file/file_proxy.h"

namespace ndl_impl {
namespace {

using Values = TanPixelDataValuesImpl;
using Fragment = TanPixelDataFragmentImpl;

constexpr std::size_t kTailSize = 8;
// A length is only what the file claims. Beyond this one, memory isn't spent before the claim is checked.
constexpr std::uint32_t kTrustedLength = 16 << 20;

bool ReadRange(std::string_view object_name, std::uint64_t offset, platform::MutableBytes bytes) {
  return NUV_dicom::GetDICOMFileObjectProxy()->ReadRange(object_name, offset, bytes) == NUV_dicom::kProxyOk;
}

auto& Holding(auto& values, std::size_t index) {
  if (!values || index >= values->GetCount() + kTailSize / values->GetSampleSize())
    throw std::out_of_range("out-of-bounds");
  return *values;
}

}  // namespace

bool ObjectReaches(std::string_view object_name, std::uint64_t offset) {
  std::uint8_t byte[1];
  return ReadRange(object_name, offset, byte);
}

// Without bytes there is no zero tail either, so Place refuses every index.
Values::TanPixelDataValuesImpl(ndl::SampleType type, std::size_t byte_count)
    : type_(type), byte_count_(byte_count), bytes_(byte_count == 0 ? 0 : byte_count + kTailSize) {}

Values::TanPixelDataValuesImpl(ndl::SampleType type, platform::Bytes bytes) : Values(type, bytes.size()) {
  std::ranges::copy(bytes, bytes_.begin());
}

std::int32_t Values::GetMin() const { return Extreme(/*highest=*/false); }
std::int32_t Values::GetMax() const { return Extreme(/*highest=*/true); }

std::int32_t Values::GetValue(std::size_t index) const {
  const std::uint8_t* at = &bytes_[Place(index)];
  if (type_.size == 1) return type_.is_signed ? platform::Load<std::int8_t>(at) : *at;
  return type_.is_signed ? platform::Load<std::int16_t>(at) : platform::Load<std::uint16_t>(at);
}

void Values::SetValue(std::size_t index, std::int32_t value) {
  // Takes the low bytes, on a little-endian machine: 0x10003 leaves 3.
  std::memcpy(&bytes_[Place(index)], &value, type_.size);
}

std::size_t Values::Place(std::size_t index) const {
  // The tail counts: 5 bytes of two-byte samples make (5 + 8) / 2 = 6 places, 0 to 5.
  if (index >= bytes_.size() / type_.size) throw std::out_of_range("vector");
  return index * type_.size;
}

std::int32_t Values::Extreme(bool highest) const {
  // GetCount leaves out the zero tail, which could otherwise pull the extreme to 0.
  std::int32_t extreme = GetCount() > 0 ? GetValue(0) : 0;
  for (std::int64_t i = 1, count = GetCount(); i < count; ++i) {
    extreme = highest ? std::max(extreme, GetValue(i)) : std::min(extreme, GetValue(i));
  }
  return extreme;
}

bool Fragment::SetRange(ndl::ByteRange range) {
  if (range.length == 0) return false;
  // Loaded samples belong to the old range.
  Unload();
  range_ = range;
  return true;
}

void Fragment::Clear() {
  Unload();
  range_ = {.offset = ndl::kNoOffset};
}

bool Fragment::Load(std::string_view object_name) try {
  if (IsVoid()) return false;
  // Tries the last byte alone, so a false length of 0xFFFFFFFE is refused before a buffer of that
  // size is allocated.
  if (range_.length > kTrustedLength && !ObjectReaches(object_name, range_.offset + range_.length - 1))
    return false;
  // Filled apart from `values_`, so a failed read leaves the old samples in place; until the move
  // both are in memory.
  Values values(type_, range_.length);
  if (!ReadRange(object_name, range_.offset, values.GetData())) return false;
  values_ = std::move(values);
  return true;
} catch (const std::bad_alloc&) {
  return false;
}

std::int32_t Fragment::GetValue(std::size_t index) const { return Holding(values_, index).GetValue(index); }
void Fragment::SetValue(std::size_t index, std::int32_t value) {
  Holding(values_, index).SetValue(index, value);
}

}  // namespace ndl_impl
