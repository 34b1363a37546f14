#pragma once

#include <memory>
#include <new>
#include <utility>

#include "operation/operation.h"

namespace NUV_image {

// An operation on its way to the engine thread, which runs it once.
class iIMAGE_ENGINE_OPERATION : public platform::MessageObject {
 public:
  virtual bool Execute() = 0;
};

// Joins an operation of any number with its setting.
class TgbImageEngineOperationFactory {
 public:
  // Null when memory is short.
  template <EngineMessage kMessage>
  static std::unique_ptr<iIMAGE_ENGINE_OPERATION> CreateOperation(IMAGE_ENGINE_OPERATION<kMessage> operation,
                                                                  const OperationSetting& setting) {
    return std::unique_ptr<iIMAGE_ENGINE_OPERATION>(new (std::nothrow)
                                                        Posted<kMessage>(std::move(operation), setting));
  }

 private:
  template <EngineMessage kMessage>
  class Posted final : public iIMAGE_ENGINE_OPERATION {
   public:
    Posted(IMAGE_ENGINE_OPERATION<kMessage> operation, const OperationSetting& setting)
        : operation_(std::move(operation)), setting_(setting) {}

    bool Execute() override { return operation_.Execute(setting_); }

   private:
    IMAGE_ENGINE_OPERATION<kMessage> operation_;
    const OperationSetting setting_;
  };
};

}  // namespace NUV_image
