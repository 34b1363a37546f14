#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "element/vr.h"
#include "platform/bytes.h"

namespace NUV_dicom {

class iDDE;

// Takes encoded bytes, piece after piece.
using ByteSink = std::function<void(platform::Bytes)>;

// What every value has: a length that it reports to the element around it, and a reason when it is invalid.
// Like elements and their sets, a value is used by one thread at a time.
class TanValueBasis {
 public:
  TanValueBasis(const TanValueBasis&) = delete;
  TanValueBasis& operator=(const TanValueBasis&) = delete;
  virtual ~TanValueBasis() = default;

  ValueKind kind() const { return kind_; }
  // In bytes, as it is encoded.
  std::uint64_t Length() const { return length_; }

  bool IsValid() const { return !failure_; }
  std::string_view ErrorText() const { return failure_ ? std::string_view(*failure_) : ""; }
  void Invalidate(std::string_view error_text) { failure_ = std::make_unique<std::string>(error_text); }

  // The answers of a class that has no such thing; see `TanValueInterface` for those that have.
  virtual std::int64_t Count() const { return -1; }
  virtual std::string Text() const { return ""; }
  virtual std::optional<std::string> TextAt(std::size_t) const { return std::nullopt; }
  virtual void SetText(std::string_view) {}

  virtual void Encode(const ByteSink&) const {}

 protected:
  explicit TanValueBasis(ValueKind kind) : kind_(kind) {}

  // The change climbs through every element and set around this value.
  void SetLength(std::uint64_t length);
  void SetValid() { failure_.reset(); }

 private:
  friend class iDDE;

  iDDE* element_ = nullptr;  // null for a data set
  std::unique_ptr<std::string> failure_;
  std::uint64_t length_ = 0;
  ValueKind kind_;
};

// The value of a delimiter.
class TanValueNull : public TanValueBasis {
 public:
  static constexpr ValueKind kKind = ValueKind::kNull;
  TanValueNull() : TanValueBasis(kKind) {}
};

}  // namespace NUV_dicom
