#include "mpr/view_orientation.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace NUV_image {
namespace {

using Vector = TgbViewImageOrientation::Vector;

// Clockwise from the left.
std::string Text(const EdgeLetters& letters) {
  return platform::Narrow(letters.left + u" " + letters.top + u" " + letters.right + u" " + letters.bottom);
}

TEST(ViewOrientation, NamesTheSidesOfImagesAndOfTheirVolumes) {
  const struct {
    const char* name;
    Vector row, column;
    const char *image, *row_slice, *patient_orientation;
    VolumePlane axial;
  } cases[] = {
      {"axial", {1, 0, 0}, {0, 1, 0}, "R A L P", "R H L F", "L\\P", VolumePlane::kRowColumn},
      {"axial, prone", {-1, 0, 0}, {0, -1, 0}, "L P R A", "L H R F", "R\\A", VolumePlane::kRowColumn},
      {"coronal", {1, 0, 0}, {0, 0, -1}, "R H L F", "R A L P", "L\\F", VolumePlane::kRowSlice},
      {"sagittal", {0, 1, 0}, {0, 0, -1}, "A H P F", "A R P L", "P\\F", VolumePlane::kRowSlice},
      {"turned", {0.8, 0.6, 0}, {-0.6, 0.8, 0}, "RA AL LP PR", "RA H LP F", "L\\P", VolumePlane::kRowColumn},
      {"tilted", {1, 0, 0}, {0, 0.8, -0.6}, "R AH L PF", "R HA L FP", "L\\P", VolumePlane::kRowColumn},
      {"half is no slant",
       {0.866, 0.5, 0},
       {-0.5, 0.866, 0},
       "R A L P",
       "R H L F",
       "L\\P",
       VolumePlane::kRowColumn},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const TgbViewImageOrientation orientation(c.row, c.column);
    EXPECT_EQ(Text(orientation.GetLetters()), c.image);
    EXPECT_EQ(Text(orientation.GetLetters(VolumePlane::kRowSlice)), c.row_slice);
    EXPECT_EQ(orientation.GetPatientOrientationText(), c.patient_orientation);
    EXPECT_EQ(orientation.FindPlane(PlaneCode::kAxial), c.axial);
  }
}

TEST(ViewOrientation, LettersTurnAndFlipWithTheImage) {
  const std::pair<ViewOrientation, const char*> cases[] = {
      {{90}, "P R A L"}, {{180}, "L P R A"},      {{-90}, "A L P R"},
      {{45}, "R A L P"}, {{90, true}, "A R P L"}, {{0, false, true}, "R P L A"},
  };
  for (const auto& [orientation, want] : cases) {
    EXPECT_EQ(Text(EdgeLetters{u"R", u"A", u"L", u"P"}.Turned(orientation)), want);
  }
}

}  // namespace
}  // namespace NUV_image
