#include <gmock/gmock.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

using NUV_dicom::TransferSyntaxKind;
using testing::ElementsAre;

constexpr TanTag kTag = tags::kPixelSpacing;

TEST(AttributeReader, PutsUpWithAnyVR) {
  const struct {
    Attribute attribute;
    std::vector<double> decimals;
    std::vector<std::int16_t> shorts;
  } cases[] = {
      {{kTag, " 1.5\\\\1E\\-2e1 "}, {1.5, 0, 0, -20}, {}},
      {{kTag, ""}, {}, {}},
      {{kTag, "0.5\\0.25", "UN"}, {0.5, 0.25}, {}},
      {{kTag, "65535\\2", "US"}, {65535, 2}, {-1, 2}},
      {{kTag, "-2.75", "FD"}, {-2.75}, {-2}},
      {Sequence(kTag, {{{kTag, "1"}}}), {}, {}},
  };
  for (const auto& c : cases) {
    const auto file = FileWith({c.attribute}, TransferSyntaxKind::kExplicitBig);
    SCOPED_TRACE(Dump(file.GetContent()));
    const AttributeReader data(&file.GetContent());
    EXPECT_EQ(data.Decimals(kTag), c.decimals);
    EXPECT_EQ(data.Numbers<std::int16_t>(kTag), c.shorts);
    EXPECT_EQ(data.Number<std::int16_t>(kTag).has_value(), !c.shorts.empty());
    EXPECT_EQ(data.FirstItem(kTag).IsEmpty(), !c.attribute.items);
  }
}

TEST(AttributeWriter, KeepsDecimalsShortAndEmptyValuesInTheirPlaces) {
  auto file = FileWith({{kTag, "old"}});
  const NUV_dicom::TanDDEFactory factory(TransferSyntaxKind::kExplicitLittle);
  AttributeWriter target(file.GetContent(), *factory.Get());
  ASSERT_TRUE(target.Put(kTag, 6.123233995736766e-17, -1.0 / 3, 0.1, 512));
  ASSERT_TRUE(target.Put(tags::kImageType, "", "", "AXIAL"));
  EXPECT_THAT(target.Written().Texts(kTag),
              ElementsAre("6.1232339957E-17", "-0.3333333333333", "0.1", "512"));
  EXPECT_THAT(target.Written().Texts(tags::kImageType), ElementsAre("", "", "AXIAL"));
  EXPECT_FALSE(target.Put(tags::kRows, "text"));
  EXPECT_EQ(file.GetContent().Count(), 2);
}

}  // namespace
}  // namespace ndl_impl
