// The components of a mask. Their frames are counted from 1.
#pragma once

#include <algorithm>
#include <cstdint>

#include "module/item.h"

namespace ndl_impl {

// Holds both its ends.
class TanFrameRangeImpl : public ModuleItem<TanFrameRangeImpl> {
 public:
  // Starts empty through the defaults below, so two ranges that were never set compare equal.
  TanFrameRangeImpl() = default;
  // Takes the ends in either order: (9, 3) is kept as 3 to 9. An end of 0xFFFF is the largest
  // value there is, so it lands in `last_` and makes the whole range empty.
  TanFrameRangeImpl(std::uint16_t a, std::uint16_t b) : first_(std::min(a, b)), last_(std::max(a, b)) {}

  // One test is enough, as the constructor puts the larger end in `last_`.
  bool IsEmpty() const { return last_ == kUnset; }
  bool IsValid() const { return !IsEmpty(); }
  std::uint16_t GetFirstFrame() const { return first_; }
  std::uint16_t GetLastFrame() const { return last_; }
  // The subtraction is done in `int`, so it can't wrap: 5 to 8 gives 4, and 9 to 9 gives 1.
  std::int32_t GetFrameCount() const { return IsEmpty() ? 0 : last_ - first_ + 1; }

  // Both take an empty range too, and answer `IsValid`.
  bool Set(std::uint16_t a, std::uint16_t b) { return AssignAndReport({a, b}); }
  bool SetFrom(const TanFrameRangeImpl& other) { return AssignAndReport(other); }
  bool NotEquals(const TanFrameRangeImpl& other) const { return !Equals(other); }

  friend bool operator==(const TanFrameRangeImpl&, const TanFrameRangeImpl&) = default;

 private:
  // Frame 65535 can't be an end of a range because of this.
  static constexpr std::uint16_t kUnset = 0xFFFF;

  std::uint16_t first_ = kUnset;
  std::uint16_t last_ = kUnset;
};

class TanFrameNumberImpl : public ModuleItem<TanFrameNumberImpl> {
 public:
  bool IsEmpty() const { return number_ == 0; }
  std::uint16_t GetFrameNumber() const { return number_; }

  void SetFrameNumber(std::uint16_t number) { number_ = number; }
  // Setting 0 clears the number and answers false, since frames count from 1.
  bool Set(std::uint16_t number) { return (number_ = number) != 0; }
  bool NotEquals(const TanFrameNumberImpl& other) const { return !Equals(other); }

  friend bool operator==(const TanFrameNumberImpl&, const TanFrameNumberImpl&) = default;

 private:
  std::uint16_t number_ = 0;
};

// How far the mask is moved before it is subtracted, in pixels.
class TanSubPixelShiftImpl {
 public:
  TanSubPixelShiftImpl() = default;
  // The column comes first here, while the attribute in a file starts with the row: the mask test
  // loads 0.5\-1.25 and gets a row shift of 0.5.
  TanSubPixelShiftImpl(double column_shift, double row_shift) : column_(column_shift), row_(row_shift) {}

  bool HasShift() const { return column_ != 0 || row_ != 0; }
  double GetColumnShift() const { return column_; }
  double GetRowShift() const { return row_; }

  // Answers `HasShift`.
  bool Set(double column_shift, double row_shift) {
    *this = {column_shift, row_shift};
    // A shift of 0, 0 is stored all the same; false only tells that nothing will move.
    return HasShift();
  }
  bool Equals(const TanSubPixelShiftImpl& other) const { return *this == other; }
  bool NotEquals(const TanSubPixelShiftImpl& other) const { return !Equals(other); }

  friend bool operator==(const TanSubPixelShiftImpl&, const TanSubPixelShiftImpl&) = default;

 private:
  double column_ = 0;
  double row_ = 0;
};

}  // namespace ndl_impl

namespace ndl {

using iFRAME_RANGE = ndl_impl::TanFrameRangeImpl;
using iFRAME_NUMBER = ndl_impl::TanFrameNumberImpl;
using iSUB_PIXEL_SHIFT = ndl_impl::TanSubPixelShiftImpl;

}  // namespace ndl
