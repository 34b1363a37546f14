/*
 * Turns module sets into the records of one image. BuildPresentationStates() appends the default
 * record, fills the front one with the image's own modules and then runs a StateAttacher for each
 * state. An attacher settles whether the state as a whole applies, then puts modules into the
 * views that ViewOf() finds. SelectRecord() supplies the record and makes one no sooner than there
 * is something to attach. The order of the states matters, because labels are compared with the
 * last record.
 */
#include "stack/states/state_building.h"

#include "module/presentation/softcopy_voi_lut.h"

namespace ndl {
namespace {

using enum ModuleNumber;
using Record = TanStackViewPresentationState;

// The view that lists the items of a module.
template <ModuleNumber N>
auto& ViewOf(Record& record) {
  // The return type comes from the one branch that isn't discarded, so a module without a line
  // here doesn't compile.
  if constexpr (N == kOverlay) return record.Objects.Overlay;
  if constexpr (N == kGraphicAnnotation) return record.Objects.GraphicAnnotation;
  if constexpr (N == kShutter) return record.Objects.Shutter;
  if constexpr (N == kDisplayedArea) return record.Settings.DisplayedArea;
  if constexpr (N == kSpatialTransformation) return record.Settings.SpatialTransformation;
  if constexpr (N == kVOILUT || N == kSoftcopyVOILUT) return record.LookupTables.VOILUT;
  if constexpr (N == kModalityLUT) return record.LookupTables.ModalityLUT;
  if constexpr (N == kPresentationLUT) return record.LookupTables.PresentationLUT;
  if constexpr (N == kPaletteColorLUT) return record.LookupTables.PaletteColorLUT;
}

// Lists all items of each of these modules that `sets` has, in the record that `target` answers.
template <ModuleNumber... Modules>
void AttachWhole(const ModuleSets& sets, auto target) {
  const auto attach = [&]<ModuleNumber N>(ndl_impl::TanDICOMObjectModuleSet<N>* set) {
    // `target` is called after the check, because it may insert a record, and anew for each
    // module.
    if (set) ViewOf<N>(target()).SetFromModuleSet(*set);
  };
  (attach(FindModuleSet<Modules>(sets)), ...);
}

// Hands one image what one presentation state has for it.
class StateAttacher {
 public:
  // Indices count from 0 and references from 1, so index 1 is matched by a reference to frame 2.
  StateAttacher(TanStackViewPresentationStateSet& set, const ModuleSets& state, const ImageFacts& image)
      : set_(set),
        state_(state),
        image_(image),
        reference_(image.class_uid, image.instance_uid, image.frame_index + 1) {
    // One series that names no images, or names this one, is enough. Without any series the state
    // as a whole doesn't apply.
    for (const auto& series : *FindModuleSet<kRelationship>(state)) {
      applies_ =
          applies_ || series.ReferencedImages().IsEmpty() || series.ReferencedImages().Contains(reference_);
    }
  }

  void Attach() {
    const auto record = [this]() -> Record& { return SelectRecord(); };
    if (applies_ && !KeepsOwnValues()) AttachWhole<kModalityLUT>(state_, record);
    if (!KeepsOwnValues()) AttachItems<kSoftcopyVOILUT>();
    AttachItems<kDisplayedArea>();
    AttachItems<kGraphicAnnotation>();
    // Items with references of their own may have been attached by now, even if the state doesn't
    // apply.
    if (!applies_) return;
    AttachWhole<kSpatialTransformation, kPresentationLUT, kPaletteColorLUT, kOverlay, kShutter>(state_,
                                                                                                record);
    if (auto* masks = FindModuleSet<kMask>(state_)) {
      // Having the module is enough for a record, even if no mask fits this frame.
      SelectRecord().Operations.MaskOperations.SetFromModuleSet(
          MASK_OBJECT_CONTAINER(*masks, image_.frames_in_file, image_.frame_index));
    }
  }

 private:
  // The modality LUT of a lossy frame is applied once and for all, so no state can replace it, and windows
  // that are meant for another one don't fit.
  bool KeepsOwnValues() const {
    // The front record is the one with the image's own modules, so it must be filled before an
    // attacher runs.
    return image_.is_lossy_jpeg && !set_.Records.front().LookupTables.ModalityLUT.IsEmpty();
  }

  // For the modules whose items may name images of their own.
  template <ModuleNumber N>
  void AttachItems() {
    auto* items = FindModuleSet<N>(state_);
    for (std::int32_t i = 0; items && i < items->Count(); ++i) {
      auto& item = items->At(i);
      // An item's own references decide alone: it can apply where the state doesn't, and the other
      // way round.
      if (!(item.ReferencedImages().IsEmpty() ? applies_ : item.ReferencedImages().Contains(reference_)))
        continue;
      if constexpr (N == kSoftcopyVOILUT) {
        // Such an item is itself a set of windows and replaces those listed before, so the last
        // one that applies wins.
        ViewOf<N>(SelectRecord()).SetFromModuleSet(item);
      } else {
        ViewOf<N>(SelectRecord()).Insert(item, kAtEnd);
      }
    }
  }

  Record& SelectRecord() {
    const auto& identification = FindModuleSet<kIdentification>(state_)->Front();
    // Needs at least one record in the set. After the labels DEFAULT, A and A, which make two
    // records, another DEFAULT gets a third, since the last record is A.
    if (set_.Records.back().Label != identification.GetContentLabel()) {
      Record& record = set_.InsertPresentationState(kAtEnd);
      record.Label = identification.GetContentLabel();
      record.Description = identification.GetContentDescription();
      record.SetCreationDate(identification.GetPresentationCreationDate())
          .SetCreationTime(identification.GetPresentationCreationTime());
    }
    return set_.Records.back();
  }

  TanStackViewPresentationStateSet& set_;
  const ModuleSets& state_;
  const ImageFacts& image_;
  const iIMAGE_SOP_INSTANCE_REFERENCE_MACRO reference_;
  bool applies_ = false;  // the state as a whole
};

}  // namespace

void BuildPresentationStates(TanStackViewPresentationStateSet& set, const ModuleSets& own,
                             std::span<const ModuleSets> states, const ImageFacts& image) {
  Record& added = set.InsertPresentationState(kAtEnd);
  added.Label = "DEFAULT";
  added.Description = u"original presentation settings";
  added.SetCreationDate(Record::kLatestDate).SetCreationTime(Record::kLatestTime);

  // Taken after the insertion, which may move the records, and done with before the states insert
  // theirs. In a set that was empty it is the default record.
  Record& first = set.Records.front();
  AttachWhole<kModalityLUT, kVOILUT, kSpatialTransformation, kDisplayedArea, kGraphicAnnotation,
              kPresentationLUT, kPaletteColorLUT, kOverlay, kShutter>(own,
                                                                      [&]() -> Record& { return first; });
  if (auto* masks = FindModuleSet<kMask>(own)) {
    first.Operations.MaskOperations.SetFromModuleSet(
        MASK_OBJECT_CONTAINER(*masks, image.frames_in_file, image.frame_index));
  }
  for (const ModuleSets& state : states) StateAttacher(set, state, image).Attach();
}

}  // namespace ndl
