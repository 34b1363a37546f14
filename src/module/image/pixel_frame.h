#pragma once

#include <span>
#include <string>

#include "module/collection.h"
#include "module/image/pixel_fragment.h"

namespace ndl_impl {

// What pixel data is to its frames, and a frame to its fragments: the pieces of one stored object, in order.
// An index outside the list throws `std::out_of_range`. A reference is good until the list changes.
template <typename Piece>
class PixelDataList {
 public:
  bool IsEmpty() const { return pieces_.empty(); }
  bool IsVoid() const { return pieces_.empty(); }
  std::size_t Count() const { return pieces_.size(); }
  Piece& At(std::size_t index) { return pieces_[Checked(index)]; }
  const Piece& At(std::size_t index) const { return pieces_[Checked(index)]; }
  auto begin() const { return pieces_.begin(); }
  auto end() const { return pieces_.end(); }

  std::uint64_t GetOffset() const { return IsVoid() ? ndl::kNoOffset : pieces_.front().GetOffset(); }
  std::uint64_t GetSize() const {
    std::uint64_t size = 0;
    for (const Piece& piece : pieces_) size += piece.GetSize();
    return size;
  }
  bool IsLoaded() const { return !IsVoid() && std::ranges::all_of(pieces_, &Piece::IsLoaded); }

  // By which the file proxy knows the object; empty for one that was read from memory.
  const std::string& GetObjectName() const { return object_name_; }
  const std::string& GetTransferSyntaxUID() const { return transfer_syntax_uid_; }

  void Erase(std::int32_t index) {
    pieces_.erase(begin() + Checked(index == ndl::kAtEnd ? Count() - 1 : index));
  }
  void Clear() { pieces_.clear(); }
  // `Clear`, and no object name.
  void Reset() {
    Clear();
    object_name_.clear();
  }

 protected:
  PixelDataList() = default;
  PixelDataList(ndl::SampleType type, std::string_view object_name, std::string_view transfer_syntax_uid)
      : type_(type), object_name_(object_name), transfer_syntax_uid_(transfer_syntax_uid) {}

  void RequireObject() const {
    if (!type_) throw std::out_of_range("out-of-bounds");
  }
  Piece& Place(std::int32_t index, Piece piece) {
    return *pieces_.insert(begin() + InsertionPlace(index, Count()), std::move(piece));
  }

  std::optional<ndl::SampleType> type_;  // nothing while the list stands for no object
  std::string object_name_;
  std::string transfer_syntax_uid_;
  std::vector<Piece> pieces_;

 private:
  std::size_t Checked(std::size_t index) const {
    RequireObject();
    return ItemPlace(index, Count());
  }
};

// Where the bytes of one frame lie. A copy has nothing loaded. Loading changes a frame: one thread at a time.
class TanPixelDataFrameImpl : public PixelDataList<TanPixelDataFragmentImpl> {
 public:
  TanPixelDataFrameImpl(ndl::SampleType type, std::string_view object_name,
                        std::string_view transfer_syntax_uid)
      : PixelDataList(type, object_name, transfer_syntax_uid) {}
  TanPixelDataFrameImpl(const TanPixelDataFrameImpl& other);
  TanPixelDataFrameImpl(TanPixelDataFrameImpl&&) = default;
  TanPixelDataFrameImpl& operator=(const TanPixelDataFrameImpl& other);
  TanPixelDataFrameImpl& operator=(TanPixelDataFrameImpl&&) = default;

  void SetObjectName(std::string_view name) { object_name_ = name; }
  void SetTransferSyntaxUID(std::string_view uid) { transfer_syntax_uid_ = uid; }

  // A new fragment without a range, before `index` or `kAtEnd`.
  TanPixelDataFragmentImpl& Insert(std::int32_t index) {
    return Place(index, TanPixelDataFragmentImpl(*type_));
  }
  // Replaces the fragments. Without ranges: false and no change.
  bool SetLayout(std::span<const ndl::ByteRange> ranges);

  // Tries every fragment. True when there are some and all were read.
  bool Load();
  void Unload();
};

}  // namespace ndl_impl

namespace ndl {

using iPIXEL_DATA_FRAME = ndl_impl::TanPixelDataFrameImpl;
using iPIXEL_DATA_FRAGMENT_SET = ndl_impl::PixelDataList<iPIXEL_DATA_FRAGMENT>;

}  // namespace ndl
