// What the graphics and the texts of an annotation have in common.
#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>
#include <vector>

#include "module/collection.h"
#include "module/terms.h"

namespace ndl {

// Coordinates are image pixels, or fractions of the displayed area.
enum class AnnotationUnits : std::uint8_t { kUnset, kPixel, kDisplay };

}  // namespace ndl

namespace ndl_impl {

inline constexpr Term<ndl::AnnotationUnits> kAnnotationUnits[] = {
    {ndl::AnnotationUnits::kPixel, "PIXEL"}, {ndl::AnnotationUnits::kDisplay, "DISPLAY"}};

inline ndl::AnnotationUnits ReadAnnotationUnits(std::string_view text) {
  return CodeOf(kAnnotationUnits, text).value_or(ndl::AnnotationUnits::kUnset);
}
inline std::string_view AnnotationUnitsText(ndl::AnnotationUnits units) {
  return TextOf(kAnnotationUnits, units);
}

// Objects or points, held by value. The index `kAtEnd` names the last; for an index outside the list `Find`
// answers null and the others throw `std::out_of_range`.
template <typename Member>
class AnnotationList {
 public:
  AnnotationList() = default;
  explicit AnnotationList(std::span<const Member> members) : members_(members.begin(), members.end()) {}

  bool IsEmpty() const { return members_.empty(); }
  std::int32_t Count() const { return static_cast<std::int32_t>(members_.size()); }
  Member& At(std::int32_t index) { return members_[Checked(index, kNoSuchMember)]; }
  const Member& At(std::int32_t index) const { return members_[Checked(index, kNoSuchMember)]; }
  Member* Find(std::int32_t index) { return Has(index) ? &At(index) : nullptr; }
  const Member* Find(std::int32_t index) const { return Has(index) ? &At(index) : nullptr; }
  auto begin() const { return members_.begin(); }
  auto end() const { return members_.end(); }

  // Before `position`, or behind the last for `kAtEnd`. An empty object is taken too.
  Member& Insert(Member member, std::int32_t position) {
    try {
      return *members_.insert(begin() + InsertionPlace(position, members_.size()), std::move(member));
    } catch (const std::out_of_range&) {
      throw std::out_of_range(kNoSuchPlace);
    }
  }
  void Append(Member member) { members_.push_back(std::move(member)); }
  void Erase(std::int32_t index) { members_.erase(begin() + Checked(index, kNoSuchPlace)); }
  void Clear() { members_.clear(); }
  void Assign(const AnnotationList& other) { *this = other; }

 private:
  static constexpr char kNoSuchMember[] = "out-of-bouns";
  static constexpr char kNoSuchPlace[] = "out-of-bounds";

  std::size_t Place(std::int32_t index) const { return index == ndl::kAtEnd ? Count() - 1 : index; }
  bool Has(std::int32_t index) const { return Place(index) < members_.size(); }
  std::size_t Checked(std::int32_t index, const char* complaint) const {
    if (!Has(index)) throw std::out_of_range(complaint);
    return Place(index);
  }

  std::vector<Member> members_;
};

}  // namespace ndl_impl
