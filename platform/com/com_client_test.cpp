/*
 * Takes component clients through having no object, having one, being refused a class and finding
 * no library, and checks the interfaces and error texts that follow.
 */
#include "platform/com/com_client.h"

#include <gmock/gmock.h>

#include "include/components/data_broker.h"
#include "include/components/decompressor.h"

namespace nuv_com {
namespace {

// Both members are protected in the base, so the tests need them made public here.
template <const char* kLibrary>
struct Client : component_client<kLibrary> {
  using component_client<kLibrary>::Create;
  using component_client<kLibrary>::Get;
};

TEST(ComponentClient, HandsOutTheInterfacesOfItsLatestObject) {
  Client<components::kDecompressorLibrary> client;
  EXPECT_FALSE(client.Get<components::IRleDecompressor>());

  ASSERT_TRUE(client.Create(components::CLSID_Decompressor));
  EXPECT_EQ(client.error_text(), "");
  EXPECT_EQ(client.Get<components::IJpegDecompressor>()->CommandA(), platform::S_OK);
  EXPECT_FALSE(client.Get<NUV_dicom_com::IDataBroker>());

  // This library doesn't serve the class. `Create` dropped the earlier object before it asked, so
  // the interface that was offered above is gone as well.
  EXPECT_FALSE(client.Create(components::CLSID_DataBroker));
  EXPECT_EQ(client.error_text(), "Class not offered");
  EXPECT_FALSE(client.Get<components::IRleDecompressor>());
}

TEST(ComponentClient, GivesTheSystemsReasonForAMissingLibrary) {
  // Static, because a pointer can be a template argument only if it points to static storage.
  static constexpr char kMissing[] = "Missing.dll";
  Client<kMissing> client;
  EXPECT_FALSE(client.Create(components::CLSID_Decompressor));
  EXPECT_THAT(client.error_text(), testing::EndsWith("No such file or directory"));
}

}  // namespace
}  // namespace nuv_com
