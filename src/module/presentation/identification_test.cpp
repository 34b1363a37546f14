/*
 * Loads, saves and copies identification items through data sets built in memory. One test settles
 * which attributes an item can't do without, the other follows a single item through reading,
 * saving, copying, a refused and an accepted `Set`, and `Clear`.
 */
#include "module/presentation/identification.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

constexpr auto kModule = ndl::ModuleNumber::kIdentification;
constexpr TanTag kLabel = 0x0070'0080;
constexpr TanTag kDescription = 0x0070'0081;
constexpr TanTag kDate = 0x0070'0082;
constexpr TanTag kCreator = 0x0070'0084;

const Attributes kNamed = {{tags::kInstanceNumber, "7"}, {kLabel, "KEY"}};

TEST(Identification, NeedsALabelAndANumberThatIsNotNegative) {
  // Answers -1 when reading gave no item, so no expected instance number may be -1 itself.
  const auto number = [](const Attributes& attributes) {
    const auto set = Loaded<kModule>(attributes);
    return set->IsEmpty() ? -1 : set->Front().GetInstanceNumber();
  };
  EXPECT_EQ(number(kNamed), 7);
  // An empty number still counts as present and reads as 0, while the last case below, without the
  // attribute, gives no item.
  EXPECT_EQ(number(kNamed + Attributes{{tags::kInstanceNumber, ""}}), 0);
  EXPECT_EQ(number(kNamed + Attributes{{tags::kInstanceNumber, "-3"}}), -1);
  EXPECT_EQ(number(kNamed + Attributes{{kLabel, "  "}}), -1);
  EXPECT_EQ(number(Without(kNamed, kLabel)), -1);
  EXPECT_EQ(number(Without(kNamed, tags::kInstanceNumber)), -1);
}

TEST(Identification, TheCreationDateIsNeitherCopiedNorSaved) {
  const auto set = Loaded<kModule>(kNamed + Attributes{{kDate, "20240229"}, {kCreator, "Doe^J\xE9"}});
  auto& item = set->Front();
  EXPECT_EQ(item.GetContentCreatorsName(), u"Doe^Jé");
  // The target's own date, 19990101, outlives the save although the item holds 20240229. The old
  // description is emptied, since the item has none.
  EXPECT_EQ(Saved(*set, {{kDescription, "old"}, {kDate, "19990101"}}),
            Dumped(kNamed + Attributes{{kDescription}, {kDate, "19990101"}, {kCreator, "Doe^J\xE9"}}));
  EXPECT_EQ(ndl::TanPresentationStateIdentificationFactory::CreateCopy(item)->GetPresentationCreationDate(),
            "");

  EXPECT_FALSE(item.Set(-1, "NEW"));
  EXPECT_EQ(item.GetContentLabel(), "KEY");
  // The accepted call names no creator, so the one that was loaded goes. The creation date
  // survives even `Clear`.
  EXPECT_TRUE(item.Set(1, "NEW"));
  EXPECT_EQ(item.GetContentCreatorsName(), u"");
  item.Clear();
  EXPECT_EQ(item.GetPresentationCreationDate(), "20240229");
}

}  // namespace
}  // namespace ndl_impl
