#pragma once

#include <span>
#include <string_view>

#include "stack/states/presentation_modules.h"
#include "stack/states/presentation_state_set.h"

namespace ndl {

// What decides which presentation states, and which of their items, apply to an image.
struct ImageFacts {
  std::string_view class_uid;
  std::string_view instance_uid;
  std::int32_t frame_index = 0;  // in its file, from 0
  std::int32_t frames_in_file = 1;
  bool is_lossy_jpeg = false;
};

// Appends the record "DEFAULT" and gives the first record the image's `own` modules. Then each of `states`
// that has something for the image gets a record, in their order; successive states of one label share
// theirs. The records borrow the items of all these sets. Nobody is notified.
void BuildPresentationStates(TanStackViewPresentationStateSet& set, const ModuleSets& own,
                             std::span<const ModuleSets> states, const ImageFacts& image);

}  // namespace ndl
