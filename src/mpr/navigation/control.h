#pragma once

#include <cstdint>

#include "display/cells/matrix.h"
#include "mpr/instance.h"
#include "mpr/navigation/obliques.h"
#include "mpr/triangulation_point.h"

namespace NUV_image {

// The navigation view: one cell that shows the brightest voxels of the whole volume from twelve sides, around
// z. Its image index is the number of the projection on show.
class TgbMPRNavigationControl final : public TgbMPRInstance {
 public:
  static constexpr std::int32_t kObliqueCount = 12;

  // With an empty area it has no cell until it gets a size.
  TgbMPRNavigationControl(TgbImageInstanceStack& images, platform::Size client_area,
                          platform::ThreadId notify_thread);

  TgbImageMatrix& GetMatrix() { return matrix_; }
  TgbImageMatrixCell* GetCell() const { return matrix_.GetCellUnchecked(0); }
  // Fits the zoom to it.
  void SetCellRect(platform::Size client_area);

  TgbObliques& GetObliques() { return obliques_; }
  // Makes them anew, all empty. False while a pass runs.
  bool EnsureObliqueBuffers();
  // Degrees from one to the next; 0 without any.
  std::int32_t GetAngleStep() const;
  // The slab that is projected at that angle.
  components::ObliquePlane GetProjection(std::int32_t degrees) const;
  void NextOblique() { SelectOblique(GetImageIndex() + 1); }
  void PreviousOblique() { SelectOblique(GetImageIndex() - 1); }
  // The nearest one; of two, the earlier.
  void SelectObliqueByAngle(std::int32_t degrees);

  // Takes the target away. False without a cell.
  bool RefreshCell();
  void MoveTarget(platform::Point point);

  // Asks the notified thread to have the view rendered again.
  bool RequestUpdate() const;
  void SetTriangulationPoint(const TgbTriangulationPoint& point) { picked_ = point; }
  // To the notified thread, and to the window that receives the module's cell records.
  bool SendTriangulationPoint() const;

 private:
  void SelectOblique(std::int32_t index);
  // Of the volume across z, in mm.
  double GetDiagonal() const;
  double FittingZoom(platform::Size cell) const;

  TgbImageMatrix matrix_;
  TgbObliques obliques_;
  const platform::ThreadId notify_thread_;
  TgbTriangulationPoint picked_{};
};

}  // namespace NUV_image
