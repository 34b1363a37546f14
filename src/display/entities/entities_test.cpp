/*
 * Checks pixel buffers, notes, shapes and the lists that hold them, mostly by drawing onto small
 * canvases and comparing the result as text. Where a test draws into a buffer, the entity's own
 * size counts and not its place in the window. Tables of cases build a fresh list for each entry,
 * while the other tests change one object step by step, so the order of their lines matters.
 */
#include <gtest/gtest.h>

#include "display/entities/note.h"
#include "display/entities/pixel_buffer.h"
#include "display/entities/shape.h"
#include "display/entities/shape_lists.h"
#include "storage/allocators.h"
#include "tests/pictures.h"

namespace NUV_image {
namespace {

using namespace pictures;
using namespace platform;

constexpr Pen kPen{kWhite};

// The bitmap lives only until the return, while the tests draw the buffer later. The reference is
// good for as long as the list keeps the buffer.
iPIXEL_BUFFER& Add(TgbPixelBuffers& buffers, std::string_view picture) {
  const Bitmap bitmap = FromText(picture);
  return *buffers.AddPixelBuffer(bitmap.bytes(), bitmap.size());
}

// Drawing must also report success, so a right picture from a failed call does not pass.
std::string Shown(iDISPLAY_ENTITY& entity, std::string_view like) {
  return Drawn(like, [&](const Canvas& canvas) { EXPECT_TRUE(entity.Draw(canvas)); });
}

// A picture of 2 by 2 in a rectangle of 5 by 3 starts at column (5 - 2) / 2 = 1 and row (3 - 2) /
// 2 = 0. In the second case it starts at (1, 1), the offset moves it to (3, 2), and only its first
// pixel is still inside. The largest offset must not wrap round and bring the picture back into
// view.
TEST(PixelBuffer, IsCentredMovedAndCutToItsRectangle) {
  const struct {
    Rect rect;
    Point offset;
    const char* want;
  } cases[] = {
      {{0, 0, 5, 3}, {0, 0}, ".rg../.b#../....."},         {{1, 1, 4, 3}, {2, 1}, "...../...../...r."},
      {{1, 1, 2, 2}, {0, 0}, "...../.r.../....."},         {{0, 0, 5, 3}, {-2, -1}, "#..../...../....."},
      {{0, 0, 5, 3}, {INT32_MAX, 0}, "...../...../....."},
  };
  for (const auto& c : cases) {
    TgbPixelBuffers buffers;
    // The offset is set before the rectangle, so the place has to be worked out anew when the
    // rectangle comes.
    Add(buffers, "rg/b#").SetOffset(c.offset);
    buffers.SetRect(c.rect);
    EXPECT_EQ(Shown(buffers, c.want), c.want);
  }
}

TEST(PixelBuffer, LeavesOutItsKeyOnCanvasAndInBuffer) {
  TgbPixelBuffers buffers;
  Add(buffers, "rb/gr");
  // With transparency on, the background colour becomes the key: red pixels are skipped, and the
  // white below them stays.
  buffers.SetBackgroundColor(kRed);
  buffers.SetTransparent(true);
  Bitmap canvas = FromText("##/##"), buffer = canvas;
  EXPECT_TRUE(buffers.DrawClipped(canvas.canvas(), {0, 0, 2, 2}));
  EXPECT_TRUE(buffers.DrawToBuffer(buffer.canvas().bytes(), RasterOp::kCopy));
  EXPECT_EQ(AsText(canvas.canvas()), "#b/g#");
  EXPECT_EQ(AsText(buffer.canvas()), "#b/g#");
}

TEST(PixelBuffer, KeepsItsMemoryWhileTheBytesStayTheSame) {
  TgbImagePixelBuffer buffer;
  ASSERT_TRUE(buffer.Initialize({}, {100, 50}, kRed));
  buffer.GetPixels()[0] = 7;
  // 200 * 25 is 5000 pixels, just like 100 * 50, so the marked byte survives. One more row changes
  // the amount, and the memory comes back zeroed.
  ASSERT_TRUE(buffer.Initialize({}, {200, 25}, kRed));
  EXPECT_EQ(buffer.GetPixels()[0], 7);
  ASSERT_TRUE(buffer.Initialize({}, {100, 51}, kRed));
  EXPECT_EQ(buffer.GetPixels()[0], 0);

  EXPECT_THROW(buffer.Initialize({}, {40000, 40000}, kRed), NUV_std::TanNUVStdAllocatorException);
  // After the failed allocation the buffer is empty and no longer has its former size.
  EXPECT_EQ(buffer.GetSize(), Size());
  EXPECT_FALSE(buffer.Initialize(AsBytes("short"), {2, 2}, kRed));
  // A buffer that has lost its pixels draws nothing and succeeds, while one that was never
  // initialized fails.
  EXPECT_TRUE(buffer.Draw({})) << "released";
  EXPECT_FALSE(TgbImagePixelBuffer().Draw({})) << "never had pixels";
  EXPECT_FALSE(TgbPixelBuffers().AddPixelBuffer({}, {INT32_MAX, INT32_MAX}));
}

TEST(PixelBuffer, GrowsOutOfMemoryThatItGotInASwap) {
  TgbImagePixelBuffer shrunk, small;
  // Shrinking to 2 by 2 keeps the large block, so `shrunk` has far more room than its size tells.
  ASSERT_TRUE(shrunk.Initialize({}, {400, 400}, kRed) && shrunk.Initialize({}, {2, 2}, kRed));
  ASSERT_TRUE(small.Initialize({}, {2, 2}, kRed));
  const std::uint8_t* roomy = shrunk.GetPixels().data();
  shrunk.SwapPixels(small);
  // What a block can hold must travel with it in the swap. `small` now owns the large one and
  // grows in place, as the unchanged address shows; `shrunk` has the little one and needs new
  // memory.
  ASSERT_TRUE(shrunk.Initialize({}, {400, 400}, kRed) && small.Initialize({}, {400, 400}, kRed));
  EXPECT_EQ(small.GetPixels().data(), roomy);
}

TEST(Entities, StopAtTheFirstFailureAndKeepItsText) {
  TgbPixelBuffers buffers;
  for (const char* picture : {"r", "gg/gg", "b"}) Add(buffers, picture);
  Bitmap target({1, 1});
  // The target holds one pixel. The first picture fits, the second needs four and fails, and the
  // third is not reached, so the target stays red.
  EXPECT_FALSE(buffers.DrawToBuffer(target.canvas().bytes(), RasterOp::kCopy));
  EXPECT_EQ(AsText(target.canvas()), "r");
  EXPECT_EQ(buffers.GetLastErrorText(), "Access violation");
  // A hidden buffer counts as drawn before its size is compared, so the list now gets to its end.
  buffers.GetEntity(1)->SetVisible(false);
  EXPECT_TRUE(buffers.DrawToBuffer(target.canvas().bytes(), RasterOp::kCopy));
}

TEST(Entities, AnswerWhatAllHaveInCommon) {
  TgbPixelBuffers buffers;
  // An empty list has no common colour and answers false to both questions.
  EXPECT_EQ(buffers.GetBackgroundColor(), kNoColor);
  EXPECT_FALSE(buffers.IsVisible() || buffers.IsTransparent());
  Add(buffers, "rrr").SetBackgroundColor(kRed);
  Add(buffers, "g/g").SetTransparent(true);
  // One buffer is red and the other still has the default black, so there is no common colour.
  // Likewise one transparent buffer out of two is not enough.
  EXPECT_EQ(buffers.GetBackgroundColor(), kNoColor);
  EXPECT_TRUE(buffers.IsVisible() && !buffers.IsTransparent());
  // The width comes from the first picture and the height from the second.
  EXPECT_EQ((Size{buffers.GetMaxWidth(), buffers.GetMaxHeight()}), (Size{3, 2}));
  buffers.SetBackgroundColor(kBlue);
  EXPECT_EQ(buffers.GetBackgroundColor(), kBlue);
}

TEST(Entities, AreInsertedReplacedAndRemoved) {
  const Font font({"Arial"});
  TgbNotes notes;
  const auto texts = [&] {
    std::u16string all;
    for (const auto& note : notes) all += note->GetText();
    return all;
  };
  // Declared with the interface type so that InsertEntity binds to this very pointer. A pointer to
  // the concrete class would be converted to a temporary, and the refused note would be lost with
  // it.
  std::unique_ptr<iNOTE> refused = std::make_unique<TgbImageNote>(font, u"x");
  // The list is still empty, so index 0 does not exist. The note remains here and is used again
  // below.
  EXPECT_FALSE(notes.InsertEntity(std::move(refused), 0));
  EXPECT_FALSE(notes.AddNote({}, u"no font"));
  const Watched<iNOTE> b = notes.AddNote(font, u"b");
  notes.AddNote(font, u"a", 0);
  // With no old note to replace, the new one goes to the end and nothing is removed.
  EXPECT_TRUE(notes.ReplaceEntity(std::make_unique<TgbImageNote>(font, u"c"), nullptr));
  EXPECT_EQ(texts(), u"abc");
  EXPECT_TRUE(notes.ReplaceEntity(std::move(refused), b.get()));
  // The replaced note has been destroyed, which the watching pointer notices.
  EXPECT_FALSE(b);
  EXPECT_TRUE(notes.SwapEntities(0, 2));
  EXPECT_EQ(texts(), u"cxa");
  // A null replacement only removes the old note.
  EXPECT_TRUE(notes.ReplaceEntity(nullptr, notes.GetEntity(0)));
  EXPECT_FALSE(notes.SwapEntities(1, 1) || notes.RemoveEntity(2) || notes.GetEntity(2) ||
               notes.GetEntity(-1));
  EXPECT_EQ(texts(), u"xa");
}

// The text measures 33 by 21 and its box is rounded up to 34 by 22. Centred in a rectangle 100
// wide and 106 high, the box starts at 10 + (100 - 34) / 2 = 43 and (106 - 22) / 2 = 42. At the
// right it starts at 110 - 34 = 76, at the bottom at 106 - 22 = 84. Aligning one axis leaves the
// other centred.
TEST(Note, StandsInAnEvenBoxAndFollowsItsRectangle) {
  const struct {
    void (iNOTE::*align)();
    Point corner;
  } cases[] = {{&iNOTE::FitOffsetsToBox, {43, 42}}, {&iNOTE::AlignLeft, {10, 42}},
               {&iNOTE::AlignRight, {76, 42}},      {&iNOTE::AlignTop, {43, 0}},
               {&iNOTE::AlignBottom, {43, 84}},     {&iNOTE::AlignTopLeft, {10, 0}},
               {&iNOTE::AlignTopRight, {76, 0}}};
  const Font font({"Courier New", 21});
  // The corners below are worked out from this size, so another font metric stops the test here.
  ASSERT_EQ(font.Measure(u"   "), (Size{33, 21}));
  for (const auto& c : cases) {
    TgbNotes notes;
    notes.SetRect({10, 0, 110, 106});
    // Spaces leave no ink, so the red area is just the background of the text.
    iNOTE& note = *notes.AddNote(font, u"   ");
    EXPECT_EQ(note.GetSize(), (Size{34, 22}));
    (note.*c.align)();
    note.SetBackgroundColor(kRed);
    Bitmap bitmap({120, 120});
    note.Draw(bitmap.canvas());
    EXPECT_EQ(BoundsOf(bitmap.canvas(), kRed), Rect::At(c.corner, {33, 21}));
  }
}

TEST(Note, IsCutToItsClipAndReplacesABuffer) {
  TgbImageNote note(Font({"Arial", -20}), u"WWW");
  note.SetRect({0, 0, 80, 40});
  note.SetTransparent(true);
  Bitmap bitmap({80, 40});
  note.DrawClipped(bitmap.canvas(), {30, 15, 50, 22});
  const Rect ink = BoundsOf(bitmap.canvas(), kWhite);
  EXPECT_TRUE(!ink.IsEmpty() && ink.Intersection({30, 15, 50, 22}) == ink);

  Bitmap buffer(note.GetSize());
  buffer.canvas().Fill(buffer.canvas().bounds(), kRed);
  EXPECT_TRUE(note.DrawToBuffer(buffer.canvas().bytes(), RasterOp::kCopy));
  // Copying replaces the whole buffer even though the note is transparent: no red is left.
  EXPECT_EQ(BoundsOf(buffer.canvas(), kRed), Rect());
  // The text starts at the edge of the buffer, not where it stood in the rectangle.
  EXPECT_LE(BoundsOf(buffer.canvas(), kWhite).left, 1);
}

TEST(Shape, IsScaledTurnedAndFlippedAboutItsCentre) {
  // Its centre is (3, 2), and the last point of a line is not drawn. Turned by 90, the start (1,
  // 1) comes to (2, 4) and the corner (5, 1) to (2, 0), so a positive angle turns it
  // anticlockwise.
  const figure::Polyline hook{{{1, 1}, {5, 1}, {5, 3}}};
  // Flipped, it runs from (5, 1) to (1, 3). The pixel missing at the left end shows that the start
  // is still the start.
  const figure::Line line{{1, 1}, {5, 3}};
  const struct {
    const char* name;
    Figure figure;
    std::function<void(iSHAPE&)> change;
    const char* want;
  } cases[] = {
      {"circle", figure::Circle{{2, 2}, 2}, [](iSHAPE&) {}, ".##./#..#/#..#/.##."},
      {"corners in any order", figure::Rectangle{{3, 2, 0, 0}}, [](iSHAPE&) {}, "###./###./...."},
      {"moved", hook, [](iSHAPE& s) { s.Offset(-1, 1); }, "....../....../#####./....#./......"},
      {"turned", hook, [](iSHAPE& s) { s.SetRotation(90); }, "..##../..#.../..#.../..#.../..#..."},
      {"flipped", hook, [](iSHAPE& s) { s.SetVerticalFlip(true); }, "....../....../.....#/.#####/......"},
      {"narrowed", hook, [](iSHAPE& s) { s.SetAspect(2), s.SetAspect(150); }, "....../..###./....#./......"},
      {"reset", hook, [](iSHAPE& s) { s.SetScale(3), s.ResetToImage(); }, "....../.#####/.....#/......"},
      {"box", figure::Rectangle{{2, 2, 4, 3}}, [](iSHAPE& s) { s.SetScale(2), s.SetRotation(270); },
       "....../..##../..##../..##../..##.."},
      {"a line keeps its direction", line, [](iSHAPE& s) { s.SetHorizontalFlip(true), s.Offset(0, 0); },
       "....../.....#/...##./..#..."},
      {"... also in a new rectangle", line,
       [](iSHAPE& s) {
         // The new rectangle has its centre at (4, 4) instead of (3, 3), yet the line must stay
         // where it was in the window.
         s.SetHorizontalFlip(true), s.SetRect({0, 0, 8, 8}), s.Offset(0, 0);
       },
       "....../.....#/...##./..#..."},
      {"arc", figure::Arc{{0, 0, 6, 6}, {23, 3}, {-17, 3}}, [](iSHAPE& s) { s.SetRotation(180); },
       "....../....../....../#....#/#....#/.####."},
      {"hostile", hook, [](iSHAPE& s) { s.SetRotation(180), s.SetScale(1e300); }, "../.."},
  };
  for (const auto& c : cases) {
    TgbShapes shapes;
    shapes.SetRect({0, 0, 6, 6});
    c.change(*shapes.AddShape(kPen, c.figure));
    EXPECT_EQ(Shown(shapes, c.want), c.want) << c.name;
  }
}

TEST(Shape, KeepsItsPlaceInANewRectangle) {
  TgbImageShape shape(kPen, figure::Line{{10, 20}, {30, 20}});
  EXPECT_EQ(shape.GetOffset(), (Point{20, 20}));
  shape.SetScale(2);
  shape.SetRect({0, 0, 200, 100});
  // Offsets count from the centre of the rectangle, now (100, 50): 20 - 100 = -80 and 20 - 50 =
  // -30.
  EXPECT_EQ(shape.GetOffset(), (Point{-80, -30}));
  // The doubled length is kept although the scale reads 1 again; the flat line still counts as one
  // pixel high.
  EXPECT_EQ(shape.GetSize(), (Size{40, 1}));
  EXPECT_EQ(shape.GetScale(), 1);
  EXPECT_FALSE(shape.CreateHitRegion({0, 0, 200, 100}));
}

TEST(Shape, DrawsOverABufferOfItsOwnSize) {
  TgbImageShape shape(kPen, figure::Ellipse{{50, 60, 54, 64}});
  shape.SetBackgroundColor(kRed);
  Bitmap buffer = FromText("bbbb/bbbb/bbbb/bbbb");
  EXPECT_TRUE(shape.DrawToBuffer(buffer.canvas().bytes(), RasterOp::kCopy));
  // The ellipse is drawn from the corner of the buffer, whatever its place. Unlike a note, it
  // leaves the pixels outside its outline alone, so the blue corners stay.
  EXPECT_EQ(AsText(buffer.canvas()), "b##b/#rr#/#rr#/b##b");
  // A rectangle without width reports failure.
  EXPECT_FALSE(TgbImageShape(kPen, figure::Rectangle{{5, 5, 5, 9}}).DrawToBuffer({}, RasterOp::kCopy));
}

}  // namespace
}  // namespace NUV_image
