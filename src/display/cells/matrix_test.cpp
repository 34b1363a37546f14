/*
 * Checks the grid by its numbers and the painting by small pictures written as text, one letter
 * for a pixel and a slash between rows. The Matrix tests build their own layouts; those on OneCell
 * share a single cell of 6 by 5 pixels whose layer 0 holds a green picture. Several tests draw,
 * change one thing and draw again, so their steps depend on order.
 */
#include "display/cells/matrix.h"

#include <gmock/gmock.h>

#include "tests/pictures.h"

namespace NUV_image {
namespace {

using namespace pictures;
using namespace platform;
using testing::ElementsAre;

std::vector<Rect> RectsOf(const TgbImageMatrix& matrix) {
  std::vector<Rect> rects;
  for (const auto& cell : matrix) rects.push_back(cell->GetRect());
  return rects;
}

// At 20 by 20 pixels the buffer is larger than the cells it is used in, so that it fills them
// completely.
void Cover(TgbImageLayer& layer, Color color) {
  const Canvas canvas = layer.PixelBuffers().AddPixelBuffer({}, {20, 20})->GetCanvas();
  canvas.Fill(canvas.bounds(), color);
}

// The bitmap starts in a colour that no test expects, so a pixel which the matrix fails to paint
// shows up in the text.
std::string Shown(TgbImageMatrix& matrix) {
  Bitmap bitmap(matrix.GetRect().size());
  bitmap.canvas().Fill(matrix.GetRect(), kRed | kGreen);  // the picture before
  return matrix.Draw(bitmap.canvas()) ? AsText(bitmap.canvas()) : "failed";
}

TEST(Matrix, ArrangesItsCells) {
  TgbImageMatrix matrix;
  ASSERT_TRUE(matrix.SetLayout(2, 2, {0, 0, 800, 600}));
  const std::vector<Rect> grid{
      {1, 1, 399, 299}, {400, 1, 798, 299}, {1, 300, 399, 598}, {400, 300, 798, 598}};
  EXPECT_EQ(RectsOf(matrix), grid);
  EXPECT_EQ(matrix.GetCell(3).Layers().GetLayer(0).GetRect(), grid[3]);

  matrix.SetActiveCellByIndex(2);
  matrix.SetMaximized(true);
  EXPECT_EQ(matrix.GetCellAt(0, 1)->GetRect(), (Rect{1, 1, 799, 599}));
  matrix.SetMaximized(false);
  EXPECT_EQ(RectsOf(matrix), grid);

  matrix.SetGap(2);
  // Across, (19 - 2) / 3 gives a pitch of 5 with 2 left over, half of which moves the origin from
  // 10 to 11. The first cell starts a gap later, at 13, and ends at 11 + 5 = 16. Each cell is 3 by
  // 4, hence the diagonal of 5.
  matrix.SetLayout(3, 1, {10, 20, 29, 28});
  EXPECT_THAT(RectsOf(matrix), ElementsAre(Rect{13, 22, 16, 26}, Rect{18, 22, 21, 26}, Rect{23, 22, 26, 26}));
  EXPECT_EQ(matrix.GetCell(kAtEnd).GetDiagonal(), 5);
}

TEST(Matrix, RefusesWhatCannotBeLaidOut) {
  TgbImageMatrix matrix;
  EXPECT_FALSE(matrix.SetActiveCellByIndex(0) || matrix.GetActiveCell());
  matrix.SetMaximized(true);
  matrix.SetLayout(2, 1, {0, 0, 9, 9});
  // Marks a cell, so that the refused layouts below can be seen to have left the cells alone.
  matrix.GetCell(1).SetImageIndex(4);
  EXPECT_FALSE(matrix.SetLayout(2, 2, {}));
  EXPECT_FALSE(matrix.SetLayout(-1, -2, {0, 0, 9, 9}));
  EXPECT_FALSE(matrix.SetLayout(65536, 65536, {0, 0, 9, 9}));
  matrix.SetColumns(0);
  EXPECT_EQ(matrix.GetCell(1).GetImageIndex(), 4);
  EXPECT_THAT([&] { matrix.GetCell(2); }, testing::ThrowsMessage<std::out_of_range>("Out of bounds"));
  // The row count is still 1, so this makes three new cells, and the mark is gone.
  matrix.SetColumns(3);
  EXPECT_FALSE(matrix.GetCell(1).HasImage());
}

TEST(Matrix, SwapsCellsButNotTheirPlaces) {
  TgbImageMatrix matrix;
  matrix.SetLayout(2, 2, {0, 0, 9, 9});
  matrix.GetCell(0).SetImageIndex(7);
  EXPECT_FALSE(matrix.SwapCells(0, 4));
  EXPECT_TRUE(matrix.SwapCells(0, 3));
  const TgbImageMatrixCell& cell = matrix.GetCell(3);
  // The cell now stands in row 1 and column 1, but its left edge is still the 1 of its old place;
  // arranging again would make it 5.
  EXPECT_THAT((std::array{cell.GetImageIndex(), cell.GetRow(), cell.GetColumn(), cell.GetRect().left}),
              ElementsAre(7, 1, 1, 1));
}

TEST(Matrix, DrawsGapsBackgroundsAndImages) {
  TgbImageMatrix matrix;
  matrix.SetFillColor(kWhite);
  matrix.SetLayout(3, 1, {0, 0, 10, 3});
  for (const auto& cell : matrix) Cover(cell->EnsureLayer(kImageLayer), kRed);
  matrix.GetCell(0).SetImageIndex(0);
  matrix.GetCell(2).Layers().SetVisible(false);
  // The pitch is 3. The first cell shows its picture, the second has no image and shows only its
  // background, and the hidden third is filled like a gap.
  EXPECT_EQ(Shown(matrix), "##########/#rr#..####/##########");
  matrix.SetActiveCell(0, 0);
  matrix.SetMaximized(true);
  EXPECT_EQ(Shown(matrix), "##########/#rrrrrrrr#/##########");
}

class OneCell : public testing::Test {
 protected:
  OneCell() {
    matrix_.SetGap(0);
    matrix_.SetLayout(1, 1, {0, 0, 6, 5});
    matrix_.GetCell(0).SetImageIndex(0);
    Cover(Layer(0), kGreen);
  }
  TgbImageLayer& Layer(int index) { return matrix_.GetCell(0).EnsureLayer(index); }

  TgbImageMatrix matrix_;
};

TEST_F(OneCell, NothingOfThePictureBeforeIsLeft) {
  iPIXEL_BUFFER& image = *Layer(0).PixelBuffers().GetEntity(0);
  // Centred, the picture starts at (-7, -7). The offset moves that to (2, -16), so two columns on
  // the left and the last row are left bare.
  image.SetOffset({9, -9});
  EXPECT_EQ(Shown(matrix_), "..gggg/..gggg/..gggg/..gggg/......");
  image.SetBackgroundColor(kGreen);
  // Now every pixel has the key colour and is left out, so the cell must fill its own background
  // below the picture.
  image.SetTransparent(true);
  EXPECT_EQ(Shown(matrix_), "....../....../....../....../......");
}

TEST_F(OneCell, ShuttersCutOnlyThePixelBuffers) {
  TgbPixelBufferShutters& shutters = Layer(0).Shutters();
  // A circle is refused. The two shutters that follow work together: only what lies inside both
  // stays visible.
  EXPECT_FALSE(shutters.AddShutter(figure::Circle{{2, 2}, 2}));
  shutters.AddShutter(figure::Ellipse{{0, 0, 5, 5}});
  shutters.AddShutter(figure::Rectangle{{0, 0, 9, 4}});
  Layer(0).PixelBuffers().SetBackgroundColor(kBlue);
  Layer(0).Shapes().AddShape({kRed}, figure::Line{{0, 2}, {6, 2}});
  // The ellipse alone would also leave green in the last row, but the rectangle ends at 4. The red
  // line runs across the full width, as shutters do not cut shapes.
  EXPECT_EQ(Shown(matrix_), "bgggbb/gggggb/rrrrrr/gggggb/bbbbbb");
  shutters.GetEntity(0)->Offset(1, 0);
  EXPECT_EQ(Shown(matrix_), "bbgggb/bggggg/rrrrrr/bggggg/bbbbbb");
  // The picture now starts at column -7 + 10 = 3; the columns before it show the blue background
  // even inside the shutters.
  Layer(0).PixelBuffers().GetEntity(0)->SetOffsetX(10);
  EXPECT_EQ(Shown(matrix_), "bbbggb/bbbggg/rrrrrr/bbbggg/bbbbbb");
}

TEST_F(OneCell, NotesLieOverShapesAndLayersOverEachOther) {
  iNOTE* note = Layer(0).Notes().AddNote(Font({"Courier New", 4}), u" ");
  note->SetBackgroundColor(kBlue);
  Layer(0).Shapes().AddShape({kRed}, figure::Line{{0, 1}, {6, 1}});
  Layer(1).Shapes().AddShape({kWhite}, figure::Line{{0, 3}, {6, 3}});
  EXPECT_EQ(Shown(matrix_), "ggbbgg/rrbbrr/ggbbgg/######/gggggg");

  TgbImageLayersSet& layers = matrix_.GetCell(0).Layers();
  EXPECT_TRUE(layers.SwapLayers(0, 1));
  // The layer with the note is now on top, and its green picture hides the white line of the other
  // one.
  EXPECT_EQ(Shown(matrix_), "ggbbgg/rrbbrr/ggbbgg/ggbbgg/gggggg");
  Layer(1).SetVisible(false);
  // Layer 1 is hidden at this point, so neither its new red picture nor its old content may show.
  Cover(Layer(1), kRed);
  EXPECT_EQ(Shown(matrix_), "....../....../....../######/......");

  layers.AddLayer()->PixelBuffers().AddPixelBuffer({}, {});
  // One buffer without pixels makes the drawing of the whole matrix fail.
  EXPECT_EQ(Shown(matrix_), "failed");
  EXPECT_TRUE(layers.RemoveLayer(kAtEnd));
  EXPECT_FALSE(layers.RemoveLayer(2) || layers.AddLayer(3));
}

}  // namespace
}  // namespace NUV_image
