/*
 * Compares the XML and the bounds made from measurements with literal text, for the image of one
 * cell and for a grid of two. The fixture draws the grid and adds two texts to the second image at
 * window positions, which the serializers turn into record positions. The expected elements run in
 * the reverse of the order in which the texts were added.
 */
#include "export/measurement_xml.h"

#include <gtest/gtest.h>

#include "platform/text.h"
#include "tests/image_files.h"
#include "tests/rendering.h"

namespace NUV_image {
namespace {

std::string Framed(const std::string& elements) {
  return "<Root>\n<Measurements>\n" + elements + "</Measurements>\n</Root>\n";
}

// Two cells of 100 x 100. The second has a text inside it, and one on its edge.
class MeasurementXml : public testing::Test {
 protected:
  MeasurementXml() {
    viewer_.Draw();
    for (const double x : {100, 150})
      second_.AddMeasurement(viewer_.matrix.GetCell(1), MeasurementType::kText, {x, 40})->SetText(u"<%s");
  }

  // Doubles x and adds 10, triples y and adds 20: the text at (150, 40) lands at 310 and 140.
  static constexpr ExportMapping kMapping{{2, 3}, {10, 20}};
  const std::string inside_ =
      "<Measurement Kind=\"Text\"><Point X=\"310.00\" Y=\"140.00\"/><Text>&#60;%s</Text></Measurement>\n";
  const std::string on_edge_ = std::string(inside_).replace(inside_.find("310"), 3, "210");

  // The order of these members matters: the file needs the folder, and the viewer needs the file.
  ScratchFolder folder_;
  const std::string file_ = WriteDicomFile(folder_, "image", GreyImage(2, 1, "1\\2"));
  Rendering viewer_{{{file_, file_}, {0, 0}}, {100, 100}, {2, 1}};
  TgbImageInstance& second_ = viewer_.images.GetInstance(1);
};

TEST_F(MeasurementXml, OfAnImageHasThemAll) {
  const TgbImageMeasurementsSerializer none(kMapping, viewer_.image()), two(kMapping, second_);
  EXPECT_EQ(platform::Narrow(none.Serialize()), Framed(""));
  EXPECT_EQ(platform::Narrow(two.Serialize()), Framed(inside_ + on_edge_));
  EXPECT_EQ(two.GetMeasurementBounds({0, 0, 200, 100}), (platform::RealRect{210, 140, 310, 140}));
  // The text at x = 100 touches the right side of this rectangle, so it isn't inside.
  EXPECT_EQ(two.GetMeasurementBounds({0, 0, 100, 100}), std::nullopt);
}

TEST_F(MeasurementXml, OfAGridLeavesOutWhatTouchesTheEdgeOfItsCell) {
  platform::Bitmap back_buffer;
  std::atomic<bool> cancelled = false;
  bool painted = false;
  ToldNotices told;
  const OperationSetting setting{viewer_.pool, back_buffer, painted, told, cancelled};
  const TgbMatrixMeasurementsSerializer page(kMapping, setting);
  EXPECT_EQ(platform::Narrow(page.Serialize()), Framed(inside_));
  // The same serializer sees the new state: once the second cell fills the window, x = 100 is no
  // longer on an edge.
  viewer_.matrix.SetActiveCell(1, 0);
  viewer_.matrix.SetMaximized(true);
  EXPECT_EQ(platform::Narrow(page.Serialize()), Framed(inside_ + on_edge_));
}

}  // namespace
}  // namespace NUV_image
