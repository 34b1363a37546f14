/*
 * Checks that shapes and tables load as items, that saving needs a shape with a name, and that an
 * item holding nothing can't be a source for copies.
 */
#include "module/presentation/presentation_lut.h"

#include <gtest/gtest.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

using Shape = ndl::PresentationLUTShape;

constexpr auto kModule = ndl::ModuleNumber::kPresentationLUT;

const Attributes kTable = {
    Sequence(tags::kPresentationLUTSequence, {{{0x0028'3002, "2\\0\\12"}, {0x0028'3006, "0\\4095"}}})};

Attributes Shaped(const char* shape) { return {{tags::kPresentationLUTShape, shape}}; }

TEST(PresentationLUT, IsAShapeOrATable) {
  const struct {
    Attributes attributes;
    Shape shape;
    std::int32_t value_of_100;
  } cases[] = {{Shaped(" IDENTITY "), Shape::kIdentity, 100},
               {Shaped("INVERSE"), Shape::kInverse, -100},
               {Shaped("inverse") + kTable, Shape::kIdentity, 4095}};
  // Lower-case "inverse" is no known name, so the last case has only the table's item. The table
  // has 2 entries from input 0, so 100 lies past its end and gives the last entry, 4095.
  for (const auto& c : cases) {
    const auto set = Loaded<kModule>(c.attributes);
    ASSERT_EQ(set->Count(), 1);
    EXPECT_EQ(set->Front().GetShape(), c.shape);
    EXPECT_EQ(set->Front().GetValue(100), c.value_of_100);
  }
}

TEST(PresentationLUT, SavesOnlyShapesThatHaveAName) {
  const auto set = Loaded<kModule>(Shaped("INVERSE") + kTable);
  EXPECT_EQ(Saved(*set, Shaped("IDENTITY")), Dumped(Shaped("INVERSE") + kTable));
  // The setter takes 7 because only `kNone` counts as empty. The missing name shows up first on
  // saving.
  ASSERT_TRUE(set->Front().SetShape(static_cast<Shape>(7)));
  EXPECT_EQ(Saved(*set), "failed\n");
}

TEST(PresentationLUT, AnItemThatHoldsNothingCannotBeCopied) {
  const auto set = Loaded<kModule>(Shaped("INVERSE"));
  TanPresentationLUTObject& nothing = set->Insert(ndl::kAtEnd);
  EXPECT_NO_THROW(nothing.Assign(nothing));
  EXPECT_THROW(set->Front().Assign(nothing), std::runtime_error);
  // Where `Assign` throws, `SetFrom` returns false, and the item is still the inverse shape
  // afterwards.
  EXPECT_FALSE(set->Front().SetFrom(nothing));
  EXPECT_TRUE(set->Front().Equals(*ndl::TanPresentationLUTFactory::CreateShape(Shape::kInverse)));
  // One item that holds nothing is enough to make copying the whole set fail.
  EXPECT_FALSE(TanDICOMObjectModuleSet<kModule>().Assign(*set));
}

}  // namespace
}  // namespace ndl_impl
