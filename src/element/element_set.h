// Lists of elements: data sets, items and sequences.
#pragma once

#include <memory>
#include <vector>

#include "element/element.h"

namespace NUV_dicom {

// Owns its elements, normally in tag order, and knows their encoded length at any time.
// Positions outside the list throw `std::out_of_range`.
class TanDDESet : public TanValueBasis {
 public:
  std::int64_t Count() const final { return std::ssize(elements_); }
  bool IsEmpty() const { return elements_.empty(); }
  std::uint64_t GetEncodedLength() const { return Length(); }
  // `kNone` for every list but a whole data set.
  TransferSyntaxKind GetTransferSyntaxKind() const { return syntax_kind_; }

  iDDE& At(std::size_t index);
  const iDDE& At(std::size_t index) const { return const_cast<TanDDESet*>(this)->At(index); }
  const iDDE* Last() const { return IsEmpty() ? nullptr : elements_.back().get(); }

  // For `for (const iDDE& element : set)`.
  struct Iterator {
    const iDDE& operator*() const { return **at; }
    void operator++() { ++at; }
    bool operator==(const Iterator&) const = default;

    const std::unique_ptr<iDDE>* at;
  };
  Iterator begin() const { return {elements_.data()}; }
  Iterator end() const { return {elements_.data() + elements_.size()}; }

  // The first element with the tag; null or -1 without one. A search ends at the first greater tag, so an
  // element that was put out of order isn't found.
  iDDE* Find(TanTag tag) { return Pointer(IndexOf(tag)); }
  const iDDE* Find(TanTag tag) const { return Pointer(IndexOf(tag)); }
  std::int64_t IndexOf(TanTag tag) const { return Search(0, tag); }

  // The same from the cursor on, which moves to what is found.
  iDDE* FindForward(TanTag tag) { return Pointer(FindIndexForward(tag)); }
  std::int64_t FindIndexForward(TanTag tag);
  // On the element that was added or found last; -1 in an empty list.
  std::int64_t cursor() const { return cursor_; }
  void set_cursor(std::int64_t index) { cursor_ = index; }

  // After an addition the list is as valid as the element added; after a removal, as all that remain.
  void Append(std::unique_ptr<iDDE> element) { InsertAt(elements_.size(), std::move(element)); }
  void InsertAt(std::size_t index, std::unique_ptr<iDDE> element);
  void Insert(std::unique_ptr<iDDE> element);         // in tag order, behind those with the same tag
  std::unique_ptr<iDDE> RemoveAt(std::size_t index);  // null from an empty list
  void DeleteAt(std::size_t index) { RemoveAt(index); }
  void Delete(TanTag tag);
  void Replace(std::unique_ptr<iDDE> element);  // `Delete` of its tag, then `Insert`
  void Clear();

  void Encode(const ByteSink& sink) const final;

 protected:
  explicit TanDDESet(ValueKind kind) : TanValueBasis(kind) {}

  TransferSyntaxKind syntax_kind_ = TransferSyntaxKind::kNone;

 private:
  friend class iDDE;

  void NotifyLengthChange(std::uint64_t before, std::uint64_t after) { SetLength(Length() - before + after); }
  iDDE* Pointer(std::int64_t index) const { return index < 0 ? nullptr : elements_[index].get(); }
  std::size_t FirstNotBelow(std::size_t from, std::uint64_t tag) const;
  std::int64_t Search(std::size_t from, TanTag tag) const;

  bool in_order_ = true;  // then searches may halve
  std::int64_t cursor_ = -1;
  std::vector<std::unique_ptr<iDDE>> elements_;
};

// The elements of an item. With an undefined length the last of them is the item delimiter.
class TanDDEItemValue : public TanDDESet {
 public:
  static constexpr ValueKind kKind = ValueKind::kItem;
  TanDDEItemValue() : TanDDESet(kKind) {}
};

// The items of a sequence. With an undefined length the sequence delimiter follows them.
class TanDDESequenceValue : public TanDDESet {
 public:
  static constexpr ValueKind kKind = ValueKind::kSequence;
  TanDDESequenceValue() : TanDDESet(kKind) {}
};

// The two views borrow their list. They take null for an empty one: `AsItem` and `AsSequence` answer null for
// an attribute that a file has given another VR.

// An item or a data set without the delimiter.
class TanTags {
 public:
  explicit TanTags(const TanDDESet* set) : set_(set) {}

  std::int64_t Count() const { return set_ ? set_->Count() - (Find(tags::kItemDelimiter) ? 1 : 0) : 0; }
  bool IsEmpty() const { return Count() == 0; }
  const iDDE* Find(TanTag tag) const { return set_ ? set_->Find(tag) : nullptr; }

 private:
  const TanDDESet* set_;
};

// A sequence without the delimiter. Its items are as constant as the sequence is.
template <typename Sequence>
class TanItems {
 public:
  explicit TanItems(Sequence* sequence) : sequence_(sequence) {}

  std::int64_t Count() const {
    return sequence_ ? sequence_->Count() - (sequence_->Find(tags::kSequenceDelimiter) ? 1 : 0) : 0;
  }
  bool IsEmpty() const { return Count() == 0; }
  // Null for an element that is no item.
  auto* Item(std::size_t index) const { return sequence_ ? sequence_->At(index).AsItem() : nullptr; }

 private:
  Sequence* sequence_;
};

}  // namespace NUV_dicom
