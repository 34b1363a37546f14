#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "render/operations/buffer.h"
#include "render/operations/mask.h"
#include "render/operations/shutter.h"
#include "render/parameters.h"

namespace NUV_image {

// Changes an image's view, and makes its frame the picture of its cell, with its shutters and corner texts.
class TgbImageOperationDraw final : public TgbImageOperationBuffer {
 public:
  bool SetUp(TgbImageInstance& image, TgbImageMatrixCell& cell,
             const TgbComDynamicOperationsClient& client) override;

  // A frame that can't be decoded leaves a red cross among the shapes of the image layer. Any other failure
  // leaves the old picture, and the view as it was but for its subtraction.
  bool Run(const OperationParameters<OperationKind::kDraw>& parameters);

 private:
  // All that a sharpened frame depends on, and all that its levels do.
  struct Source {
    std::int32_t image;
    std::uint64_t decoding;
    FrameLayout layout;
    double sharpening;

    friend bool operator==(const Source&, const Source&) = default;
  };
  struct Recipe {
    Source source;
    std::optional<GreyWindow> window;  // none: that of all its values

    friend bool operator==(const Recipe&, const Recipe&) = default;
  };
  struct SmallFrame {
    Source source;
    std::vector<std::uint8_t> pixels;
  };

  bool Draw(const ndl::FrameHandle& frame, const ViewChange& change);
  std::optional<GreyWindow> ChooseWindow(const ViewChange& change);
  // Without pixels after a failure.
  ZoomSource PrepareFrame(const ndl::FrameHandle& frame, const std::optional<GreyWindow>& window,
                          const Placement& placement);
  ZoomSource ShrinkLargeFrame(platform::Bytes pixels, const Source& source, const GreyWindow& window);
  platform::Bytes SubtractMask(platform::Bytes pixels, const FrameLayout& layout,
                               const std::optional<GreyWindow>& window);
  platform::Bytes WindowWholeFrame(platform::Bytes pixels, const Recipe& recipe);
  platform::Bytes EnhanceEdges(const ndl::FrameHandle& frame, const Source& source);
  void StoreWindow(const GreyWindow& window);
  void MarkFrameUnavailable();
  void UpdateInformationLayer();

  TgbImageOperationShutter shutter_;
  TgbImageOperationMask mask_;
  // The steps of a drag use them again.
  std::vector<std::uint8_t> sharpened_;
  std::optional<Source> sharpened_source_;
  std::vector<std::uint8_t> levels_;
  std::optional<Recipe> levels_recipe_;
  GreyWindow levels_window_;
  std::vector<SmallFrame> small_frames_;  // the last one used is the last
};

// The room for a cell's corner texts and orientation letters, which keeps clear of its caption.
platform::Rect TextRectOf(const TgbImageMatrixCell& cell);

}  // namespace NUV_image
