/*
 * Turns an element into its encoded bytes and keeps the length in its header in step with its
 * value. Export to a buffer and to a stream both go through `Encode`, which hands the header and
 * then the value to a sink, piece by piece. When the value's length changes, the header is set
 * first, and then the owning set is told the element's old and new size.
 */
#include "element/element.h"

#include <cassert>
#include <ostream>
#include <vector>

#include "element/element_set.h"
#include "element/registry.h"
#include "element/value_buffer.h"

namespace NUV_dicom {

bool iDDE::MakeLengthUndefined() {
  assert(HoldsElements(value_->kind()));
  const TanTag tag = AsItem() ? tags::kItemDelimiter : tags::kSequenceDelimiter;
  auto delimiter = MakeElement({.tag = tag, .order = header_.order, .vr = "no"});
  if (!delimiter) return false;
  static_cast<TanDDESet*>(value_)->Replace(std::move(delimiter));
  // This comes last: if the list held nothing but a delimiter, `Replace` empties it for a moment,
  // and `OnValueLengthChanged` then puts a count in the header.
  header_.length = kUndefinedLength;
  return true;
}

std::string iDDE::LengthText() const { return IsUndefinedLength() ? "FFFFFFFFh" : std::to_string(Length()); }

std::string iDDE::Name() const {
  const nuv_dicom_impl::TanDDERegistry registry;
  return (registry.IsRetired(Tag()) ? "RETIRED - " : "") + std::string(registry.Name(Tag()));
}

void iDDE::ExportToBuffer(std::uint8_t* buffer) const {
  Encode([&](platform::Bytes bytes) { buffer = std::ranges::copy(bytes, buffer).out; });
}

void iDDE::WriteToStream(std::ostream& stream) const {
  Encode([&](platform::Bytes bytes) { stream.write(platform::AsChars(bytes).data(), std::ssize(bytes)); });
}

void iDDE::Encode(const ByteSink& sink) const {
  if (!IsUndefinedLength() && value_->Length() > kMaxValueLength) {
    throw std::length_error("DDE[" + TagText() + "] is too long for its header.");
  }
  const auto header = header_.Encode();
  sink({header.data(), HeaderSize()});
  if (header_.OutgrowsForm() && header_.order == std::endian::big) {
    // It goes out as "UN", and whoever reads that takes it for little endian.
    std::vector<std::uint8_t> little(value_->Length());
    // `VR()` is still the real one and gives the width to swap by: with 2, the bytes 12 34 go out
    // as 34 12.
    CopySwapped(AsBuffer()->Data(), little.data(), TraitsOf(VR()).width);
    sink(little);
  } else {
    value_->Encode(sink);
  }
}

void iDDE::Embed(TanValueBasis& value) {
  value_ = &value;
  value.element_ = this;
}

void iDDE::OnValueLengthChanged(std::uint64_t old_length) {
  const std::uint64_t before = HeaderSize() + old_length;
  // Only a list can do without a length, and only while it has room for its delimiter.
  const bool stays_undefined = IsUndefinedLength() && HoldsElements(value_->kind()) && value_->Length() != 0;
  // The header takes `kMaxValueLength` at most. `Encode` goes by the value's true length and so
  // still notices a longer one.
  if (!stays_undefined) header_.length = std::min<std::uint64_t>(value_->Length(), kMaxValueLength);
  if (set_) set_->NotifyLengthChange(before, EncodedLength());
}

}  // namespace NUV_dicom
