#include "listener/mpr/matching_states.h"

#include <algorithm>

#include "stack/instance_stack.h"

namespace NUV_image {
namespace {

using State = ndl::TanStackViewPresentationState;

bool Rescales(const State& state) { return !state.LookupTables.ModalityLUT.IsEmpty(); }

void Match(const TgbImageInstance& image, const std::string& label) {
  const CurrentState current = image.GetState();
  if (!current) return;
  ndl::TanStackViewPresentationStateSet& states = ndl::SortPresentationStates(current.image());

  std::int32_t chosen = image.KeepsOwnView() ? states.ActiveIndex.load() : 0;
  const auto namesake = std::ranges::find(states.Records, label, &State::Label);
  if (namesake != states.Records.end() && (Rescales(*namesake) || Rescales(states.Records[chosen])))
    chosen = namesake - states.Records.begin();
  if (chosen != states.ActiveIndex) states.SelectPresentationState(chosen);
}

std::optional<std::string> LabelOf(const CurrentState& state) {
  return state ? std::optional(state->Label) : std::nullopt;
}

}  // namespace

void MatchPresentationStates(TgbImageInstanceStack& images, std::int32_t shown) {
  const auto label = LabelOf(images.GetModule().StateOf(shown));
  for (std::int32_t position = 0; label && position < images.GetModule().GetImageCount(); ++position) {
    const TgbImageInstance& image = images.GetInstance(position);
    if (image.GetImageIndex() != shown) Match(image, *label);
  }
}

}  // namespace NUV_image
