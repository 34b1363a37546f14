#pragma once

#include "export/print/print_record.h"
#include "operation/operation.h"

namespace NUV_image {

// All cells in one picture, as the screen shows them, with their texts burnt in. Of `two_frames` the first
// lacks the orientation letters, and both lack the reference lines. Nothing when a cell can't be rendered.
std::optional<PrintRecord> ComposeScreenPage(const OperationSetting& setting, bool two_frames);

}  // namespace NUV_image
