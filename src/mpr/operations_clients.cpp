/*
 * Makes the object of the class named at construction, and gets interfaces from it through the
 * base client, so that one type serves all three classes.
 */
#include "mpr/operations_clients.h"

namespace NUV_image {

using namespace components;

bool TgbComMPRBasisClient::Create() { return component_client::Create(class_id_); }

IMprOperations* TgbComMPRBasisClient::GetInterfaceA() const { return Get<IMprOperations>(); }

IObliqueOperations* TgbComMPRBasisClient::GetOperationsInterface() const { return Get<IObliqueOperations>(); }

ITriangulationOperations* TgbComMPRBasisClient::GetInterfaceB() const {
  return Get<ITriangulationOperations>();
}

}  // namespace NUV_image
