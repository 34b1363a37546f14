#pragma once

#include "display/instance/image_instance_stack.h"

namespace NUV_image {

// The slices of a volume must all be rescaled alike. So the other images go back to how they were acquired,
// unless they keep their own view, and then take their state with the label of the `shown` image's wherever a
// modality LUT is at stake. For an image that can't be read the first one stands in that can: answers which
// it was. All images must have been tried, and the engine must be idle.
std::int32_t MatchPresentationStates(TgbImageInstanceStack& images, std::int32_t shown);

}  // namespace NUV_image
