/*
 * Keeps the byte ranges of one frame as fragments and loads each of them under the frame's object
 * name. Copying rebuilds the fragments from their offsets and sizes.
 */
#include "module/image/pixel_frame.h"

namespace ndl_impl {

using Frame = TanPixelDataFrameImpl;

Frame::TanPixelDataFrameImpl(const Frame& other)
    : PixelDataList(*other.type_, other.object_name_, other.transfer_syntax_uid_) {
  for (const auto& fragment : other) Insert(ndl::kAtEnd).SetRange({fragment.GetOffset(), fragment.GetSize()});
}

// Without the check, assigning a frame to itself would lose its loaded samples.
Frame& Frame::operator=(const Frame& other) { return &other == this ? *this : *this = Frame(other); }

bool Frame::SetLayout(std::span<const ndl::ByteRange> ranges) {
  if (ranges.empty()) return false;
  Clear();
  for (const ndl::ByteRange& range : ranges) Insert(ndl::kAtEnd).SetRange(range);
  return true;
}

bool Frame::Load() {
  bool loaded = !IsVoid();
  for (auto& fragment : pieces_) loaded &= fragment.Load(object_name_);
  return loaded;
}

void Frame::Unload() {
  for (auto& fragment : pieces_) fragment.Unload();
}

}  // namespace ndl_impl
