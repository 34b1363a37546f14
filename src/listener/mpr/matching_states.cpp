/*
 * Brings the images of a stack to presentation states that go with that of one reference image. It
 * first settles which image that is, then takes its label and looks for the same label among the
 * states of each other image. `shown` is an image index, while the loops count positions in the
 * stack, so the two are compared only through `GetImageIndex`.
 */
#include "listener/mpr/matching_states.h"

#include <algorithm>

#include "operation/refresh.h"
#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using State = ndl::TanStackViewPresentationState;

bool Rescales(const State& state) { return !state.LookupTables.ModalityLUT.IsEmpty(); }

void Match(const TgbImageInstance& image, const std::string& label) {
  const CurrentState current = image.GetState();
  if (!current) return;
  // Sorted before anything is looked up, as `ActiveIndex` and `chosen` are both positions in
  // `Records`.
  ndl::TanStackViewPresentationStateSet& states = ndl::SortPresentationStates(current.image());

  std::int32_t chosen = image.KeepsOwnView() ? states.ActiveIndex.load() : 0;
  const auto namesake = std::ranges::find(states.Records, label, &State::Label);
  // One side with a modality LUT is enough: an image whose active state 2 rescales goes to its
  // namesake 1 even if that doesn't. `Records[chosen]` is read only once a namesake is found, so
  // never from an empty list.
  if (namesake != states.Records.end() && (Rescales(*namesake) || Rescales(states.Records[chosen])))
    chosen = namesake - states.Records.begin();
  if (chosen != states.ActiveIndex) states.SelectPresentationState(chosen);
}

std::optional<std::string> LabelOf(const CurrentState& state) {
  return state ? std::optional(state->Label) : std::nullopt;
}

}  // namespace

std::int32_t MatchPresentationStates(TgbImageInstanceStack& images, std::int32_t shown) {
  const TgbImageInstanceModule& module = images.GetModule();
  const std::int32_t count = module.GetImageCount();
  // Doesn't run at all when `shown` is ready. Otherwise each image takes its chosen state before
  // the condition tests it; if none is ready, `shown` ends as the last one tried.
  for (std::int32_t position = 0; position < count && !module.IsImageReady(shown); ++position) {
    TakeChosenState(images.GetInstance(position));
    shown = images.GetInstance(position).GetImageIndex();
  }
  const auto label = LabelOf(module.StateOf(shown));
  // Without a label there is nothing to match, and no image is touched.
  for (std::int32_t position = 0; label && position < count; ++position) {
    const TgbImageInstance& image = images.GetInstance(position);
    if (image.GetImageIndex() != shown) Match(image, *label);
  }
  return shown;
}

}  // namespace NUV_image
