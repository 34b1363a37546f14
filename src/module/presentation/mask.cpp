/*
 * Reads and writes mask subtraction items, and works out which mask belongs to a frame. Each item
 * is read from the sequence into common values, completed by mask frame numbers or a TID offset
 * depending on its operation, and kept only if it isn't empty. The viewing mode is read beside the
 * sequence first and then handed from item to item, so their order matters. Attributes and ranges
 * count frames from 1, while the frames asked about are indexes from 0.
 */
#include "module/presentation/mask.h"

#include "module/terms.h"

namespace ndl_impl {
namespace {

using ndl::MaskOperation;
using ndl::MaskValues;
using ndl::ViewingMode;
using enum MaskOperation;
using Module = TanDICOMObjectModule<ndl::ModuleNumber::kMask>;

constexpr TanTag kMaskOperation = 0x0028'6101;
constexpr TanTag kApplicableFrameRange = 0x0028'6102;
constexpr TanTag kMaskFrameNumbers = 0x0028'6110;
constexpr TanTag kContrastFrameAveraging = 0x0028'6112;
constexpr TanTag kMaskSubPixelShift = 0x0028'6114;
constexpr TanTag kTIDOffset = 0x0028'6120;
constexpr TanTag kMaskOperationExplanation = 0x0028'6190;
constexpr TanTag kSubtractionItemID = 0x0028'9416;

constexpr Term<MaskOperation> kOperations[] = {
    {kAverage, "AVG_SUB"}, {kTID, "TID"}, {kReverseTID, "REV_TID"}};
constexpr Term<ViewingMode> kViewingModes[] = {{ViewingMode::kSubtracted, "SUB"},
                                               {ViewingMode::kNative, "NAT"}};

// Nothing when a range lacks its end, or the shift isn't a pair.
std::optional<MaskValues> ReadValues(const AttributeReader& data, ViewingMode mode) {
  // An unknown operation becomes `kNone`, which makes the item empty, so it is dropped later on.
  // Averaging reads as 1 when it is absent, unlike the 0 of a fresh `MaskValues`.
  MaskValues values = {.id = data.Number<std::int16_t>(kSubtractionItemID).value_or(MaskValues::kNoID),
                       .operation = CodeOf(kOperations, data.Text(kMaskOperation)).value_or(kNone),
                       .viewing_mode = mode,
                       .averaging = data.Number<std::uint16_t>(kContrastFrameAveraging).value_or(1),
                       .explanation = data.WideText(kMaskOperationExplanation)};
  const auto ends = data.Numbers<std::uint16_t>(kApplicableFrameRange);
  if (ends.size() % 2 != 0) return std::nullopt;
  // The check above keeps `i + 1` within the values. 1, 5, 8, 9 become the ranges 1 to 5 and 8 to
  // 9.
  for (std::size_t i = 0; i < ends.size(); i += 2) values.ranges.Append({ends[i], ends[i + 1]});
  if (data.HasValue(kMaskSubPixelShift)) {
    const auto row_and_column = Exactly<2>(data.Numbers<double>(kMaskSubPixelShift));
    if (!row_and_column) return std::nullopt;
    // The row's shift is stored first, but `Set` takes the column's first, hence the swap.
    // `WriteMaskSubtractionItems` puts the row first again.
    values.shift.Set(row_and_column->back(), row_and_column->front());
  }
  return values;
}

bool WriteMaskFrames(AttributeWriter& target, const TanMaskModuleImpl& item) {
  // Only averaging has mask frames; the other operations store their offset instead.
  if (item.GetMaskOperation() != kAverage) return target.Put(kTIDOffset, item.GetTIDOffset());
  std::vector<std::uint16_t> numbers;
  for (const auto& frame : item.MaskFrameNumbers()) numbers.push_back(frame.GetFrameNumber());
  return target.PutAll(kMaskFrameNumbers, numbers);
}

bool WriteRanges(AttributeWriter& target, const TanCollection<TanFrameRangeImpl>& ranges) {
  std::vector<std::uint16_t> ends;
  for (const auto& range : ranges) ends.insert(ends.end(), {range.GetFirstFrame(), range.GetLastFrame()});
  // Without ranges nothing is put, and that is a success, as it means that all frames apply.
  return ranges.IsEmpty() || target.PutAll(kApplicableFrameRange, ends);
}

}  // namespace

TanMaskModuleImpl::TanMaskModuleImpl(MaskValues values, std::span<const std::uint16_t> mask_frame_numbers)
    : values_(std::move(values)) {
  // Appended one by one to keep the order given, because `GetMaskFrame` answers with the first.
  for (const std::uint16_t number : mask_frame_numbers) mask_frames_.Insert(ndl::kAtEnd).Set(number);
}

bool TanMaskModuleImpl::IsEmpty() const {
  switch (values_.operation) {
    case kAverage:
      return mask_frames_.IsEmpty();
    case kTID:
      // With an offset of 0 a frame would be its own mask.
      return tid_offset_ == 0;
    case kReverseTID:
      // The reverse order also needs a range, whose first frame is the one to count back from.
      return tid_offset_ == 0 || values_.ranges.IsEmpty();
    default:
      return true;
  }
}

bool TanMaskModuleImpl::Admits(std::int32_t frame) const {
  // Turns numbers into indexes, with both ends included: the range 3 to 5 admits the indexes 2, 3
  // and 4.
  return values_.ranges.IsEmpty() || std::ranges::any_of(values_.ranges, [&](const TanFrameRangeImpl& range) {
           return frame >= range.GetFirstFrame() - 1 && frame < range.GetLastFrame();
         });
}

bool TanMaskModuleImpl::IsApplicable(std::int32_t frame, std::int32_t count) const {
  // Must come first: `GetMaskFrame` throws for a reverse TID item without ranges, and such an item
  // is empty.
  if (IsEmpty()) return false;
  if (values_.operation != kAverage) return GetMaskFrame(frame, count) != kNoFrame;
  const auto is_frame = [&](const TanFrameNumberImpl& mask) { return mask.GetFrameNumber() - 1 == frame; };
  // All the frames to be averaged must exist: with 10 frames and an averaging of 3, index 7 is the
  // last that applies. The difference is taken in 64 bits so that no count can overflow it. A
  // frame that serves as a mask is itself left out.
  return frame >= 0 && frame <= std::int64_t{count} - values_.averaging && Admits(frame) &&
         std::ranges::none_of(mask_frames_, is_frame);
}

std::int32_t TanMaskModuleImpl::GetMaskFrame(std::int32_t frame, std::int32_t count) const {
  const auto mask_before = [&](std::int64_t contrast_frame) {
    // The ranges are asked about the caller's `frame`, not about the mask, which may lie outside
    // them. `contrast_frame` differs from `frame` only in the reverse case.
    const std::int64_t mask = contrast_frame - tid_offset_;
    return mask >= 0 && mask < count && Admits(frame) ? static_cast<std::int32_t>(mask) : kNoFrame;
  };
  switch (values_.operation) {
    case kAverage:
      return mask_frames_.IsEmpty() ? kNoFrame : mask_frames_.Front().GetFrameNumber();
    case kTID:
      return mask_before(frame);
    case kReverseTID: {
      const std::int64_t first = values_.ranges.Front().GetFirstFrame() - 1;
      // Mirrors the frame about the first applicable one. If the range starts at number 11,
      // `first` is 10, and with an offset of 2 frame 10 gets mask 8 and frame 12 gets mask 6.
      return values_.ranges.IsEmpty() ? kNoFrame : mask_before(first - (frame - first));
    }
    default:
      return kNoFrame;
  }
}

bool TanMaskModuleImpl::Equals(const TanMaskModuleImpl& other) const {
  const MaskValues &ours = values_, &theirs = other.values_;
  return ours.operation == theirs.operation && ours.viewing_mode == theirs.viewing_mode &&
         ours.averaging == theirs.averaging && ours.shift == theirs.shift && ours.ranges == theirs.ranges &&
         tid_offset_ == other.tid_offset_ && mask_frames_ == other.mask_frames_;
}

ViewingMode ReadRecommendedViewingMode(const AttributeReader& data) {
  return CodeOf(kViewingModes, data.Text(tags::kRecommendedViewingMode)).value_or(ViewingMode::kNone);
}

bool WriteRecommendedViewingMode(AttributeWriter& target, const TanMaskModuleImpl& item) {
  return target.Put(tags::kRecommendedViewingMode, TextOf(kViewingModes, item.GetRecommendedViewingMode()));
}

void ReadMaskSubtractionItems(const AttributeReader& data, Items<TanMaskModuleImpl>& items,
                              ViewingMode& mode) {
  // `kNone` here means that neither the data set nor the item before gave a usable mode.
  if (mode == ViewingMode::kNone) mode = ViewingMode::kNative;
  // Happens before the values are checked, so even an item that is then dropped sets the mode for
  // those behind it. A term that isn't known gives this item `kNone`, and the next one starts from
  // `kNative`.
  if (data.HasValue(tags::kRecommendedViewingMode)) mode = ReadRecommendedViewingMode(data);
  const auto values = ReadValues(data, mode);
  if (!values) return;
  // Items of no known operation take this branch too, and are empty whatever their offset.
  if (values->operation != kAverage) {
    AppendUnlessEmpty(items, {*values, data.Number<std::int16_t>(kTIDOffset).value_or(0)});
  } else if (const auto masks = data.Numbers<std::uint16_t>(kMaskFrameNumbers);
             std::ranges::count(masks, 0) == 0) {
    // A single mask number of 0 drops the whole item, since numbers start at 1. An empty list
    // passes that test, but the item is then empty.
    AppendUnlessEmpty(items, {*values, masks});
  }
}

bool WriteMaskSubtractionItems(AttributeWriter& target, const TanMaskModuleImpl& item) {
  const std::uint16_t averaging = item.GetContrastFrameAveraging();
  const std::int16_t id = item.GetSubtractionItemID();
  const TanSubPixelShiftImpl& shift = item.SubPixelShift();
  // Stops at the first attribute that can't be put, and those before it stay in the target. An
  // averaging of 0 is left out and so reads back as 1.
  return target.Put(kMaskOperation, TextOf(kOperations, item.GetMaskOperation())) &&
         WriteMaskFrames(target, item) && WriteRanges(target, item.ApplicableFrameRanges()) &&
         (averaging == 0 || target.Put(kContrastFrameAveraging, averaging)) &&
         (id == MaskValues::kNoID || target.Put(kSubtractionItemID, id)) &&
         (!shift.HasShift() || target.Put(kMaskSubPixelShift, shift.GetRowShift(), shift.GetColumnShift())) &&
         target.PutOrDelete(kMaskOperationExplanation, item.GetMaskOperationExplanation());
}

void Module::ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject&,
                       Items<ndl::iMASK>& items) {
  ViewingMode mode = ReadRecommendedViewingMode(data);
  // `mode` is captured by reference, so that one item's change reaches the next.
  ReadFromSQ(data, tags::kMaskSubtractionSequence, items,
             [&](const AttributeReader& item, auto& read) { ReadMaskSubtractionItems(item, read, mode); });
}

bool Module::WriteItems(AttributeWriter& target,
                        const ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<ndl::iMASK>& set) {
  return WriteToIOD(target, set, WriteRecommendedViewingMode) &&
         WriteToSQ(target, tags::kMaskSubtractionSequence, set, WriteMaskSubtractionItems);
}

}  // namespace ndl_impl
