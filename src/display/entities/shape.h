#pragma once

#include <array>

#include "display/entities/entity.h"
#include "include/components/shapes.h"

namespace NUV_image {

// `iSHAPE` has the contracts.
class TgbImageShape final : public TgbDisplayEntity<iSHAPE> {
 public:
  TgbImageShape(const platform::Pen& pen, Figure figure);

  ShapeKind GetKind() const override { return kind_; }
  void SetPen(const platform::Pen& pen) override { pen_ = pen; }
  platform::Size GetSize() const override { return size_; }
  platform::Point GetOffset() const override { return offset_; }
  void SetOffset(platform::Point offset) override { Change(offset_, offset); }

  double GetScale() const override { return transform_.scale; }
  void SetScale(double scale) override { Change(transform_.scale, scale); }
  double GetAspect() const override { return transform_.aspect; }
  void SetAspect(double aspect) override;
  std::int32_t GetRotation() const override { return transform_.rotation; }
  void SetRotation(std::int32_t degrees) override { Change(transform_.rotation, degrees); }
  bool GetVerticalFlip() const override { return transform_.vertical_flip; }
  void SetVerticalFlip(bool flip) override { Change(transform_.vertical_flip, flip); }
  bool GetHorizontalFlip() const override { return transform_.horizontal_flip; }
  void SetHorizontalFlip(bool flip) override { Change(transform_.horizontal_flip, flip); }
  void ResetToImage() override;

  bool Confine(platform::Region& region) const override;

 private:
  // Every kind of figure is a box, some points, or both.
  struct Geometry {
    Rect box;  // of a line or polyline: around its points
    std::vector<platform::Point> points;
  };

  struct Transform {
    double scale = 1;
    double aspect = 1;
    std::int32_t rotation = 0;
    bool vertical_flip = false;
    bool horizontal_flip = false;

    platform::Point Apply(platform::Point from, platform::Point to) const;  // to the step between the two
    platform::Size Apply(platform::Size size) const;
  };

  static Geometry GeometryOf(Figure figure);

  template <typename T>
  void Change(T& field, T value) {
    field = value;
    UpdateDisplayCoordinates();
  }
  void UpdateDisplayCoordinates();
  void PlaceSegment();
  void PlacePolyline();
  void SetSize(platform::Size size);

  void UpdatePlacement() override;
  bool PaintWithin(const Canvas& canvas, const Rect& clip, RasterOp op) override;
  bool PaintAlone(const Canvas& canvas, RasterOp op) override;
  void PaintGeometry(const Canvas& canvas, const Geometry& geometry) const;

  const ShapeKind kind_;
  const Geometry image_;  // as it was given
  Geometry display_;      // as it stands now
  // What the transform starts from. A line takes its place in a new rectangle as its natural one.
  std::array<platform::Point, 2> segment_;
  Transform transform_;
  platform::Point offset_;
  platform::Size size_;
  platform::Pen pen_;
};

}  // namespace NUV_image
