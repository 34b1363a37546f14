#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "display/instance/image_instance_stack.h"
#include "render/context.h"
#include "render/worker.h"

namespace NUV_image {

class TgbImageMatrix;

// How the engine thread has cells rendered. It posts one batch of requests, and must then `Wait`: until that
// returns, the images and the cells are the worker's. After a post that answered false there is no batch.
class TgbImageThreadPool {
 public:
  // Borrows both.
  TgbImageThreadPool(TgbImageInstanceStack& images, TgbImageMatrix& matrix)
      : images_(images), matrix_(matrix) {}

  // As the worker's. `notify` is the thread that will post and wait.
  bool Start(platform::ThreadId notify) { return worker_.Start(notify, images_.GetModule()); }
  bool Stop() { return worker_.Release(); }
  const std::string& error_text() const { return worker_.error_text(); }

  TgbImageInstanceStack& images() const { return images_; }
  TgbImageMatrix& matrix() const { return matrix_; }

  // A request for each visible cell that shows an image: the active one alone while it is enlarged. Images
  // with an independent view are left out unless `force`. False when that leaves none.
  bool PostRequest(const iIMAGE_OPERATION_CONTEXT& context, bool force);
  // Redraws every visible cell. With `fit`, images without an independent view follow their cell's size.
  bool PostRedrawAll(bool fit);
  // One request for any cell, with the instance at `position` or a given one.
  bool PostCellRequest(const iIMAGE_OPERATION_CONTEXT& context, TgbImageMatrixCell& cell,
                       std::int32_t position);
  bool PostImageRequest(const iIMAGE_OPERATION_CONTEXT& context, TgbImageMatrixCell& cell,
                        TgbImageInstance& image);
  // One request for an instance that draws all its views itself. It comes with the first cell.
  bool PostViewRequests(const iIMAGE_OPERATION_CONTEXT& context, TgbImageInstance& image);

  // Leaves all other messages in the caller's queue. False when any request failed.
  bool Wait() { return worker_.Wait(); }

 private:
  std::vector<RenderTarget> VisibleTargets(bool with_independent) const;

  TgbImageInstanceStack& images_;
  TgbImageMatrix& matrix_;
  TgbNUVImageThread worker_;
};

}  // namespace NUV_image
