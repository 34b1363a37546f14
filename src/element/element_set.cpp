/*
 * Keeps a list of owned elements and its encoded length, which is corrected by the difference at
 * each change and not added up anew. Searches by tag meet in `FirstNotBelow`, which halves the
 * list while `in_order_` holds and else walks it. Additions end in `InsertAt` and single removals
 * in `RemoveAt`, which also look after the cursor and the validity.
 */
#include "element/element_set.h"

#include <algorithm>
#include <stdexcept>

namespace NUV_dicom {

iDDE& TanDDESet::At(std::size_t index) {
  if (index >= elements_.size()) throw std::out_of_range("vector");
  return *elements_[index];
}

std::size_t TanDDESet::FirstNotBelow(std::size_t from, std::uint64_t tag) const {
  const auto below = [tag](const auto& element) { return element->Tag() < tag; };
  const auto begin = elements_.begin() + std::min(from, elements_.size());
  const auto found = in_order_ ? std::partition_point(begin, elements_.end(), below)
                               : std::find_if_not(begin, elements_.end(), below);
  return found - elements_.begin();
}

std::int64_t TanDDESet::Search(std::size_t from, TanTag tag) const {
  const std::int64_t index = FirstNotBelow(from, tag);
  return index < Count() && elements_[index]->Tag() == tag ? index : -1;
}

std::int64_t TanDDESet::FindIndexForward(TanTag tag) {
  const std::int64_t index = Search(std::max<std::int64_t>(cursor_, 0), tag);
  if (index >= 0) cursor_ = index;
  return index;
}

void TanDDESet::InsertAt(std::size_t index, std::unique_ptr<iDDE> element) {
  if (index > elements_.size()) throw std::out_of_range("vector");
  iDDE& added = **elements_.insert(elements_.begin() + index, std::move(element));
  added.set_ = this;
  cursor_ = index;
  // The neighbours are enough, as the rest was judged when it came. Only `Clear` sets the flag
  // again; removing the element that was out of place doesn't.
  if (index > 0 && elements_[index - 1]->Tag() > added.Tag()) in_order_ = false;
  if (index + 1 < elements_.size() && elements_[index + 1]->Tag() < added.Tag()) in_order_ = false;
  SetValid();
  if (!added.IsValid()) Invalidate("Some elements is not initialized-" + std::string(added.ErrorText()));
  NotifyLengthChange(0, added.EncodedLength());
}

void TanDDESet::Insert(std::unique_ptr<iDDE> element) {
  // Looks for the first tag above this one, so that equal tags keep the order in which they came.
  // In 64 bits the greatest tag plus 1 doesn't wrap to 0.
  const std::size_t index = FirstNotBelow(0, std::uint64_t{element->Tag()} + 1);
  InsertAt(index, std::move(element));
  if (!IsValid()) Invalidate("Some elements is not initialized.");
}

std::unique_ptr<iDDE> TanDDESet::RemoveAt(std::size_t index) {
  if (IsEmpty()) return nullptr;
  At(index).set_ = nullptr;
  std::unique_ptr<iDDE> removed = std::move(elements_[index]);
  elements_.erase(elements_.begin() + index);
  // The cursor keeps to its element when an earlier one goes: removing 1 turns 3 into 2. If its
  // own element goes, it steps back by one, but not below 0.
  if (IsEmpty()) {
    cursor_ = -1;
  } else if (cursor_ > 0 && cursor_ >= static_cast<std::int64_t>(index)) {
    --cursor_;
  }
  if (std::ranges::all_of(elements_, &iDDE::IsValid)) {
    SetValid();
  } else if (IsValid()) {
    Invalidate("");
  }
  NotifyLengthChange(removed->EncodedLength(), 0);
  return removed;
}

void TanDDESet::Delete(TanTag tag) {
  if (const std::int64_t index = IndexOf(tag); index >= 0) DeleteAt(index);
}

void TanDDESet::Replace(std::unique_ptr<iDDE> element) {
  // This removes only the first element with the tag. If there are two, the new one ends up behind
  // the one that is left.
  Delete(element->Tag());
  Insert(std::move(element));
}

void TanDDESet::Clear() {
  elements_.clear();
  syntax_kind_ = TransferSyntaxKind::kNone;
  in_order_ = true;
  cursor_ = -1;
  SetValid();
  SetLength(0);
}

void TanDDESet::Encode(const ByteSink& sink) const {
  for (const auto& element : elements_) element->Encode(sink);
}

}  // namespace NUV_dicom
