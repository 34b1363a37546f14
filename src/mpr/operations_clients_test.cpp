// The MPR-operations component, judged by reslicing in the plainest way.
#include "mpr/operations_clients.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <numbers>
#include <numeric>
#include <random>
#include <set>

#include "file/dicom_file.h"
#include "tests/wire.h"

namespace NUV_image {
namespace {

using namespace components;
using enum SlabMode;
using Plane = std::vector<std::uint16_t>;
using Triple = std::array<double, 3>;
using Values = std::vector<std::optional<double>>;

// The value that a sample must get when no voxel reaches it.
constexpr std::int32_t kFill = 77;
// Put into a plane before the component writes to it, so that a sample left out shows up in the
// comparison.
constexpr std::uint16_t kUntouched = 0xABCD;
constexpr SlabMode kModes[] = {kMiddle, kMinimum, kMean, kMaximum};

// Noise over the whole range of its sample type.
struct Stack {
  // `missing` is the number of a slice that has no data; -1 fits none. The table points into the
  // frames' own memory. Moving a stack keeps those pointers good, but a copy would still point
  // into the frames of its source.
  Stack(std::array<std::int32_t, 3> its_size, std::int32_t its_bits, bool its_sign, std::int32_t missing = -1)
      : size(its_size),
        bits(its_bits),
        is_signed(its_sign),
        frames(size[2], Blob(size[0] * size[1] * bits / 8)) {
    // Has the default seed, so each run tests the same noise.
    std::mt19937 random;
    for (Blob& frame : frames) {
      std::ranges::generate(frame, std::ref(random));
      // The table's length before the push is the number of the slice at hand.
      table.push_back(std::ssize(table) == missing ? nullptr : frame.data());
    }
  }

  VolumeDescription Describe(SlabMode mode) const {
    // Lends the table, so the stack must outlive any use of the description.
    return {table.data(), mode,      size[0],    size[1],    size[2],    1,
            bits,         is_signed, spacing[0], spacing[1], spacing[2], kFill};
  }
  std::uint8_t* Address(std::int32_t x, std::int32_t y, std::int32_t z) {
    // Rows lie in memory from the top down, while y grows upward. In a 4 x 4 slice of 16 bits, (1,
    // 0) is in the last row, at byte (3 * 4 + 1) * 2 = 26.
    return &frames[z][((size[1] - 1 - y) * size[0] + x) * bits / 8];
  }
  double Number(std::uint16_t sample) const { return is_signed ? static_cast<std::int16_t>(sample) : sample; }

  std::optional<double> Voxel(std::int32_t x, std::int32_t y, std::int32_t z) {
    if (x < 0 || y < 0 || z < 0 || x >= size[0] || y >= size[1] || z >= size[2] || !table[z]) return {};
    const std::uint8_t* at = Address(x, y, z);
    // Samples of 16 bits are put together low byte first, whatever the machine's own order.
    return bits == 8 ? *at : Number(at[0] | at[1] << 8);
  }

  // `point` is in mm from the centre.
  std::optional<double> Interpolated(const Triple& point) {
    // Weighs the eight voxels around the point, each by its nearness along the three axes; the
    // weights add up to 1.
    double sum = 0;
    for (std::int32_t corner = 0; corner < 8; ++corner) {
      double weight = 1, voxel[3];
      for (const std::int32_t axis : {0, 1, 2}) {
        // The centre of the volume is at half of size - 1: with 4 voxels, a point at 0 has the
        // place 1.5, between voxels 1 and 2.
        const double place = point[axis] / spacing[axis] + (size[axis] - 1) / 2.0;
        // Each bit of `corner` picks the lower or upper neighbour on one axis. Corner 5, binary
        // 101, is the upper one in x and z and the lower one in y.
        voxel[axis] = std::floor(place) + (corner >> axis & 1);
        weight *= 1 - std::abs(place - voxel[axis]);
      }
      const auto value = Voxel(voxel[0], voxel[1], voxel[2]);
      // A point exactly on the outermost voxel has a neighbour outside, but with no weight, and
      // still counts. If a missing voxel does weigh in, the whole point has no value.
      if (!value && weight > 1e-9) return {};
      sum += weight * value.value_or(0);
    }
    return sum;
  }

  // The size and the bits must stay declared before the frames, whose initialiser reads them.
  std::array<std::int32_t, 3> size;
  Triple spacing = {0.5, 0.8, 1.3};
  std::int32_t bits;
  bool is_signed;
  std::vector<Blob> frames;
  std::vector<const void*> table;
};

std::vector<Stack> Stacks() {
  std::vector<Stack> stacks;
  stacks.emplace_back(std::array{9, 6, 7}, 16, true);
  // Slice 4 of 10 is missing, so the planes through it must do without its voxels.
  stacks.emplace_back(std::array{4, 7, 10}, 16, false, 4);
  stacks.emplace_back(std::array{5, 4, 3}, 8, false);
  // One voxel wide and one slice deep, where an axis has no second voxel to interpolate with.
  stacks.emplace_back(std::array{1, 3, 1}, 16, true);
  return stacks;
}

double Combined(Values values, SlabMode mode) {
  // The middle value counts even if it is missing, and then gives the fill. Of four values it is
  // the third.
  if (mode == kMiddle) return values[values.size() / 2].value_or(kFill);
  // Must come before the minimum is looked for: an empty optional is less than any number and
  // would win.
  std::erase(values, std::nullopt);
  if (values.empty()) return kFill;
  if (mode != kMean) return *(mode == kMinimum ? std::ranges::min(values) : std::ranges::max(values));
  double sum = 0;
  for (const auto& value : values) sum += *value;
  return sum / values.size();
}

// `want` has the exact value of each sample, in the order of memory.
testing::AssertionResult IsRounded(const Stack& stack, const Plane& plane, const std::vector<double>& want) {
  if (plane.size() != want.size()) return testing::AssertionFailure() << "size " << plane.size();
  for (std::size_t i = 0; i < want.size(); ++i) {
    // Rounding to a whole number costs up to 0.5. The other 0.1 is room for small differences in
    // the arithmetic.
    if (std::abs(stack.Number(plane[i]) - want[i]) > 0.6) {
      return testing::AssertionFailure()
             << "sample " << i << " is " << stack.Number(plane[i]) << ", not " << want[i];
    }
  }
  return testing::AssertionSuccess();
}

class MprComponent : public testing::Test {
 protected:
  void SetUp() override {
    // A client that can't be created ends the test here, before a null interface is used. The
    // three pointers below are borrowed from the clients, which live as long as the test.
    ASSERT_TRUE(views_client.Create() && oblique_client.Create() && triangulation_client.Create());
    views = views_client.GetInterfaceA();
    oblique = oblique_client.GetOperationsInterface();
    triangulation = triangulation_client.GetInterfaceB();
  }

  // Takes the slabs in the order x, y, z, but returns the planes by view: view 0 is cut across z,
  // view 1 across y and view 2 across x. One pass at level 0 is expected to give the finished
  // planes.
  std::array<Plane, 3> Views(const VolumeDescription& volume, Slab x, Slab y, Slab z) {
    std::array planes = {Plane(volume.columns * volume.rows), Plane(volume.columns * volume.count),
                         Plane(volume.rows * volume.count)};
    EXPECT_TRUE(views->SetVolume(volume));
    views->SetPlanes(x, y, z);
    EXPECT_TRUE(views->ComputePass({planes[0].data(), planes[1].data(), planes[2].data()}, 0));
    return planes;
  }

  Plane Oblique(const VolumeDescription& volume, const ObliquePlane& where) {
    EXPECT_TRUE(oblique->SetVolume(volume) && oblique->SetPlane(where));
    // The size depends on the volume and the angle, so it can be asked only once both are set.
    Plane plane(oblique->GetWidth() * oblique->GetHeight(), kUntouched);
    EXPECT_TRUE(oblique->ComputePass(plane.data(), 0) && oblique->FinalPass(plane.data(), 15) &&
                oblique->Finish(plane.data()));
    return plane;
  }

  TgbComMPROperationsClient views_client;
  TgbComObliqueOperationsClient oblique_client;
  TgbComTriangulationOperationsClient triangulation_client;
  IMprOperations* views;
  IObliqueOperations* oblique;
  ITriangulationOperations* triangulation;
};

TEST_F(MprComponent, CutsTheMiddleOfARealSeries) {
  constexpr std::int32_t kSide = 16, kMiddleOfSide = 8;
  const std::filesystem::directory_iterator folder(SamplePath("dicomdirtests/98892001/CT5N"));
  // The set sorts the paths, since a folder is listed in no certain order. The stack below has
  // five slices, and so the folder must have five files.
  const std::set<std::filesystem::path> paths(begin(folder), end(folder));
  Stack stack({kSide, kSide, 5}, 16, true);
  std::array<Plane, 3> want;
  std::int32_t z = 5;  // the first file is the highest
  for (const auto& path : paths) {
    NUV_dicom::TanDicomFileObject file;
    ASSERT_EQ(file.ReadFromFile(path.native()), "");
    Plane pixels(kSide * kSide);
    std::memcpy(pixels.data(), file.GetContent().Find(NUV_dicom::tags::kPixelData)->Data().data(),
                2 * pixels.size());
    --z;
    for (std::int32_t i = 0; i < kSide; ++i) {
      // Replaces the noise by the file's rows. Row i goes to y = i, which `Address` stores from
      // the bottom up, so the slice is upside down in memory.
      std::memcpy(stack.Address(0, i, z), &pixels[i * kSide], 2 * kSide);
      want[1].push_back(pixels[kMiddleOfSide * kSide + i]);
      want[2].push_back(pixels[i * kSide + kMiddleOfSide]);
      // Each row goes in front of the earlier ones, because view 0 begins with the highest y.
      if (z == 2) want[0].insert(want[0].begin(), &pixels[i * kSide], &pixels[i * kSide] + kSide);
    }
  }
  // Sets the stack's spacing and names its parts at once. Slabs one voxel thick in the middle then
  // hit voxel 8 of 16 in x and y, and slice 2 of 5.
  const auto [x, y, slice] = stack.spacing = {0.488281, 0.488281, 2.5};
  EXPECT_EQ(Views(stack.Describe(kMean), {0, x}, {0, y}, {0, slice}), want);
}

// The voxels behind each sample of a view.
std::vector<double> PlainView(Stack& stack, std::int32_t view, Slab slab, SlabMode mode) {
  // The axis that the view looks along: z for view 0, y for view 1, x for view 2.
  const std::int32_t across = 2 - view, size = stack.size[across];
  const double spacing = stack.spacing[across];
  slab.thickness = std::max(slab.thickness, spacing);
  // The voxel nearest to where the slab begins. For 7 slices of 1.3 mm and a slab of 3 mm at 0.7,
  // that is 3.75 / 1.3 + 0.5 = 3.38, so slice 3; with two slices in the slab, the last is 4. The
  // small addend keeps an exact half from falling to the voxel below.
  const std::int32_t first =
      std::floor(((size * spacing - slab.thickness) / 2 + slab.position) / spacing + 0.5 + 1e-6);
  const std::int32_t last = first + std::floor(slab.thickness / spacing + 0.5) - 1;
  std::vector<double> samples;
  for (std::int32_t level = stack.size[view == 0 ? 1 : 2] - 1; level >= 0; --level) {
    for (std::int32_t c = 0; c < stack.size[view == 2 ? 1 : 0]; ++c) {
      Values values;
      // The limits are held to the volume, so a slab wholly outside gives the outermost voxel and
      // not the fill.
      for (std::int32_t n = std::clamp(first, 0, size - 1); n <= std::clamp(last, 0, size - 1); ++n) {
        values.push_back(view == 0   ? stack.Voxel(c, level, n)
                         : view == 1 ? stack.Voxel(c, n, level)
                                     : stack.Voxel(n, c, level));
      }
      samples.push_back(Combined(values, mode));
    }
  }
  return samples;
}

TEST_F(MprComponent, ViewsAreThoseOfAPlainReslice) {
  std::vector<Stack> stacks = Stacks();
  stacks.emplace_back(std::array{1030, 3, 2}, 16, false);
  for (Stack& stack : stacks) {
    for (const SlabMode mode : kModes) {
      // From slabs thinner than a voxel to one that holds the whole volume, and two that lie far
      // outside on either side.
      for (const Slab z : {Slab{0, 0}, {-0.9, 1}, {0.7, 3}, {-3, 5}, {4, 4}, {0, 99}, {-50, 2}, {50, 2}}) {
        // Indexed by view, hence handed to `Views` in reverse. The three differ, so that a mix-up
        // of axes would show.
        const Slab slabs[] = {z, {-z.position, z.thickness}, {z.position / 2, z.thickness / 2}};
        const auto planes = Views(stack.Describe(mode), slabs[2], slabs[1], slabs[0]);
        for (const std::int32_t view : {0, 1, 2}) {
          ASSERT_TRUE(IsRounded(stack, planes[view], PlainView(stack, view, slabs[view], mode)))
              << stack.size[0] << " wide, mode " << int(mode) << ", view " << view << " at " << z.position;
        }
      }
    }
  }
}

TEST_F(MprComponent, WritesOnlyTheViewsThatWereSetAndAreWanted) {
  const Stack stack({4, 4, 4}, 16, true);
  const auto all = Views(stack.Describe(kMean), {1, 1}, {1, 1}, {1, 1});
  const Plane untouched(16, kUntouched);
  for (const std::int32_t view : {0, 1, 2}) {
    std::array planes = {untouched, untouched, untouched}, copies = planes, want = planes;
    want[view] = all[view];
    const IMprOperations::Outputs outputs = {planes[0].data(), planes[1].data(), planes[2].data()};
    // Setting the volume again must forget the planes set by `Views` and in earlier rounds, or the
    // other two outputs would be written as well.
    views->SetVolume(stack.Describe(kMean));
    (views->*std::array{&IMprOperations::SetView0, &IMprOperations::SetView1,
                        &IMprOperations::SetView2}[view])({1, 1});
    // A pass without outputs must succeed too. The final pass must leave the finished plane as it
    // is.
    EXPECT_TRUE(views->ComputePass({}, 0) && views->ComputePass(outputs, 0) && views->FinalPass(outputs, 2));
    EXPECT_TRUE(views->CopyPlanes(outputs, {copies[0].data(), copies[1].data(), copies[2].data()}));
    EXPECT_EQ(copies, want);
  }
}

// Builds the picture from unit vectors: for each pixel it finds a point on the turned plane, steps
// through the slab along the normal, and interpolates at each layer.
std::vector<double> PlainOblique(Stack& stack, const ObliquePlane& plane, SlabMode mode) {
  const double c = std::cos(plane.degrees * std::numbers::pi / 180),
               s = std::sin(plane.degrees * std::numbers::pi / 180);
  const auto [nx, ny, nz] = stack.size;
  const auto [sx, sy, sz] = stack.spacing;
  const auto fit = [](double a, double b, double spacing) -> std::int32_t {
    // The diagonal of the side that the plane turns through, in whole pixels. The fraction is cut
    // off.
    return std::hypot(a, b) / spacing;
  };
  // Indexed by axis and base. The entries left empty are those whose base view looks along the
  // axis itself: turning about its own normal wouldn't tilt the plane.
  const struct {
    Triple right, down;
    std::int32_t width, height;
    double column_step, row_step;
  } layouts[3][3] = {{{{1, 0, 0}, {0, c, -s}, nx, fit(ny * sy, nz * sz, sy), sx, sy},
                      {{1, 0, 0}, {0, -s, -c}, nx, fit(ny * sy, nz * sz, sz), sx, sz},
                      {}},
                     {{{c, 0, -s}, {0, 1, 0}, fit(nx * sx, nz * sz, sx), ny, sx, sy},
                      {},
                      {{0, 1, 0}, {-s, 0, -c}, ny, fit(nx * sx, nz * sz, sz), sy, sz}},
                     {{},
                      {{c, s, 0}, {0, 0, -1}, fit(nx * sx, ny * sy, sx), nz, sx, sz},
                      {{-s, c, 0}, {0, 0, -1}, fit(nx * sx, ny * sy, sy), nz, sy, sz}}};
  const auto& [r, d, width, height, column_step, row_step] = layouts[plane.axis][plane.base];
  const Triple normal = {r[1] * d[2] - r[2] * d[1], r[2] * d[0] - r[0] * d[2], r[0] * d[1] - r[1] * d[0]};
  // The distance between layers, fitted to the voxels: along z it is the slice spacing, and at a
  // slant it lies between the spacings of the axes involved.
  const double layer_step = 1 / std::hypot(normal[0] / sx, normal[1] / sy, normal[2] / sz);
  // At least one layer, otherwise the nearest whole number: 3 mm at 1.3 mm a layer gives 2.8, so
  // 2.
  const std::int32_t layers = mode == kMiddle ? 1 : std::max(1.0, plane.slab.thickness / layer_step + 0.5);
  std::vector<double> samples;
  for (std::int32_t i = 0; i < width * height; ++i) {
    const double right = (i % width - (width - 1) / 2.0) * column_step * (plane.axis == 1 ? -1 : 1);
    // The sign decides which row comes first. About z, base 1 begins with the highest slice and
    // base 2 with the lowest.
    const double down =
        (i / width - (height - 1) / 2.0) * row_step * (plane.axis == 2 && plane.base == 1 ? 1 : -1);
    Values values;
    // Lays the layers evenly about the plane: two are at -0.5 and 0.5, three at -1, 0 and 1.
    for (double layer = (1 - layers) / 2.0; layer < layers / 2.0; ++layer) {
      Triple point;
      for (const std::int32_t axis : {0, 1, 2})
        point[axis] = r[axis] * right + d[axis] * down + normal[axis] * layer * layer_step;
      // The position moves the plane along the normal of the base view, not along its own tilted
      // one.
      point[2 - plane.base] += plane.slab.position;
      values.push_back(stack.Interpolated(point));
    }
    samples.push_back(Combined(values, mode));
  }
  return samples;
}

TEST_F(MprComponent, ObliquePlanesAreThoseOfAPlainReslice) {
  // The six pairs for which `PlainOblique` has a layout.
  const std::pair<std::uint8_t, std::uint8_t> turns[] = {{0, 0}, {0, 1}, {1, 0}, {1, 2}, {2, 1}, {2, 2}};
  const std::pair<double, Slab> places[] = {{0, {0, 0}},      {90, {0, 3}},  {180, {0.3, 2}}, {25, {-0.7, 0}},
                                            {-130, {1.1, 4}}, {60, {0, 30}}, {10, {40, 1}}};
  for (Stack& stack : Stacks()) {
    for (const SlabMode mode : kModes) {
      for (const auto& [axis, base] : turns) {
        for (const auto& [degrees, slab] : places) {
          const ObliquePlane plane = {axis, base, degrees, slab};
          ASSERT_TRUE(
              IsRounded(stack, Oblique(stack.Describe(mode), plane), PlainOblique(stack, plane, mode)))
              << stack.size[0] << " wide, mode " << int(mode) << ", axis " << +axis << ", base " << +base
              << " at " << degrees;
        }
      }
    }
  }
}

TEST_F(MprComponent, ProjectsAlongLongRaysOnSeveralCores) {
  Stack stack({20, 150, 5}, 16, true, 3);
  for (const auto& [degrees, mode] : {std::pair(0, kMean), {183, kMaximum}}) {
    // At 0 degrees the layers are 0.8 mm apart along y, so the slab of 120 mm has 150 of them on
    // each ray. Slice 3 is missing and leaves a row of fill.
    const ObliquePlane plane = {2, 1, 1.0 * degrees, {0, 150 * stack.spacing[1]}};
    EXPECT_TRUE(IsRounded(stack, Oblique(stack.Describe(mode), plane), PlainOblique(stack, plane, mode)));
  }
}

TEST_F(MprComponent, PicksTheVoxelThatMakesAProjectionBright) {
  Stack stack({20, 14, 5}, 8, false);
  // One voxel of 255 in a volume of ones is then the brightest spot of each projection, whatever
  // the angle.
  for (Blob& frame : stack.frames) std::ranges::fill(frame, 1);
  *stack.Address(14, 3, 1) = 255;
  ITriangulationOperations::Location found;
  for (double degrees = 0; degrees < 360; degrees += 30) {
    SCOPED_TRACE(degrees);
    const ObliquePlane plane = {2, 1, degrees, {0, 14 * stack.spacing[1]}};
    const Plane picture = Oblique(stack.Describe(kMaximum), plane);
    const auto [row, column] =
        std::div(std::int32_t(std::ranges::max_element(picture) - picture.begin()), oblique->GetWidth());
    ASSERT_TRUE(triangulation->SetVolume(stack.Describe(kMaximum)) && triangulation->SetPlane(plane));
    // The height counts slices from below, while rows count from the top: slice 1 of 5 shows in
    // row 3, and 5 - 3 - 0.25 = 1.75. The row found counts from the top as well, so y = 3 of 14
    // comes back as 11.
    ASSERT_TRUE(triangulation->Locate(column + 0.5, 5 - row - 0.25, found));
    EXPECT_EQ(std::tuple(found.column, found.row, found.slice), std::tuple(14, 14 - 3, 1.75));
  }

  // 30 pixels wide: the plane at 0 degrees has a margin of 5.
  ASSERT_TRUE(triangulation->SetVolume(stack.Describe(kMean)) &&
              triangulation->SetPlane({2, 1, 0, {0.1, 11}}));
  // With the mean the bright voxel isn't sought. The plane is at 0.1 / 0.8 + 6.5 = 6.6 in y, and
  // voxel 7 is expected.
  ASSERT_TRUE(triangulation->Locate(5 + 14.5, 1.5, found));
  EXPECT_EQ(std::tuple(found.column, found.row), std::tuple(14, 14 - 7));
  // In the margin to the left of the volume there is nothing to find.
  EXPECT_FALSE(triangulation->Locate(4.5, 1.5, found));
}

TEST_F(MprComponent, AnswersSizesWithoutSlices) {
  VolumeDescription volume = {.columns = 30, .rows = 40, .count = 7, .column_spacing = 0, .row_spacing = 0};
  // The passes succeed but write nothing, as there are no samples. A spacing of 0 counts as 1, so
  // the width is the diagonal of 30 x 40, which is 50.
  EXPECT_EQ(Oblique(volume, {2, 1, 30, {}}), Plane(50 * 7, kUntouched));
  EXPECT_EQ(oblique->GetWidth(), 50);
}

TEST_F(MprComponent, RefusesOrSurvivesWhatMakesNoSense) {
  const Stack stack({4, 4, 4}, 16, true);
  const std::function<void(VolumeDescription&)> faults[] = {
      [](auto& v) { v.samples_per_pixel = 3; },
      [](auto& v) { v.bits_allocated = 32; },
      [](auto& v) { v.rows = 0; },
      [](auto& v) { v.count = 40000; },
      [](auto& v) { v.row_spacing = NAN; },
      [](auto& v) { v.mode = SlabMode{4}; },
      [](auto& v) {
        v.sliding = SlidingSlices{4, 0};
      },
      [](auto& v) {
        v.sliding = SlidingSlices{4, 4, {}, {1e9}};
      },
      // Small slices that slide through gigabytes.
      [](auto& v) {
        v.columns = v.rows = 30000, v.sliding = SlidingSlices{4, 4};
      },
  };
  Plane plane(16);
  for (const auto& spoil : faults) {
    VolumeDescription volume = stack.Describe(kMean);
    spoil(volume);
    // `||` goes on only after a false, so both calls are made: after a refused volume, a pass must
    // fail too.
    EXPECT_FALSE(views->SetVolume(volume) || views->ComputePass({plane.data()}, 0));
    EXPECT_FALSE(oblique->SetVolume(volume) || oblique->SetPlane({}) ||
                 oblique->ComputePass(plane.data(), 0));
  }
  VolumeDescription volume = stack.Describe(kMean);
  for (const double wild : {1e300, -1e300, double{NAN}}) {
    // Only success is asked for here, not what the planes contain.
    Views(volume, {wild, 1}, {0, wild}, {wild, wild});
    // `Oblique` expects the plane to be accepted, so NaN is tried as a thickness only and a huge
    // number stands in as the position.
    Oblique(volume, {0, 0, 10, {std::isnan(wild) ? 1e9 : wild, wild}});
    Oblique(volume, {2, 1, 1e-9, {0, wild}});
  }
  // A plane turned about its own normal, an axis that doesn't exist, and an angle that is no
  // number.
  EXPECT_FALSE(oblique->SetPlane({0, 2, 0, {}}) || oblique->SetPlane({3, 0, 0, {}}) ||
               oblique->SetPlane({0, 0, NAN, {}}));
  volume.slice_spacing = 1e9;
  // Either call may refuse; the test doesn't say which.
  EXPECT_FALSE(oblique->SetVolume(volume) && oblique->SetPlane({}));
  // 32,000 x 4,000 pixels from 16,000 voxels.
  EXPECT_TRUE(oblique->SetVolume({.columns = 2,
                                  .rows = 2,
                                  .count = 4000,
                                  .column_spacing = 0.001,
                                  .row_spacing = 16,
                                  .slice_spacing = 1}));
  // The volume itself is small and accepted. Only the turned plane is too large: its width is 2 *
  // 16 mm in pixels of 0.001 mm.
  EXPECT_FALSE(oblique->SetPlane({2, 1, 30, {}}));
}

}  // namespace
}  // namespace NUV_image
