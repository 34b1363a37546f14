#pragma once

#include <cstdint>
#include <optional>

#include "mpr/stack_volume.h"
#include "mpr/views/buffer.h"
#include "mpr/views/cells.h"

namespace NUV_image {

// The four views of a volume in the cells of a matrix. They share its zoom, pan, window and inversion.
class TgbDrawMPRControlBasis : public TgbMPRInstance, public TgbMPRView4Cells {
 public:
  TgbMPRBuffer& GetBuffer(MprView view) { return buffers_[view]; }
  const TgbMPRBuffer& GetBuffer(MprView view) const { return buffers_[view]; }

  // The limit is never less than the images need from the base on.
  std::int32_t GetSliceBase() const { return slice_base_; }
  void SetSliceBase(std::int32_t base);
  std::int32_t GetSliceLimit() const;
  void SetSliceLimit(std::int32_t limit);
  SliceRange GetSliceRange() const { return {GetSliceBase(), GetSliceLimit()}; }
  std::int32_t GetVoxelCount(VolumeAxis axis) const;
  // In mm.
  double GetExtent(VolumeAxis axis) const { return GetVoxelCount(axis) * GetSpacing(axis); }

  components::Vector GetImagesOffset() const { return shape().GetImagesOffset(GetSliceRange()); }
  // That of an orthogonal view as the components take it: from the middle of the volume.
  components::Slab GetSlabInVolume(MprView view) const;

  // The orthogonal view from which the oblique one is turned.
  MprView GetObliqueBase() const { return oblique_base_; }
  void SetObliqueBase(MprView base) { oblique_base_ = base; }
  // Nothing while it isn't turned, and so is its base.
  std::optional<components::ObliquePlane> GetObliquePlane() const;
  // That of its base for the oblique view.
  double GetThickness(MprView view) const;

  // The largest zoom at which the orthogonal views fit their cells; 0 while they have none.
  double ComputeViewScale() const;
  // A number that is kept for the records of the oblique view's cell, cut to four decimals.
  double GetViewScale() const { return view_scale_.Get(); }
  void SetViewScale(double scale) { view_scale_.Set(scale); }

  void StoreViewParameters() { stored_ = GetParameters(); }
  // Puts them back.
  void StoreSecondViewParameters() { SetParameters(stored_); }

 protected:
  TgbDrawMPRControlBasis(TgbImageInstanceStack& images, TgbImageMatrix& matrix);

  // After the cells have changed.
  void ScaleBuffers();

 private:
  ByView<TgbMPRBuffer> buffers_;
  std::int32_t slice_base_ = 0;
  std::int32_t slice_limit_ = 0;
  MprView oblique_base_ = kAxialView;
  SharedDecimal view_scale_ = 0;
  MprParameters stored_;
};

}  // namespace NUV_image
