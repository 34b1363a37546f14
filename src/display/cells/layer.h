#pragma once

#include "display/entities/note.h"
#include "display/entities/pixel_buffer.h"
#include "display/entities/shape_lists.h"

namespace NUV_image {

// Pixel buffers, over them shapes, over them notes. Where there are shutters, the pixel buffers show only
// inside all of them, and the rest of the layer takes the buffers' background colour.
class TgbImageLayer final : public EntityGroup<> {
 public:
  TgbPixelBuffers& PixelBuffers() { return pixel_buffers_; }
  TgbShapes& Shapes() { return shapes_; }
  TgbNotes& Notes() { return notes_; }
  TgbPixelBufferShutters& Shutters() { return shutters_; }

  const Rect& GetRect() const { return pixel_buffers_.GetRect(); }
  void SetRect(const Rect& rect);
  std::int32_t GetMaxWidth() const;
  std::int32_t GetMaxHeight() const;
  bool IsEmpty() const;
  void Clear();

  // The layer's own flag, which its set heeds. It is also passed on to the entities that are there now.
  bool IsVisible() const override { return visible_; }
  void SetVisible(bool visible) override;

  bool Paint(const Canvas& canvas, const std::optional<Rect>& clip, RasterOp op) override;
  // Pixels of which nothing that was there before shows after that, so that they need no filling.
  Rect Cover(const std::optional<Rect>& clip, RasterOp op) const;
  void FillBackground(const Canvas& canvas) const { canvas.Fill(GetRect(), FillColorOf(pixel_buffers_)); }

 private:
  bool PaintThroughShutters(const Canvas& canvas, const std::optional<Rect>& clip, RasterOp op);

  std::int32_t MemberCount() const override { return drawn_.size(); }
  iDISPLAY_ENTITY& Member(std::int32_t index) const override { return *drawn_[index]; }

  TgbPixelBuffers pixel_buffers_;
  TgbShapes shapes_;
  TgbNotes notes_;
  TgbPixelBufferShutters shutters_;
  const std::array<iDISPLAY_ENTITY*, 3> drawn_{&pixel_buffers_, &shapes_, &notes_};
  bool visible_ = true;
};

using iIMAGE_LAYER = TgbImageLayer;

// The layers of a cell, drawn from the first up.
class TgbImageLayersSet final : public EntityGroup<> {
 public:
  bool IsEmpty() const { return GetCount() == 0; }
  std::int32_t GetCount() const { return layers_.count(); }
  // `kAtEnd` is the last layer. Outside the set the first throws "Out of bounds", and the second gives null.
  TgbImageLayer& GetLayer(std::int32_t index) const { return layers_.At(index); }
  TgbImageLayer* GetLayerUnchecked(std::int32_t index) const { return layers_.Find(index); }
  auto begin() const { return layers_.begin(); }
  auto end() const { return layers_.end(); }

  // A new layer, still without a rectangle, before the one at `index`. Null when that is beyond the count.
  TgbImageLayer* AddLayer(std::int32_t index = kAtEnd) {
    return layers_.Insert(std::make_unique<TgbImageLayer>(), index);
  }
  bool RemoveLayer(std::int32_t index) { return layers_.Remove(index == kAtEnd ? GetCount() - 1 : index); }
  bool SwapLayers(std::int32_t first, std::int32_t second) { return layers_.Swap(first, second); }
  void Clear() { layers_.Clear(); }

  // The set's own flag; the layers keep theirs.
  bool IsVisible() const override { return visible_; }
  void SetVisible(bool visible) override { visible_ = visible; }

  bool Paint(const Canvas& canvas, const std::optional<Rect>& clip, RasterOp op) override;
  bool DrawToBuffer(platform::MutableBytes pixels, RasterOp op) override;

 private:
  std::int32_t MemberCount() const override { return GetCount(); }
  iDISPLAY_ENTITY& Member(std::int32_t index) const override { return GetLayer(index); }

  OwnedList<TgbImageLayer> layers_;
  bool visible_ = true;
};

using iIMAGE_LAYERS_SET = TgbImageLayersSet;
using iIMAGE_LAYERS = TgbImageLayersSet;

}  // namespace NUV_image
