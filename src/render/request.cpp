/*
 * Turns an operation context into a request that can run later on the render thread, and carries
 * it out on one image and cell. `Create` offers the context to the entries of a table until one
 * recognises its kind and copies the parameters out. `Execute` then finds the operation of that
 * kind in the caller's map, sets it up for the image and cell, and runs it with those parameters.
 * The operations outlive the requests, so `SetUp` must come before each `Run` to give them their
 * new target.
 */
#include "render/request.h"

#include "platform/system/swallowed.h"
#include "render/displayed_area.h"
#include "render/mpr/navigation.h"
#include "render/mpr/views.h"
#include "render/operations/annotation.h"
#include "render/operations/draw.h"
#include "render/operations/magnifier.h"
#include "render/operations/overlay.h"
#include "render/operations/shutter.h"
#include "render/parameters.h"

namespace NUV_image {
namespace {

struct TgbImageOperationCurve final : TgbImageOperationBasis {
  bool Run(const OperationParameters<OperationKind::kCurve>&) { return true; }
};

struct TgbImageOperationDAreaSTransformation final : TgbImageOperationBasis {
  bool Run(const OperationParameters<OperationKind::kDisplayedArea>&) {
    return ApplyDisplayedArea(image(), cell());
  }
};

template <OperationKind kKind, typename Operation>
class TgbImageOperationRequest final : public iIMAGE_OPERATION_REQUEST {
 public:
  // Null for a context of another kind.
  static std::unique_ptr<iIMAGE_OPERATION_REQUEST> From(const iIMAGE_OPERATION_CONTEXT& context) {
    // The cast is on a pointer, so a mismatch gives null, which sends `Create` on to its next
    // entry, and doesn't throw.
    const auto* typed = dynamic_cast<const TgbImageOperationContext<kKind>*>(&context);
    return typed ? std::make_unique<TgbImageOperationRequest>(typed->parameters()) : nullptr;
  }

  explicit TgbImageOperationRequest(const OperationParameters<kKind>& parameters) : parameters_(parameters) {}

  bool Execute(KeptOperations& operations, TgbImageInstance& image, TgbImageMatrixCell& cell,
               const TgbComDynamicOperationsClient& client) const override try {
    std::unique_ptr<iIMAGE_OPERATION>& operation = operations[kKind];
    // A new map entry holds null. If the constructor throws, it stays null, and the next request
    // of this kind tries again.
    if (!operation) operation = std::make_unique<Operation>();
    // The static cast is right only while `kRequests` pairs each kind with a single operation
    // type, since the map is keyed by kind alone.
    return operation->SetUp(image, cell, client) && static_cast<Operation&>(*operation).Run(parameters_);
  } catch (const std::exception&) {
    platform::ReportSwallowed();
    return false;
  }

 private:
  const OperationParameters<kKind> parameters_;
};

constexpr std::array kRequests = {
    &TgbImageOperationRequest<OperationKind::kDraw, TgbImageOperationDraw>::From,
    &TgbImageOperationRequest<OperationKind::kOverlay, TgbImageOperationOverlay>::From,
    &TgbImageOperationRequest<OperationKind::kMagnifier, TgbImageOperationMagnifier>::From,
    &TgbImageOperationRequest<OperationKind::kCurve, TgbImageOperationCurve>::From,
    &TgbImageOperationRequest<OperationKind::kAnnotation, TgbImageOperationGraphicAnnotation>::From,
    &TgbImageOperationRequest<OperationKind::kDisplayedArea, TgbImageOperationDAreaSTransformation>::From,
    &TgbImageOperationRequest<OperationKind::kShutter, TgbImageOperationShutter>::From,
    &TgbImageOperationRequest<OperationKind::kMPR, TgbImageOperationMPR>::From,
    &TgbImageOperationRequest<OperationKind::kMPRNavigation, TgbImageOperationMPRNavigation>::From,
};

}  // namespace

std::unique_ptr<iIMAGE_OPERATION_REQUEST> TgbImageThreadOperRequestFactory::Create(
    const iIMAGE_OPERATION_CONTEXT& context) {
  for (const auto from : kRequests) {
    if (auto request = from(context)) return request;
  }
  return nullptr;
}

}  // namespace NUV_image
