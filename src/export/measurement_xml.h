// The measurements of what is printed, as XML: an element for each, inside <Root> and <Measurements>.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "operation/operation.h"

namespace NUV_image {

class TgbDrawMPRControl;

class TgbCellMeasurementsSerializer {
 public:
  // A set, and the cell that shows it.
  struct Shown {
    const MeasurementSet& set;
    platform::Rect cell;
  };

  // From the window to the record.
  explicit TgbCellMeasurementsSerializer(const ExportMapping& mapping) : mapping_(mapping) {}

  std::u16string SerializeMeasurement(const Measurement& one) const { return one.GetXmlText(mapping_); }
  std::u16string SerializeSet(const MeasurementSet& set) const;
  // `only_inside` leaves out what reaches the edge of its cell.
  std::u16string SerializeCells(std::span<const Shown> cells, bool only_inside) const;
  // Without touching it.
  static bool IsInsideRect(const platform::RealRect& rect, const Measurement& measurement);

 protected:
  const ExportMapping mapping_;
};

// These borrow what they are given.
class TgbImageMeasurementsSerializer : public TgbCellMeasurementsSerializer {
 public:
  TgbImageMeasurementsSerializer(const ExportMapping& mapping, const TgbImageInstance& image)
      : TgbCellMeasurementsSerializer(mapping), set_(image.GetMeasurementObjectsConst()) {}

  std::u16string Serialize() const { return SerializeSet(set_); }
  // In the record, around all that lie inside that rectangle of the window. Nothing when none does.
  std::optional<platform::RealRect> GetMeasurementBounds(const platform::RealRect& rect) const;

 private:
  const MeasurementSet& set_;
};

class TgbMatrixMeasurementsSerializer : public TgbCellMeasurementsSerializer {
 public:
  TgbMatrixMeasurementsSerializer(const ExportMapping& mapping, const OperationSetting& viewer)
      : TgbCellMeasurementsSerializer(mapping), viewer_(viewer) {}

  std::u16string Serialize() const;

 private:
  const OperationSetting& viewer_;
};

class TgbMPRMeasurementsSerializer : public TgbCellMeasurementsSerializer {
 public:
  TgbMPRMeasurementsSerializer(const ExportMapping& mapping, const TgbDrawMPRControl* views)
      : TgbCellMeasurementsSerializer(mapping), views_(views) {}

  // Of the views in the first so many cells. Empty without views.
  std::u16string Serialize(std::int32_t cell_count) const;

 private:
  const TgbDrawMPRControl* const views_;
};

}  // namespace NUV_image
