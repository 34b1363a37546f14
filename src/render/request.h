#pragma once

#include <memory>

#include "render/context.h"
#include "render/operations/basis.h"

namespace NUV_image {

// The parameters of a context, on their way to the operation of its kind.
class iIMAGE_OPERATION_REQUEST {
 public:
  virtual ~iIMAGE_OPERATION_REQUEST() = default;

  // Runs `operation`, which is replaced first when it is null or of another kind: what it has kept from
  // earlier requests lasts while the kind stays the same. What it throws is a failure.
  virtual bool Execute(std::unique_ptr<iIMAGE_OPERATION>& operation, TgbImageInstance& image,
                       TgbImageMatrixCell& cell, const TgbComDynamicOperationsClient& client) const = 0;
};

struct TgbImageThreadOperRequestFactory {
  // Null for a kind that the worker doesn't run.
  static std::unique_ptr<iIMAGE_OPERATION_REQUEST> Create(const iIMAGE_OPERATION_CONTEXT& context);
};

}  // namespace NUV_image
