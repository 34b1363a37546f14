#pragma once

#include <string>

#include "display/cells/picture_map.h"
#include "display/instance/statistics.h"
#include "display/measurement/measurement_set.h"

namespace NUV_image {

class TgbImageMatrixCell;

using Measurement = NUV_image_impl::TanMeasurementObjectImpl;
using MeasurementSet = NUV_image_impl::TanMeasurementObjectSetImpl;

// A picture that can be measured: an image, or a reconstructed plane. It keeps its measurements on their
// anatomy and writes their texts. For one thread at a time.
class MeasuredView {
 public:
  MeasuredView();
  MeasuredView(const MeasuredView&) = delete;
  virtual ~MeasuredView() = default;

  MeasurementSet& GetMeasurementObjects() { return measurements_; }
  const MeasurementSet& GetMeasurementObjectsConst() const { return measurements_; }

  // Whoever draws the picture into a cell says so here. The measurements move to where their pixels now are,
  // and take the place of any others in that cell.
  void FollowPicture(TgbImageMatrixCell& cell, const PictureMap& map, const platform::Font& font);
  // How the picture was drawn last; nothing before the first time.
  const std::optional<PictureMap>& picture_map() const { return map_; }
  // A new measurement in the cell that shows the picture, which becomes the only active one. Null for a type
  // without a figure, and before the picture has been drawn.
  Measurement* AddMeasurement(TgbImageMatrixCell& cell, MeasurementType type, platform::RealPoint at);

  // A measurement writes its text while it is edited. These write it anew after pixels, units or statistics
  // have changed: of the active point, of all points, of all lengths, and of all areas.
  void UpdatePixelValueMeasurement();
  void UpdatePixelValueTexts();
  void UpdateLengthMeasurementTexts();
  void UpdateAreaMeasurementTexts();

 protected:
  struct PixelScale {
    platform::RealPoint size{1, 1};  // of a column and of a row
    std::u16string format = MeasurementFormat().text;
    bool is_finished = false;  // the format is the whole text, and has no place for a value
  };

  struct Samples {
    TgbStatisticsFunctions* statistics = nullptr;  // without them no values are shown
    FrameLayout layout = {};
    platform::Bytes pixels = {};
    SampleMeaning meaning = {};
  };

  // Another picture lies under the measurements, like this. They stay where they are.
  void ReplacePicture(const PictureMap& map) { map_ = map; }
  // The box around a measurement, in the picture.
  platform::RealRect BoundsInPicture(const Measurement& measurement) const;

 private:
  virtual PixelScale ScaleOf(MeasurementKind kind, const platform::RealRect& in_picture) const = 0;
  virtual Samples LendSamples() const = 0;

  void AttachTo(TgbImageMatrixCell& cell);
  MeasurementFormat FormatMeasurementText(const Measurement& measurement) const;
  std::u16string DescribeRegion(const Measurement& area, const Samples& samples) const;
  std::u16string DescribePixel(const Measurement& point) const;

  MeasurementSet measurements_;
  std::optional<PictureMap> map_;
  platform::Font font_;
};

// The measurements that the cell shows, whoever's they are, draw into it no longer.
void ReleaseMeasurementLayer(TgbImageMatrixCell& cell);

}  // namespace NUV_image
