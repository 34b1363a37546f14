/*
 * Checks VOI windows and tables from reading to saving, and the softcopy module that ties them to
 * images. Loaded builds a set from attributes, and its items are compared as text or saved again
 * over attributes that are already there. The window lists get special care, since their lengths
 * may differ and all windows share one function. Mapping and equality are tested on single items.
 */
#include "module/presentation/voi_lut.h"

#include <gtest/gtest.h>

#include "module/presentation/softcopy_voi_lut.h"
#include "tests/data_sets.h"
#include "tests/modules/fields.h"

namespace ndl_impl {
namespace {

using enum ndl::ModuleNumber;
using ndl::TanVOILUTFactory;

constexpr TanTag kWidth = 0x0028'1051;
constexpr TanTag kExplanation = 0x0028'1055;
constexpr TanTag kFunction = 0x0028'1056;

// Two entries that start at the input 5, so the bounds of the table read 5 and 6.
const Attributes kTable = {Sequence(
    tags::kVOILUTSequence, {{{0x0028'3002, "2\\5\\16"}, {0x0028'3003, "ramp"}, {0x0028'3006, "1\\2"}}})};

// A null `explanations` leaves the attribute out, while "" adds an empty one.
Attributes Windows(const char* centers, const char* widths, const char* explanations = nullptr,
                   const char* function = "LINEAR") {
  const Attributes windows = {{tags::kWindowCenter, centers}, {kWidth, widths}, {kFunction, function}};
  return explanations ? windows + Attributes{{kExplanation, explanations}} : windows;
}

Attributes Image(const char* instance_uid) {
  return {Sequence(tags::kReferencedImageSequence, {{{0x0008'1150, "1.2"}, {0x0008'1155, instance_uid}}})};
}

TEST(VOILUT, ReadsWindowsAndThenTables) {
  // The bounds are the centre less and plus half the width: 40 and 400 give -160 and 240. Kind 1
  // is a table, 2 a linear window and 3 a sigmoid one. A centre without a width is dropped, and so
  // is a width of 0 or less, together with its explanation.
  const struct {
    const char* name;
    Attributes attributes;
    const char* want;  // kind, bounds, explanation
  } cases[] = {
      {"all", Windows("40\\400.5", "400\\2000", "SOFT \\BONE") + kTable,
       R"( 2=-160,240,"SOFT" 2=-599.5,1400.5,"BONE" 1=5,6,"ramp")"},
      {"fewer widths", Windows("40\\400", "400"), R"( 2=-160,240,"")"},
      {"widths of 0 and less", Windows("1\\2\\40", "0\\-9\\400", "A\\B\\C"), R"( 2=-160,240,"C")"},
      {"sigmoid", Windows("40", "400", "", "SIGMOID"), R"( 3=-160,240,"")"},
      {"an empty centre beside a table", Windows("", "400") + kTable, R"( 1=5,6,"ramp")"},
  };
  for (const auto& c : cases) {
    const auto set = Loaded<kVOILUT>(c.attributes);
    std::string read;
    for (const TanVOIObject& item : *set) {
      read +=
          Field(Shown(item.GetKind()), item.GetFirstMapped(), item.GetLastMapped(), item.GetExplanation());
    }
    EXPECT_EQ(read, c.want) << c.name;
  }
}

TEST(VOILUT, WindowsMapTheirInput) {
  // Goes through a data set because the number of bits comes from its own attribute. The item is
  // returned as a copy, so it outlives the set.
  const auto sigmoid = [](const char* bits_stored) {
    return Loaded<kVOILUT>(Windows("2048", "4096", "", "SIGMOID") +
                           Attributes{{tags::kBitsStored, bits_stored}})
        ->Front();
  };
  // The linear window reaches from -250.5 to 2250.5, and its edges are truncated toward zero. With
  // 12 bits, the input 0 gives 4095 / (1 + e^2), about 488, and 20000 comes so close to 4095 that
  // truncation leaves 4094. Results beyond the range of 32 bits stop at its maximum.
  const struct {
    const char* name;
    TanVOIObject window;
    const char* want;
  } cases[] = {
      {"linear", *TanVOILUTFactory::CreateLinearWindow(1000, 2501), "-250,0,2048,2250"},
      {"far away", *TanVOILUTFactory::CreateLinearWindow(1e12, 1),
       "2147483647,2147483647,2147483647,2147483647"},
      {"sigmoid", sigmoid("12"), "0,488,2047,4094"},
      {"sigmoid without bits", sigmoid(""), "0,0,0,0"},
      {"sigmoid with too many", sigmoid("65535"), "2147483647,2147483647,2147483647,2147483647"},
  };
  for (const auto& c : cases) {
    std::vector<std::int32_t> values;
    for (const std::int32_t input : {-20000, 0, 2048, 20000}) values.push_back(c.window.GetValue(input));
    EXPECT_EQ(Shown(values), c.want) << c.name;
  }
}

TEST(VOILUT, EqualWindowsShareFunctionAndExplanation) {
  TanVOIObject item;
  ASSERT_TRUE(item.SetSigmoidWindow(12, 40, 400, u"A"));
  EXPECT_TRUE(item.Equals(*TanVOILUTFactory::CreateSigmoidWindow(8, 40, 400, u"A")));
  EXPECT_FALSE(item.Equals(*TanVOILUTFactory::CreateLinearWindow(40, 400, u"A")));
  // Changes a copy, since `item` is still needed below.
  EXPECT_FALSE(item.Equals(TanVOIObject(item).SetExplanation(u"B")));
  // A width of 0 is refused and also empties the item, which then equals a new one.
  EXPECT_FALSE(item.SetLinearWindow(40, 0));
  EXPECT_TRUE(item.Equals(TanVOIObject()));
}

TEST(VOILUT, SavedWindowsFollowThoseThatAreThere) {
  // A saved table leaves the uneven lists "1\9" and "2.0" as they are, but a saved window first
  // cuts them to whole pairs: 9 goes for want of a width, and takes "X" with it. An earlier window
  // without an explanation gets an empty place, so that "B" stays with the second.
  const struct {
    const char* name;
    Attributes there, saved, want;
  } cases[] = {
      {"no window", Windows("1\\9", "2.0"), kTable, Windows("1\\9", "2.0") + kTable},
      {"decimals", {}, Windows("40.5", "0.7") + kTable, Windows("40.5", "0.7") + kTable},
      {"sigmoid", {}, Windows("1", "2", "", "SIGMOID"), Windows("1", "2", nullptr, "SIGMOID")},
      {"the function stays", Windows("1", "2"), Windows("3", "4", "", "SIGMOID"), Windows("1\\3", "2\\4")},
      {"first without explanation", {}, Windows("1\\3", "2\\4", "\\B"), Windows("1\\3", "2\\4", "\\B")},
      {"earlier without explanation", Windows("1", "2"), Windows("3", "4", "B"),
       Windows("1\\3", "2\\4", "\\B")},
      {"leftovers of no window", Windows("1\\9", "2", "\\X"), Windows("3", "4"), Windows("1\\3", "2\\4")},
  };
  for (const auto& c : cases) EXPECT_EQ(Saved(*Loaded<kVOILUT>(c.saved), c.there), Dumped(c.want)) << c.name;
}

TEST(VOILUT, AnEmptyItemEndsTheSave) {
  const auto set = Loaded<kVOILUT>(Windows("1\\3", "2\\4") + kTable);
  // The empty item lands between the two windows. The first window is still saved, but neither the
  // second nor the table, and the save reports failure.
  set->Insert(1);
  EXPECT_EQ(Saved(*set), "failed\n" + Dumped(Windows("1", "2")));
}

TEST(SoftcopyVOILUT, EachItemKeepsItsImages) {
  const Attributes window = Windows("40", "400");
  // The last item names no images and is kept all the same.
  const std::vector<Attributes> sound = {window + Image("3.1"), window + kTable + Image("3.2"), kTable};
  std::vector<Attributes> all = sound;
  // Images without a window or table make no item, and neither does a window whose image has no
  // instance UID.
  all.push_back(Image("3.3"));
  all.push_back(window + Image(""));

  const auto set = Loaded<kSoftcopyVOILUT>({Sequence(tags::kSoftcopyVOILUTSequence, all)});
  const auto copy = *set;
  // Changes the set after copying it: the copy must still save the old window, so the two can't
  // share items.
  set->Front().Front().SetLinearWindow(1, 2);
  EXPECT_EQ(Saved(copy), Dumped({Sequence(tags::kSoftcopyVOILUTSequence, sound)}));
}

}  // namespace
}  // namespace ndl_impl
