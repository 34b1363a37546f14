/*
 * Runs BuildPresentationStates() on module sets made from attributes and compares the records as
 * text. A test fills `own` and calls AddState() for each state; Records() then builds the set for
 * one image and writes each record's label, followed by what its views hold. The last two tests
 * check what reading makes of an image's rescale and window, and of state files on disk.
 */
#include "stack/states/state_building.h"

#include <gmock/gmock.h>

#include "tests/command.h"
#include "tests/data_sets.h"
#include "tests/scratch_folder.h"
#include "tests/wire.h"

namespace ndl {
namespace {

using enum ModuleNumber;
using namespace NUV_dicom::tags;
using testing::ElementsAre;

constexpr char kClassUID[] = "1.2.3";

Attributes Window(const char* center) { return {{kWindowCenter, center}, {0x0028'1051, "400"}}; }
Attributes Rescale(const char* slope) { return {{kRescaleIntercept, "-1024"}, {0x0028'1053, slope}}; }

// Of a frame, or with "0" of all.
Attributes Naming(const char* instance, const char* frame = "0") {
  return {Sequence(kReferencedImageSequence,
                   {{{0x0008'1150, kClassUID}, {0x0008'1155, instance}, {0x0008'1160, frame}}})};
}

// The first number of `corner` is what Records() writes, and so tells the areas apart.
Attributes Area(const char* corner) {
  return {
      {0x0070'0052, corner}, {0x0070'0053, "64\\64"}, {0x0070'0100, "SCALE TO FIT"}, {0x0070'0102, "1\\1"}};
}

Attributes Windows(std::vector<Attributes> items) { return {Sequence(kSoftcopyVOILUTSequence, items)}; }
const Attributes kNote = {
    {0x0070'0002, "L"},
    Sequence(0x0070'0008,
             {{{0x0070'0004, "PIXEL"}, {0x0070'0006, "lesion"}, {0x0070'0014, "1\\1"}, {0x0070'0015, "N"}}})};
const Attributes kFlip = {{kImageHorizontalFlip, "Y"}, {0x0070'0042, "0"}};
// With an offset of -2, the mask of a frame is the one two places further on.
const Attributes kMasks = {Sequence(kMaskSubtractionSequence, {{{0x0028'6101, "TID"}, {0x0028'6120, "-2"}}})};

ModuleSets Own(const Attributes& attributes) {
  ModuleSets sets;
  ReadPresentationModuleSets(sets, FileWith(attributes));
  return sets;
}

class StateBuilding : public testing::Test {
 protected:
  // `series` has what each of its series names.
  void AddState(const char* label, std::vector<Attributes> series, const Attributes& modules) {
    for (Attributes& item : series) item.emplace_back(kSeriesInstanceUID, "1.9");
    ModuleSets& sets = states.emplace_back(Own(modules));
    // A state needs both of these: its label comes from the first, and the images that it names
    // from the second.
    sets.push_back(Loaded<kIdentification>({{kInstanceNumber, "1"}, {0x0070'0080, label}}));
    sets.push_back(Loaded<kRelationship>({Sequence(kReferencedSeriesSequence, series)}));
  }

  // Each record's label, and what its views hold.
  std::vector<std::string> Records(ImageFacts image) const {
    image.class_uid = kClassUID;
    TanStackViewPresentationStateSet set([] { ADD_FAILURE(); });
    BuildPresentationStates(set, own, states, image);
    std::vector<std::string> records;
    for (const auto& record : set.Records) {
      // With `ate`, what follows goes behind the label and not over it.
      std::ostringstream text(record.Label, std::ios::ate);
      const auto& [voi, modality, presentation, palette] = record.LookupTables;
      const auto& [areas, transformation] = record.Settings;
      if (modality.IsShown()) text << " slope " << modality.GetActive().GetFormula()->slope;
      if (voi.IsShown()) text << " window " << voi.GetActive().GetFormula()->center;
      // Areas and notes are counted, because inserting items one by one leaves the switch of a
      // list alone.
      for (std::int32_t i = 0; i < areas.Count(); ++i)
        text << " area " << areas.At(i).GetTopLeftHandCorner().x;
      for (std::int32_t i = 0; i < record.Objects.GraphicAnnotation.Count(); ++i) text << " note";
      if (transformation.IsShown()) text << " flip";
      if (record.Operations.MaskOperations.IsShown()) text << " mask";
      records.push_back(text.str());
    }
    return records;
  }

  ModuleSets own;
  std::vector<ModuleSets> states;
};

TEST_F(StateBuilding, GivesAnImageTheStatesThatNameIt) {
  // The 99 must not show up: an image's softcopy windows aren't attached to its own record, nor a
  // state's plain window to that of the state.
  own = Own(Window("40") + Rescale("2") + Windows({Window("99")}));
  AddState("ALL", {{}}, kFlip + Window("99"));
  AddState("SERIES", {Naming("1.1"), Naming("1.2")}, Rescale("3"));
  AddState("FRAME", {Naming("1.1", "2")}, kFlip);
  const auto usual = "DEFAULT slope 2 window 40";
  // Index 1 is frame 2, which FRAME names; index 2 in the next check isn't.
  EXPECT_THAT(Records({"", "1.1", 1}), ElementsAre(usual, "ALL flip", "SERIES slope 3", "FRAME flip"));
  EXPECT_THAT(Records({"", "1.1", 2}), ElementsAre(usual, "ALL flip", "SERIES slope 3"));
  EXPECT_THAT(Records({"", "1.2", 1}), ElementsAre(usual, "ALL flip", "SERIES slope 3"));
  EXPECT_THAT(Records({"", "1.3"}), ElementsAre(usual, "ALL flip"));
}

TEST_F(StateBuilding, GoesByTheReferencesOfItemsThatHaveTheirOwn) {
  AddState(
      "S", {Naming("1.1")},
      Windows({Window("10"), Window("20") + Naming("1.1")}) +
          Attributes{Sequence(kDisplayedAreaSelectionSequence,
                              {Area("1\\1") + Naming("1.1"), Area("2\\1") + Naming("1.2"), Area("3\\1")}),
                     Sequence(0x0070'0001, {kNote + Naming("1.2")})});
  // Both windows apply, and the later replaces the earlier. Area 3 names no image and follows the
  // state, which names 1.1.
  EXPECT_THAT(Records({"", "1.1"}), ElementsAre("DEFAULT", "S window 20 area 1 area 3"));
  // The state doesn't name this image, but one area and the note do, and that earns it a record.
  EXPECT_THAT(Records({"", "1.2"}), ElementsAre("DEFAULT", "S area 2 note"));
  EXPECT_THAT(Records({"", "1.3"}), ElementsAre("DEFAULT"));
}

TEST_F(StateBuilding, MergesSuccessiveStatesOfOneLabel) {
  AddState("DEFAULT", {{}}, kFlip);
  AddState("A", {{}}, Rescale("2") + kFlip);
  AddState("A", {{}}, Rescale("3"));
  AddState("DEFAULT", {{}}, Rescale("4"));
  // The second A replaces slope 2 with 3 and leaves the flip of the first. The last DEFAULT finds
  // A in the last place and gets a record of its own.
  EXPECT_THAT(Records({"", "1.1"}), ElementsAre("DEFAULT flip", "A slope 3 flip", "DEFAULT slope 4"));
}

TEST_F(StateBuilding, LeavesALossyImageTheValuesOfItsOwnRescale) {
  AddState("S", {{}}, Rescale("3") + Windows({Window("10")}) + kFlip);
  const ImageFacts lossy = {.class_uid = "", .instance_uid = "1.1", .is_lossy_jpeg = true};
  EXPECT_THAT(Records(lossy), ElementsAre("DEFAULT", "S slope 3 window 10 flip"));
  own = Own(Rescale("2"));
  // With a rescale of its own, the lossy image takes neither slope 3 nor window 10 from the state,
  // while the flip still applies.
  EXPECT_THAT(Records(lossy), ElementsAre("DEFAULT slope 2", "S flip"));
}

TEST_F(StateBuilding, GivesMasksToThoseWhoNameThem) {
  const ImageFacts in_long_file = {"", "1.1", 3, 10}, in_short_file = {"", "1.1", 3, 5};
  AddState("S", {{}}, kMasks);
  EXPECT_THAT(Records(in_long_file), ElementsAre("DEFAULT", "S mask"));
  // Frame 3 would need 3 + 2 = 5 as its mask, and the indices of this file end at 4.
  EXPECT_THAT(Records(in_short_file), ElementsAre("DEFAULT", "S"));
  own = Own(kMasks);
  EXPECT_THAT(Records(in_long_file), ElementsAre("DEFAULT mask", "S mask"));
}

TEST_F(StateBuilding, GivesTheCTOfThreeCamerasItsFixedRescale) {
  const auto of = [](const char* modality, const char* model) {
    return Window("40") + Attributes{{kModality, modality}, {0x0008'1090, model}, {0x0028'1055, "SOFT"}};
  };
  const Attributes table = {
      Sequence(kModalityLUTSequence,
               {{{0x0028'3002, "2\\0\\16", "US"}, {0x0028'3004, "HU"}, {0x0028'3006, "1\\2", "OW"}}})};
  const Attributes sigmoid = {{kBitsStored, "12"}, {0x0028'1056, "SIGMOID"}};
  // The expected window is the file's, taken back to stored values and on with intercept -1000:
  // (40 + 1024) / 2 - 1000 = -468, with the width 400 / 2 = 200. Without a rescale, or with slope
  // 0, it is 40 - 1000 = -960. A space after the model doesn't matter, but its case does. A
  // modality table or another modality leaves the window alone.
  const struct {
    Attributes image;
    double intercept;  // 0 for a table
    ndl_impl::WindowFormula window;
  } cases[] = {{of("CT", "VARICAM") + Rescale("2"), -1000, {-468, 200, u"SOFT"}},
               {of("CT", "QUASAR"), -1000, {-960, 400, u"SOFT"}},
               {of("CT", "INFINIA ") + Rescale("0") + sigmoid, -1000, {-960, 400, u"SOFT", 12}},
               {of("CT", "INFINIA") + table, 0, {40, 400, u"SOFT"}},
               {of("CT", "Infinia") + Rescale("2"), -1024, {40, 400, u"SOFT"}},
               {of("MR", "VARICAM") + Rescale("2"), -1024, {40, 400, u"SOFT"}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    own = Own(c.image);
    const auto* rescale = FindModuleSet<kModalityLUT>(own)->Front().GetFormula();
    EXPECT_EQ(rescale ? rescale->intercept : 0, c.intercept);
    EXPECT_EQ(*FindModuleSet<kVOILUT>(own)->Front().GetFormula(), c.window);
  }
}

TEST_F(StateBuilding, ReadsEachUsableStateFileOnce) {
  const ScratchFolder folder;
  const std::string image = SamplePath("MR_small.dcm"), state = folder.Path("state"),
                    unrelated = folder.Path("unrelated");
  ASSERT_EQ(OutputOf("dcmpsmk " + image + " " + state + " && cp " + state + " " + unrelated +
                     " && dcmodify -e ReferencedSeriesSequence " + unrelated),
            "");
  // Left out are the path without a file, the image, the state without references and the second
  // mention of the first state.
  states = ReadPresentationStates(std::array{folder.Path("missing"), state, image, unrelated, state});
  ASSERT_EQ(states.size(), 1);

  const auto& named = FindModuleSet<kRelationship>(states.front())->Front().ReferencedImages().Front();
  TanStackViewPresentationStateSet set({});
  // The image is the one that the state names, and `own` is empty, so the window and the LUT below
  // must come from the state.
  BuildPresentationStates(set, own, states, {named.GetSOPClassUID(), named.GetSOPInstanceUID()});
  ASSERT_EQ(set.Records.size(), 2);
  const auto& record = set.Records.back();
  EXPECT_EQ(record.Label, "UNNAMED");
  // Older than the default record, which has the latest date and time, and so behind it in a
  // sorted set.
  EXPECT_TRUE(PresentationStateLess(record, set.Records.front()));
  EXPECT_EQ(record.LookupTables.VOILUT.GetActive().GetFormula()->center, 600);
  EXPECT_TRUE(record.LookupTables.PresentationLUT.IsShown());
}

}  // namespace
}  // namespace ndl
