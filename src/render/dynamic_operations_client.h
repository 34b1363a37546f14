#pragma once

#include <cstdint>

#include "include/components/dynamic_operations.h"
#include "platform/com/com_client.h"

namespace NUV_image {

// One object of the component that does the pixel work, for one thread.
class TgbComDynamicOperationsClient
    : public nuv_com::component_client<components::kDynamicOperationsLibrary> {
 public:
  // False, and no error text, for pixels that the component has no class for.
  bool Create(std::int32_t samples_per_pixel, std::int32_t bits_allocated, bool is_planar) {
    using namespace components;
    if (samples_per_pixel == 3) {
      return component_client::Create(is_planar ? CLSID_DynamicOperationsPlanarRgb
                                                : CLSID_DynamicOperationsRgb);
    }
    return samples_per_pixel == 1 && (bits_allocated == 8 || bits_allocated == 16) &&
           component_client::Create(bits_allocated == 8 ? CLSID_DynamicOperationsGrey8
                                                        : CLSID_DynamicOperationsGrey16);
  }

  // Borrowed; null without an object.
  components::IGreyLevels* GetInterface1() const { return Get<components::IGreyLevels>(); }
  components::IZoom* GetInterface2() const { return Get<components::IZoom>(); }
  components::IRotation* GetInterface3() const { return Get<components::IRotation>(); }
  components::IMagnifier* GetInterface4() const { return Get<components::IMagnifier>(); }
  components::IVerticalFlip* GetInterface5() const { return Get<components::IVerticalFlip>(); }
  components::IHorizontalFlip* GetInterface6() const { return Get<components::IHorizontalFlip>(); }
};

}  // namespace NUV_image
