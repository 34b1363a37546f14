#pragma once

#include "include/components/reconstruction.h"
#include "platform/com/com_client.h"

namespace NUV_image_reconstruction {

// Holds no object before `Create`. For one thread at a time.
class TgbComImageSetsReconstructionClient
    : public nuv_com::component_client<components::kReconstructionLibrary> {
 public:
  bool Create() { return component_client::Create(components::CLSID_ImageSetsReconstruction); }
  // Borrowed until the next `Create`; null without an object.
  components::IImageSetsReconstruction* GetReconstructionInterface() const {
    return Get<components::IImageSetsReconstruction>();
  }
};

}  // namespace NUV_image_reconstruction
