#pragma once

#include "engine/clients/client.h"
#include "operation/paging.h"
#include "operation/queries.h"

namespace NUV_image {

// Requests that page through the stack, and questions about where it stands.
class TgbEngineNavigatorObject : public TgbEngineObjectBasis {
 public:
  using TgbEngineObjectBasis::TgbEngineObjectBasis;

  bool StepForward() { return Post<EngineMessage::kStepForward>(); }
  bool StepBack() { return Post<EngineMessage::kStepBack>(); }
  bool GoLast() { return Post<EngineMessage::kGoLast>(); }
  bool GoFirst() { return Post<EngineMessage::kGoFirst>(); }
  bool PageForward() { return Post<EngineMessage::kPageForward>(); }
  bool PageBack() { return Post<EngineMessage::kPageBack>(); }
  bool ShowImage(std::int32_t index, bool draw) { return Post<EngineMessage::kShowImage>({index}, draw); }

  // The stack indexes of the images on show.
  std::optional<std::vector<std::int32_t>> GetImages() const {
    return RunQuery<EngineMessage::kQueryImages>();
  }
  // -1 without an answer.
  std::int32_t GetImageCount() const {
    const auto images = GetImages();
    return images ? std::ssize(*images) : -1;
  }
  std::optional<LeadingPlace> GetPlace() const { return RunQuery<EngineMessage::kQueryCurrentIndex>(); }
  std::int32_t GetCurrentIndex() const { return GetPlace().value_or(LeadingPlace{-1, -1}).index; }
};

}  // namespace NUV_image
