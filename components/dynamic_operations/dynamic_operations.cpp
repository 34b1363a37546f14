// The component's four classes, which differ only in the layout of their pixels.
#include "components/dynamic_operations/grey_levels.h"
#include "components/dynamic_operations/lens.h"
#include "components/dynamic_operations/turning.h"
#include "components/dynamic_operations/zoomer.h"
#include "platform/com/com_server.h"

namespace dynamic_operations {
namespace {

// One object made of all the parts. Each part is told the layout in the constructor, before a host
// can call it, and the call is qualified because every part has a SetLayout of its own.
template <Layout kLayout, typename... Parts>
class ObjectOf final : public platform::ComObject<Parts...> {
 public:
  ObjectOf() { (Parts::SetLayout(kLayout), ...); }
};

// The layout is a template argument, so each one yields a class and a factory of its own, reached
// through a plain function pointer.
template <Layout kLayout>
constexpr auto kServe = platform::CreateObject<platform::ClassFactory<
    ObjectOf<kLayout, GreyLevels, Zoomer, Turner, Lens, VerticalFlipper, HorizontalFlipper>>>;

// Pairs a class id with the function that serves it. The entries name only the fields that differ
// from the defaults of Layout.
constexpr struct {
  platform::Guid id;
  platform::Result (*serve)(const platform::Guid& interface_id, void** out);
} kClasses[] = {
    {components::CLSID_DynamicOperationsGrey8, kServe<Layout{}>},
    {components::CLSID_DynamicOperationsGrey16, kServe<Layout{.source_bytes = 2}>},
    {components::CLSID_DynamicOperationsRgb, kServe<Layout{.channels = 3}>},
    {components::CLSID_DynamicOperationsPlanarRgb, kServe<Layout{.planes = 3}>},
};

}  // namespace
}  // namespace dynamic_operations

PLATFORM_EXPORT platform::Result DllGetClassObject(const platform::Guid& class_id,
                                                   const platform::Guid& interface_id, void** out) {
  for (const auto& served : dynamic_operations::kClasses) {
    if (served.id == class_id) return served.serve(interface_id, out);
  }
  return platform::CLASS_E_CLASSNOTAVAILABLE;
}
