#pragma once

#include <map>

#include "module/presentation/mask.h"

namespace ndl_impl {

// The frames whose mean is the mask of one frame, as indices from 0; -1 when the item has none for it.
class MaskFrameList {
 public:
  MaskFrameList(const ndl::iMASK& item, std::int32_t frame, std::int32_t frame_count)
      : item_(item), frame_(frame), frame_count_(frame_count) {}

  bool IsNone() const { return false; }
  std::int32_t Count() const { return FollowsFrame() ? 1 : item_.MaskFrameNumbers().Count(); }
  // Throws `std::out_of_range` outside a list of fixed frames.
  std::int32_t FrameAt(std::int32_t index) const {
    if (FollowsFrame()) return item_.GetMaskFrame(frame_, frame_count_);
    return item_.MaskFrameNumbers().At(index).GetFrameNumber() - 1;
  }
  std::int32_t Front() const { return FrameAt(0); }
  std::int32_t Back() const { return FrameAt(Count() - 1); }
  // How often each frame counts in the mean. A file may name one thousands of times.
  std::map<std::int32_t, std::uint32_t> Weights() const {
    std::map<std::int32_t, std::uint32_t> weights;
    for (std::int32_t i = 0; i < Count(); ++i) ++weights[FrameAt(i)];
    return weights;
  }

 private:
  bool FollowsFrame() const { return item_.GetMaskOperation() >= ndl::MaskOperation::kTID; }

  const ndl::iMASK& item_;
  std::int32_t frame_;
  std::int32_t frame_count_;
};

// Reads and writes the shift in the mask item itself, for all frames that use it.
class MaskShift {
 public:
  explicit MaskShift(ndl::iSUB_PIXEL_SHIFT& shift) : shift_(shift) {}

  bool IsZero() const { return !shift_.HasShift(); }
  double GetColumnShift() const { return shift_.GetColumnShift(); }
  double GetRowShift() const { return shift_.GetRowShift(); }

  // This one answers `IsZero`...
  bool Set(double column_shift, double row_shift) { return !shift_.Set(column_shift, row_shift); }
  // ...and these the opposite.
  bool SetColumnShift(double shift) { return shift_.Set(shift, GetRowShift()); }
  bool SetRowShift(double shift) { return shift_.Set(GetColumnShift(), shift); }

 private:
  ndl::iSUB_PIXEL_SHIFT& shift_;
};

// A mask item, which it borrows, as it applies to one frame among so many.
class TanDICOMPresentationStateMaskObject {
 public:
  TanDICOMPresentationStateMaskObject(ndl::iMASK& item, std::int32_t frame, std::int32_t frame_count)
      : item_(&item), frame_(frame), frame_count_(frame_count) {}

  bool IsNone() const { return false; }
  bool IsSubtractionEnabled() const {
    return item_->GetRecommendedViewingMode() == ndl::ViewingMode::kSubtracted;
  }
  std::int32_t ContrastFrameAveraging() const { return item_->GetContrastFrameAveraging(); }
  const std::u16string& GetExplanation() const { return item_->GetMaskOperationExplanation(); }
  MaskFrameList MaskFrames() const { return {*item_, frame_, frame_count_}; }
  MaskShift Shift() const { return MaskShift(item_->SubPixelShift()); }

  // The very same item, not an equal one.
  friend bool operator==(const TanDICOMPresentationStateMaskObject&,
                         const TanDICOMPresentationStateMaskObject&) = default;

 private:
  ndl::iMASK* item_;
  std::int32_t frame_;
  std::int32_t frame_count_;
};

}  // namespace ndl_impl

namespace ndl {

using iPRESENTATION_STATE_MASK_OPERATION = ndl_impl::TanDICOMPresentationStateMaskObject;
using iPRESENTATION_STATE_MASK_OPERATION_MASK_FRAMES = ndl_impl::MaskFrameList;
using iPRESENTATION_STATE_MASK_OPERATION_SHIFT = ndl_impl::MaskShift;

}  // namespace ndl
