// Which images are shown, and in which cells.
#include "host/steps/table.h"

namespace host {
namespace {

using namespace platform;
using enum Command;

void ShowImage(Session& session, Arguments& words) {
  const std::int64_t number = words.Integer();
  // The user counts from 1, the command from 0: of 20 images, 1 to 20 pass, and 20 is posted as
  // 19.
  if (number < 1 || number > session.viewer().series().size()) throw Failure("there is no such image");
  session.viewer().Post(kShowImage, /*among all images*/ true, number - 1);
}

// A notch of the wheel is half a voxel.
Action MovesSlab(std::int32_t voxels) {
  return [=](Session& session, Arguments&) {
    // The low word is 0 because no key is held. One message carries the whole turn: -1 voxel gives
    // -2 * kWheelStep, two notches toward the user, the same direction in which positive notches
    // of the wheel step go.
    session.viewer().Post(WM_MOUSEWHEEL, PackWords(0, 2 * voxels * kWheelStep));
  };
}

void SetGrid(Session& session, Arguments& words) {
  // Size() lets neither number be less than 1, so a grid without cells is never posted. The width
  // stands for columns, the height for rows.
  const Size grid = words.Size();
  session.viewer().Post(kSetLayout, 0, PackWords(grid.width, grid.height));
}

void Resize(Session& session, Arguments& words) { session.viewer().window().Resize(words.Size()); }

}  // namespace

Steps PagingSteps() {
  // Only next and previous choose by mode; the other rows post the same command in both.
  return {
      {"image", "NUMBER", "shows that image; the first is 1", ShowImage},
      {"next", "", "on by one image", ByMode(Posts(kNextImage), MovesSlab(-1)), {{kDownKey}, {kRightKey}}},
      {"previous",
       "",
       "back by one image",
       ByMode(Posts(kPreviousImage), MovesSlab(1)),
       {{kUpKey}, {kLeftKey}}},
      {"next-page", "", "on by as many as there are cells", Posts(kNextPage), {{kPageDownKey}}},
      {"previous-page", "", "back by as many", Posts(kPreviousPage), {{kPageUpKey}}},
      {"first", "", "to the first image", Posts(kFirstPage), {{kHomeKey}}},
      {"last", "", "to the last image", Posts(kLastPage), {{kEndKey}}},
  };
}

Steps LayoutSteps() {
  // The digit keys give two numbers, as SetGrid() reads both. The keys of mark and own-view give
  // none, so they act on the place of the mouse.
  return {
      {"grid",
       "COLUMNS ROWS",
       "so many cells",
       SetGrid,
       {{'1', "1 1"}, {'2', "2 2"}, {'3', "3 3"}, {'4', "4 4"}}},
      {"resize", "WIDTH HEIGHT", "gives the window that size", Resize},
      {"mark",
       "[X Y]",
       "marks or unmarks the image there, or under the mouse",
       PostsPoint(kToggleMark),
       {{'k'}}},
      {"marked", "", "shows only the marked images", Posts(kSubsetOn), {{'K'}}},
      {"all", "", "shows all images again", Posts(kSubsetOff), {{'A'}}},
      {"clear-marks", "", "unmarks all images", Posts(kClearMarks)},
      {"own-view",
       "[X Y]",
       "that image stops or resumes following the others",
       PostsPoint(kToggleOwnView),
       {{'u'}}},
      {"clear-own-views", "", "all images follow again", Posts(kClearOwnViews), {{'U'}}},
  };
}

}  // namespace host
