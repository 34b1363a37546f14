// The clients of the MPR-operations component, one for each of its classes.
#pragma once

#include "include/components/mpr_operations.h"
#include "platform/com/com_client.h"

namespace NUV_image {

// Holds no object before `Create`. For one thread at a time.
class TgbComMPRBasisClient : public nuv_com::component_client<components::kMprOperationsLibrary> {
 public:
  explicit TgbComMPRBasisClient(const platform::Guid& class_id) : class_id_(class_id) {}

  bool Create();

  // Borrowed until the next `Create`. Null without an object, and for the interfaces of the other classes.
  components::IMprOperations* GetInterfaceA() const;
  components::IObliqueOperations* GetOperationsInterface() const;
  components::ITriangulationOperations* GetInterfaceB() const;

 private:
  platform::Guid class_id_;
};

template <const platform::Guid& kClassId>
struct TgbComMPRClassClient : TgbComMPRBasisClient {
  TgbComMPRClassClient() : TgbComMPRBasisClient(kClassId) {}
};

using TgbComMPROperationsClient = TgbComMPRClassClient<components::CLSID_MprOperations>;
using TgbComObliqueOperationsClient = TgbComMPRClassClient<components::CLSID_ObliqueOperations>;
using TgbComTriangulationOperationsClient = TgbComMPRClassClient<components::CLSID_TriangulationOperations>;

}  // namespace NUV_image
