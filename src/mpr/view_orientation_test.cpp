/*
 * Checks the letters that name the patient's sides at the edges of an image, first against written
 * cases, then against geometry. The first test compares whole strings, so `Text` sets the four
 * edges in a fixed order with spaces between them. The second takes 2000 image positions and lets
 * `ExpectNames` work out from dot products what each edge may say, independently of the code under
 * test. The last one turns and flips a set of letters without any image.
 */
#include "mpr/view_orientation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>

#include "platform/text.h"

namespace NUV_image {
namespace {

using Vector = TgbViewImageOrientation::Vector;

// Clockwise from the left.
std::string Text(const EdgeLetters& letters) {
  return platform::Narrow(letters.left + u" " + letters.top + u" " + letters.right + u" " + letters.bottom);
}

// An edge names where it leads, so the left one is opposite to the row. For the axial case the row
// (1, 0, 0) leads to L and the column (0, 1, 0) to P, which gives R on the left, A on top and "R A
// L P" in all. The patient orientation names just the ways to the right and down: "L\P".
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
      {"half turned",
       {0.7, 0.7, 0},
       {-0.7, 0.7, 0},
       "RA LA LP RP",
       "RA H LP F",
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

// Whether the letters name, in order, the sides that `direction` leads to by more than half of its length.
void ExpectNames(const std::u16string& letters, const Vector& direction) {
  SCOPED_TRACE(platform::Narrow(letters));
  constexpr double kRounding = 0.00001;
  const std::map<char16_t, Vector> sides{{u'R', {-1, 0, 0}}, {u'L', {1, 0, 0}},  {u'A', {0, -1, 0}},
                                         {u'P', {0, 1, 0}},  {u'F', {0, 0, -1}}, {u'H', {0, 0, 1}}};
  // Shares are compared rather than letters, because two sides may be equally near and either may
  // then come first. For (0.707, 0.707, 0) both L and P have 0.707, so two letters are due; for
  // (1, 0, 0) the second share is 0 and one is due. A third side above one half isn't asked for.
  std::vector<double> shares, named;
  for (const auto& [letter, side] : sides) shares.push_back(Dot(side, direction));
  for (const char16_t letter : letters) named.push_back(Dot(sides.at(letter), direction));
  std::ranges::sort(shares, std::greater{});
  // This must stop the function on a mismatch, as the loop below reads `shares` by the index of a
  // letter.
  ASSERT_EQ(named.size(), shares[1] > 0.5 ? 2 : 1);
  for (std::size_t i = 0; i < named.size(); ++i) EXPECT_NEAR(named[i], shares[i], kRounding);
}

TEST(ViewOrientation, LettersNameTheTrueSidesHoweverTheImagesLie) {
  constexpr double kDiagonal = 0.707107;
  std::vector<std::pair<Vector, Vector>> images{{{kDiagonal, kDiagonal, 0}, {0, 0, -1}},
                                                {{kDiagonal, kDiagonal, 0}, {-kDiagonal, kDiagonal, 0}},
                                                {{0, kDiagonal, -kDiagonal}, {0, -kDiagonal, -kDiagonal}}};
  // Without a seed the sequence is the same in every run, so a failure can be repeated.
  std::mt19937 random;
  std::normal_distribution<> any;
  const auto direction = [&] {
    const Vector v{any(random), any(random), any(random)};
    return v * (1 / Length(v));
  };
  while (images.size() < 2000) {
    // The cross product makes the column perpendicular to the row; dividing by its length makes it
    // a unit vector again.
    const Vector row = direction(), across = Cross(row, direction());
    images.emplace_back(row, across * (1 / Length(across)));
  }
  for (const auto& [row, column] : images) {
    // Slices may be stacked either way along the normal. The factor 3 makes sure that the length
    // of the step has no influence on the letters.
    for (const Vector& step : {Cross(row, column), Cross(column, row)}) {
      SCOPED_TRACE(testing::PrintToString(row) + testing::PrintToString(column));
      const TgbViewImageOrientation orientation(row, column, step * 3);
      // With a positive slice order the last slice is at the top, so down the screen leads against
      // the step.
      const Vector down = step * (orientation.IsSliceOrderPositive() ? -1 : 1);
      const std::tuple<VolumePlane, Vector, Vector> planes[] = {{VolumePlane::kRowColumn, row, column},
                                                                {VolumePlane::kRowSlice, row, down},
                                                                {VolumePlane::kColumnSlice, column, down}};
      for (const auto& [plane, to_right, to_bottom] : planes) {
        const EdgeLetters letters = orientation.GetLetters(plane);
        ExpectNames(letters.left, to_right * -1);
        ExpectNames(letters.right, to_right);
        ExpectNames(letters.top, to_bottom * -1);
        ExpectNames(letters.bottom, to_bottom);
      }
      for (const PlaneCode code : {PlaneCode::kAxial, PlaneCode::kCoronal, PlaneCode::kSagittal}) {
        EXPECT_TRUE(orientation.FindPlane(code));
      }
    }
  }
}

// Turning by 90 moves each letter one edge clockwise: P goes from the bottom to the left, R from
// the left to the top. The flip comes after the turn: "P R A L" with left and right exchanged is
// "A R P L". A turn by 45 leaves the letters where they are.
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
