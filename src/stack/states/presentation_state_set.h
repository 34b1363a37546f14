#pragma once

#include <atomic>
#include <functional>
#include <vector>

#include "stack/states/presentation_state.h"

namespace ndl {

// The presentation states of one image, and which of them is in use. It takes no lock: whoever changes it, or
// switches one of its views, holds that of the image.
class TanStackViewPresentationStateSet {
 public:
  using Record = TanStackViewPresentationState;

  // `notify` is called, on the thread that made the change, when the frame must be decoded with other tables.
  explicit TanStackViewPresentationStateSet(std::function<void()> notify) : notify_(std::move(notify)) {}
  TanStackViewPresentationStateSet(const TanStackViewPresentationStateSet&) = delete;
  TanStackViewPresentationStateSet& operator=(const TanStackViewPresentationStateSet&) = delete;

  // Throws `std::out_of_range` when there is no record.
  Record& ActiveRecord() { return Records[ndl_impl::ItemPlace(ActiveIndex, Records.size())]; }
  const Record& ActiveRecord() const { return Records[ndl_impl::ItemPlace(ActiveIndex, Records.size())]; }

  // An empty record before `position`, or `kAtEnd`. The first one becomes active; later the index stays.
  Record& InsertPresentationState(std::int32_t position);
  // Does nothing in a set without `notify`. Throws `std::out_of_range` when there is no such record.
  void SelectPresentationState(std::int32_t index);
  // What the lookup-table views of the records call.
  void OnLookupTablesChanged();

  std::vector<Record> Records;
  std::atomic<std::int32_t> ActiveIndex = -1;

 private:
  const std::function<void()> notify_;
  // The active items at the last notice, only to be compared. A palette takes the place of a presentation
  // LUT.
  const void* active_voi_lut_ = nullptr;
  const void* active_presentation_lut_ = nullptr;
};

// Newest first, and so the default record in front; records of one age keep their order, and the active index
// stays. A set that is in order isn't touched.
TanStackViewPresentationStateSet& SortPresentationStates(TanStackViewPresentationStateSet& set);

}  // namespace ndl
