// The Mask module: which frames of a multi-frame image are subtracted from which.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "module/module.h"
#include "module/presentation/mask_parts.h"

namespace ndl {

enum class MaskOperation : std::int8_t {
  kNone,
  kAverage,     // the mean of the mask frames serves all others
  kTID,         // each frame's mask lies the TID offset before it
  kReverseTID,  // so does that of the first applicable frame; later frames take earlier masks
};

enum class ViewingMode : std::int8_t { kNone, kSubtracted, kNative };

// What masks of all operations have.
struct MaskValues {
  static constexpr std::int16_t kNoID = -1;

  std::int16_t id = kNoID;
  MaskOperation operation = MaskOperation::kNone;
  ViewingMode viewing_mode = ViewingMode::kNone;
  iSUB_PIXEL_SHIFT shift{};
  std::uint16_t averaging = 0;         // so many contrast frames are averaged
  iCOLLECTION<iFRAME_RANGE> ranges{};  // without any, all frames
  std::u16string explanation{};
};

}  // namespace ndl

namespace ndl_impl {

class TanMaskModuleImpl : public ModuleItem<TanMaskModuleImpl> {
 public:
  static constexpr std::int32_t kNoFrame = -1;

  TanMaskModuleImpl() = default;
  TanMaskModuleImpl(ndl::MaskValues values, std::span<const std::uint16_t> mask_frame_numbers);
  TanMaskModuleImpl(ndl::MaskValues values, std::int16_t tid_offset)
      : values_(std::move(values)), tid_offset_(tid_offset) {}

  // When it lacks what its operation needs.
  bool IsEmpty() const;
  ndl::MaskOperation GetMaskOperation() const { return values_.operation; }
  std::int16_t GetSubtractionItemID() const { return values_.id; }
  std::uint16_t GetContrastFrameAveraging() const { return values_.averaging; }
  std::int16_t GetTIDOffset() const { return tid_offset_; }
  const std::u16string& GetMaskOperationExplanation() const { return values_.explanation; }
  ndl::ViewingMode GetRecommendedViewingMode() const { return values_.viewing_mode; }
  auto& ApplicableFrameRanges() { return values_.ranges; }
  auto& MaskFrameNumbers() { return mask_frames_; }
  auto& SubPixelShift() { return values_.shift; }
  const auto& ApplicableFrameRanges() const { return values_.ranges; }
  const auto& MaskFrameNumbers() const { return mask_frames_; }
  const auto& SubPixelShift() const { return values_.shift; }

  // `frame` is an index, from 0, among `count` frames.
  bool IsApplicable(std::int32_t frame, std::int32_t count) const;
  // The index of its mask, or `kNoFrame`. For `kAverage` it is the first mask frame's *number*, from 1.
  // Throws `std::out_of_range` for `kReverseTID` without a range.
  std::int32_t GetMaskFrame(std::int32_t frame, std::int32_t count) const;

  void SetSubtractionItemID(std::int16_t id) { values_.id = id; }
  void SetMaskOperationExplanation(std::u16string_view text) { values_.explanation = text; }
  void SetRecommendedViewingMode(ndl::ViewingMode mode) { values_.viewing_mode = mode; }
  bool SetAverageSubtraction(const ndl::MaskValues& values,
                             std::span<const std::uint16_t> mask_frame_numbers) {
    return Update(values, mask_frame_numbers);
  }
  bool SetTIDSubtraction(const ndl::MaskValues& values, std::int16_t tid_offset) {
    return Update(values, tid_offset);
  }

  // The ID and the explanation don't count.
  bool Equals(const TanMaskModuleImpl& other) const;

 private:
  bool Admits(std::int32_t frame) const;

  ndl::MaskValues values_;
  TanCollection<TanFrameNumberImpl> mask_frames_;
  std::int16_t tid_offset_ = 0;
};

}  // namespace ndl_impl

namespace ndl {

using iMASK = ndl_impl::TanMaskModuleImpl;

struct TanMaskFactory : ndl_impl::ItemFactory<iMASK> {
  static ntl::auto_ptr<iMASK> CreateCopy(const iMASK& other) {
    return other.IsEmpty() ? Create() : Create(other);
  }
};

}  // namespace ndl

namespace ndl_impl {

// The viewing mode stands beside the sequence, once for all masks.
ndl::ViewingMode ReadRecommendedViewingMode(const AttributeReader& data);
bool WriteRecommendedViewingMode(AttributeWriter& target, const TanMaskModuleImpl& item);
// An item that has a viewing mode of its own changes `mode`, and so rules the items behind it too.
void ReadMaskSubtractionItems(const AttributeReader& data, Items<TanMaskModuleImpl>& items,
                              ndl::ViewingMode& mode);
bool WriteMaskSubtractionItems(AttributeWriter& target, const TanMaskModuleImpl& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kMask> {
  using Factory = ndl::TanMaskFactory;
  static constexpr char kTagText[] = "DICOM-MASK-MODULE";

  static void ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject&,
                        Items<ndl::iMASK>& items);
  static bool WriteItems(AttributeWriter& target,
                         const ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<ndl::iMASK>& set);
};

}  // namespace ndl_impl
