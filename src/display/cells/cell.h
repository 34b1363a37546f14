#pragma once

#include "display/cells/layer.h"

namespace NUV_image {

// What the engine keeps in the layers of a cell.
inline constexpr std::int32_t kImageLayer = 0;        // the image, its caption, shutters and reference lines
inline constexpr std::int32_t kAnnotationLayer = 1;   // annotations, orientation letters, a second picture
inline constexpr std::int32_t kInformationLayer = 2;  // the corner texts
inline constexpr std::int32_t kMeasurementLayer = 3;

// A rectangle that shows one image through its layers, of which it has none at first.
class TgbImageMatrixCell {
 public:
  static constexpr std::int32_t kNoImage = -1;

  // The scale is that of the cell's matrix, or of whoever else made the cell, and must outlive it.
  explicit TgbImageMatrixCell(const double* display_scale) : display_scale_(display_scale) {}
  virtual ~TgbImageMatrixCell() = default;

  TgbImageLayersSet& Layers() { return layers_; }
  const TgbImageLayersSet& Layers() const { return layers_; }
  // The layer at `index`. Those that are missing up to it are added, with the cell's rectangle.
  TgbImageLayer& EnsureLayer(std::int32_t index);
  // They may be hidden also where there are none.
  bool HidesMeasurements() const {
    const TgbImageLayer* layer = layers_.GetLayerUnchecked(kMeasurementLayer);
    return layer && !layer->IsVisible();
  }

  // In the image instance stack.
  std::int32_t GetImageIndex() const { return image_index_; }
  void SetImageIndex(std::int32_t index) { image_index_ = index; }
  bool HasImage() const { return image_index_ >= 0; }

  // -1 until a matrix arranges the cell.
  std::int32_t GetRow() const { return row_; }
  void SetRow(std::int32_t row) { row_ = row; }
  std::int32_t GetColumn() const { return column_; }
  void SetColumn(std::int32_t column) { column_ = column; }

  const platform::Rect& GetRect() const { return rect_; }
  // Also of all its layers.
  void SetRect(const platform::Rect& rect);
  std::int32_t GetDiagonal() const;
  double GetDisplayScale() const { return *display_scale_; }

 private:
  TgbImageLayersSet layers_;
  std::int32_t image_index_ = kNoImage;
  std::int32_t row_ = -1;
  std::int32_t column_ = -1;
  platform::Rect rect_;
  const double* const display_scale_;
};

using iIMAGE_MATRIX_CELL = TgbImageMatrixCell;
// The cell that a curve is drawn into.
using TgbDrawCurveControl = TgbImageMatrixCell;

}  // namespace NUV_image
