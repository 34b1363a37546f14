/*
 * Decides when another active record calls for a newly decoded frame. Views report to
 * OnLookupTablesChanged(), which notes the active items and passes the notice on.
 * SelectPresentationState() compares the old and new records with those notes and, if the frame
 * won't do, takes the same path.
 */
#include "stack/states/presentation_state_set.h"

#include <algorithm>

namespace ndl {
namespace {

using Record = TanStackViewPresentationState;

template <typename View>
void RememberActive(const View& view, const void*& item) {
  // An empty view keeps the older note, so going from there back to the window noted last needs no
  // decoding.
  if (!view.IsEmpty()) item = &view.GetActive();
}

// Whether a frame that was decoded with the view `from` won't do for the view `to`.
template <typename View>
bool NeedsDecoding(const View& from, const View& to, const void* last_noticed) {
  if (from.GetTableInUse() != to.GetTableInUse()) return true;
  if (to.IsEmpty() || &to.GetActive() == last_noticed) return false;
  const LUTKind kind = to.GetActive().GetKind();
  // From one window to another of its kind the frame will do; from an empty view to a window it
  // won't.
  return from.IsEmpty() || kind != from.GetActive().GetKind() || kind == LUTKind::kTable;
}

}  // namespace

Record& TanStackViewPresentationStateSet::InsertPresentationState(std::int32_t position) {
  Record& record = *Records.emplace(Records.begin() + ndl_impl::InsertionPlace(position, Records.size()));
  // The callbacks capture the set and not the record, so they still hold after an insertion or a
  // sort has moved the records.
  const auto report_here = [this](auto&... views) {
    (views.SetCallback([this] { OnLookupTablesChanged(); }), ...);
  };
  auto& tables = record.LookupTables;
  report_here(tables.VOILUT, tables.ModalityLUT, tables.PresentationLUT, tables.PaletteColorLUT);
  if (ActiveIndex < 0) ActiveIndex = 0;
  return record;
}

void TanStackViewPresentationStateSet::SelectPresentationState(std::int32_t index) {
  if (index == ActiveIndex || !notify_) return;
  const auto& from = ActiveRecord().LookupTables;
  // ItemPlace() throws before the assignment, so a bad index leaves the old record active.
  ActiveIndex = ndl_impl::ItemPlace(index, Records.size());
  const auto& to = ActiveRecord().LookupTables;
  if (!from.ModalityLUT.IsEmpty() || !to.ModalityLUT.IsEmpty() ||
      NeedsDecoding(from.VOILUT, to.VOILUT, active_voi_lut_) ||
      NeedsDecoding(from.PresentationLUT, to.PresentationLUT, active_presentation_lut_)) {
    OnLookupTablesChanged();
  }
}

void TanStackViewPresentationStateSet::OnLookupTablesChanged() {
  const auto& tables = ActiveRecord().LookupTables;
  RememberActive(tables.VOILUT, active_voi_lut_);
  RememberActive(tables.PresentationLUT, active_presentation_lut_);
  // Comes after the presentation LUT, so the palette wins where a record has both.
  RememberActive(tables.PaletteColorLUT, active_presentation_lut_);
  if (notify_) notify_();
}

TanStackViewPresentationStateSet& SortPresentationStates(TanStackViewPresentationStateSet& set) {
  const auto is_newer = [](const Record& a, const Record& b) { return PresentationStateLess(b, a); };
  if (!std::ranges::is_sorted(set.Records, is_newer)) std::ranges::stable_sort(set.Records, is_newer);
  return set;
}

}  // namespace ndl
