#pragma once

#include <map>
#include <memory>

#include "render/context.h"
#include "render/operations/basis.h"

namespace NUV_image {

// One for each kind that has been asked for. Each keeps what its next request can use again, whatever runs
// between the two.
using KeptOperations = std::map<OperationKind, std::unique_ptr<iIMAGE_OPERATION>>;

// The parameters of a context, on their way to the operation of its kind.
class iIMAGE_OPERATION_REQUEST {
 public:
  virtual ~iIMAGE_OPERATION_REQUEST() = default;

  // What it throws is a failure.
  virtual bool Execute(KeptOperations& operations, TgbImageInstance& image, TgbImageMatrixCell& cell,
                       const TgbComDynamicOperationsClient& client) const = 0;
};

struct TgbImageThreadOperRequestFactory {
  // Null for a kind that the worker doesn't run.
  static std::unique_ptr<iIMAGE_OPERATION_REQUEST> Create(const iIMAGE_OPERATION_CONTEXT& context);
};

}  // namespace NUV_image
