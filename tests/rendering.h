// A stack with its cells and its worker, for which the calling thread stands in as the engine.
#pragma once

#include <stdexcept>

#include "display/cells/matrix.h"
#include "render/parameters.h"
#include "render/thread_pool.h"
#include "stack/instance_stack.h"

struct Rendering {
  using Kind = NUV_image::OperationKind;

  // Cell i shows image i, without gaps and without corner texts. Throws when that can't be done.
  Rendering(const ndl::ImageSetFiles& files, platform::Size cell, platform::Size grid = {1, 1}) {
    if (!stack.Load(files) || !images.AttachImageSet(stack))
      throw std::runtime_error(stack.GetLastErrorText());
    stack.WaitUntilIdle();
    module().SetDrawOptionA(false);
    matrix.SetGap(0);
    matrix.SetLayout(grid.width, grid.height, {0, 0, grid.width * cell.width, grid.height * cell.height});
    for (int i = 0; i < std::min(matrix.GetCount(), images.GetCount()); ++i)
      matrix.GetCell(i).SetImageIndex(i);
    if (!pool.Start(platform::CurrentThreadId())) throw std::runtime_error("No worker. " + pool.error_text());
  }

  NUV_image::TgbImageInstanceModule& module() { return images.GetModule(); }
  // That of the first cell.
  NUV_image::TgbImageInstance& image() { return images.GetInstance(matrix.GetCell(0).GetImageIndex()); }

  // Whether it succeeded in all cells.
  template <Kind kKind>
  bool Run(const NUV_image::OperationParameters<kKind>& parameters = {}) {
    return pool.PostRequest(NUV_image::TgbImageOperationContext<kKind>(parameters), /*force=*/true) &&
           pool.Wait();
  }
  bool Draw(const NUV_image::ViewChange& change = {}) { return Run<Kind::kDraw>({change}); }

  platform::Bitmap Picture() {
    platform::Bitmap picture(matrix.GetRect().size(), platform::RowOrder::kTopDown);
    matrix.Draw(picture.canvas());
    return picture;
  }

  ndl::TanDICOMInstanceStack stack;
  NUV_image::TgbImageInstanceStack images;
  NUV_image::TgbImageMatrix matrix;
  NUV_image::TgbImageThreadPool pool{images, matrix};
};
