// The Multi-frame module: how many frames an image has, and how they follow each other in time.
#pragma once

#include <span>
#include <vector>

#include "module/module.h"

namespace ndl_impl {

// The time of a frame is the milliseconds since the frame before it.
class TanMultiFrame : public ModuleItem<TanMultiFrame> {
 public:
  TanMultiFrame() = default;
  // One time for all frames, which isn't 0, or a time for each. Both throw `std::runtime_error` for values
  // that would leave it empty.
  TanMultiFrame(std::int32_t count, double frame_time);
  explicit TanMultiFrame(std::span<const double> frame_times);

  bool IsEmpty() const { return count_ == 0; }
  std::int32_t GetNumberOfFrames() const { return count_; }
  // From 0. Throws `std::out_of_range` when there is no such frame.
  double GetFrameTimeAt(std::int32_t index) const;
  // The time that all frames after the first have; 0 when they differ.
  double GetFrameTime() const { return common_time_; }

  bool SetFrameTime(std::int32_t count, double frame_time) { return Update(count, frame_time); }
  bool SetFrameTimeVector(std::span<const double> frame_times) { return Update(frame_times); }

 private:
  std::int32_t count_ = 0;
  double common_time_ = 0;
  std::vector<double> times_;  // empty when there is only the common one
};

}  // namespace ndl_impl

namespace ndl {

using iMULTI_FRAME = ndl_impl::TanMultiFrame;

struct TanMultiFrameFactory : ndl_impl::ItemFactory<iMULTI_FRAME> {
  static auto CreateWithFrameTime(std::int32_t count, double frame_time) { return Create(count, frame_time); }
  static auto CreateWithFrameTimeVector(std::span<const double> frame_times) { return Create(frame_times); }
};

}  // namespace ndl

namespace ndl_impl {

// No item for frames that aren't a run in time, nor for a single frame that has no time.
void ReadMultiFrameItem(const AttributeReader& data, Items<TanMultiFrame>& items);
bool WriteMultiFrameItem(AttributeWriter& target, const TanMultiFrame& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kMultiFrame>
    : TanDICOMObjectModuleSetFromIOD<tags::kNumberOfFrames, ReadMultiFrameItem, WriteMultiFrameItem> {
  using Factory = ndl::TanMultiFrameFactory;
  static constexpr char kTagText[] = "DICOM-MULTI-FRAME-MODULE";

  // The values are always those of the file's content.
  static void ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject& file,
                        Items<TanMultiFrame>& items);
};

}  // namespace ndl_impl
