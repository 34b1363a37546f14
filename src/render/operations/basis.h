#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "display/cells/cell.h"
#include "display/instance/image_instance.h"
#include "render/dynamic_operations_client.h"

namespace NUV_image {

// The first `size` bytes of `buffer`, which grows when it must and keeps its memory otherwise. Throws
// `TanNUVStdAllocatorException` when memory is short.
platform::MutableBytes ResizeOperationBuffer(std::vector<std::uint8_t>& buffer, std::size_t size);

// The window of an image that has none: from black at the smallest value of its frame to white at the
// largest. An image of equal values is black, also where small values are white. Colour keeps its levels.
GreyWindow AutomaticWindow(const TgbImageInstance& image, const FrameLayout& layout, platform::Bytes frame);

// The base of all that renders: an image, its cell, and the component's interfaces, all borrowed from one
// set-up to the next. An operation belongs to one thread. Memory that runs short throws.
class TgbImageOperationBasis {
 public:
  virtual ~TgbImageOperationBasis() = default;

  // False when the client has no object, or that lacks an interface.
  virtual bool SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
                     const TgbComDynamicOperationsClient& client);
  // The two halves of that, for a step that needs no cell, or no pixel work.
  bool Prepare(TgbImageInstance& image, const TgbComDynamicOperationsClient& client);
  void SetUpCell(TgbImageInstance& image, TgbImageMatrixCell& cell);

  // Why the set-up or the component last failed.
  const std::string& GetLastErrorText() const { return error_text_; }

 protected:
  struct Interfaces {
    components::IGreyLevels* grey = nullptr;
    components::IZoom* zoom = nullptr;
    components::IRotation* rotation = nullptr;
    components::IMagnifier* magnifier = nullptr;
    components::IFlip* vertical_flip = nullptr;
    components::IFlip* horizontal_flip = nullptr;
  };

  TgbImageInstance& image() const { return *image_; }
  TgbImageInstanceModule& module() const { return image_->GetModule(); }
  TgbImageMatrixCell& cell() const { return *cell_; }
  bool IsReady() const { return interfaces_.has_value(); }
  const Interfaces& interfaces() const { return *interfaces_; }

  // Brings a frame down to a byte for each sample. `levels` may be the frame itself.
  bool ApplyWindow(platform::Bytes frame, const FrameLayout& layout, const GreyWindow& window,
                   platform::MutableBytes levels);
  // Such bytes as wide as the samples of that layout, which is how the component reads them. Good until the
  // next call.
  platform::Bytes AsSamples(platform::Bytes levels, const FrameLayout& layout);

  // Answers `succeeded`, and keeps the interface's text when that is false.
  template <typename Interface>
  bool Check(Interface& interface, bool succeeded) {
    if (!succeeded) error_text_ = interface.GetLastErrorText();
    return succeeded;
  }

 private:
  TgbImageInstance* image_ = nullptr;
  TgbImageMatrixCell* cell_ = nullptr;
  std::optional<Interfaces> interfaces_;
  std::vector<std::uint8_t> words_;
  std::string error_text_;
};

using iIMAGE_OPERATION = TgbImageOperationBasis;

}  // namespace NUV_image
