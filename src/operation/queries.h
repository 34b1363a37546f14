// Questions that only the engine thread can answer, since it alone may read cells and views. An answer
// reflects all that was posted before.
#pragma once

#include <optional>
#include <vector>

#include "operation/operation.h"
#include "platform/windows/waiting.h"

namespace NUV_image {

// The asker waits, and so keeps its `answer` alive, until the question is destroyed: answered or not.
template <typename T>
struct Question {
  using Answer = T;

  std::optional<T>& answer;
  platform::Event::Promise ended;
};

// The view of the leading image. The window is that of the image on show, also when it keeps its own view:
// the host hears of it.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kQueryView> : Question<ViewSettings> {
  bool Execute(const OperationSetting& setting);
};

// The stack index of each image that is on show: of the marked ones while the subset is on, else of all.
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kQueryImages> : Question<std::vector<std::int32_t>> {
  bool Execute(const OperationSetting& setting);
};

struct LeadingPlace {
  std::int32_t index;  // what the first cell shows, or the enlarged one
  std::int32_t last;   // the last image that paging can bring there
};
template <>
struct IMAGE_ENGINE_OPERATION<EngineMessage::kQueryCurrentIndex> : Question<LeadingPlace> {
  bool Execute(const OperationSetting& setting);
};

}  // namespace NUV_image
