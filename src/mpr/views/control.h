#pragma once

#include <optional>
#include <string>

#include "mpr/marks.h"
#include "mpr/views/control_basis.h"
#include "platform/windows/message.h"

namespace NUV_image {

// The reconstructed views of a viewer, with all that is drawn over their planes.
class TgbDrawMPRControl final : public TgbDrawMPRControlBasis {
 public:
  // Borrows both. `base_font` serves images without a font.
  TgbDrawMPRControl(TgbImageInstanceStack& images, TgbImageMatrix& matrix, const platform::Font& base_font);

  // These lay the cells out and label them; the worker then draws the planes. The first takes over the
  // matrix, and has all planes cut anew. The last applies layout mode and active cell.
  void RefreshViews();
  bool Refresh(const platform::Rect& client_area);
  void RenderViews();
  // As the views first were, but for zoom, pan, window and slab mode; with these slabs.
  void StartOver(const ByOrthogonalView<components::Slab>& slabs);

  // The plane that was worked on last, whose lines show in the other views. None after a change of all views.
  std::optional<MprView> GetLastPlane() const { return last_plane_; }
  void SetLastPlane(std::optional<MprView> plane) { last_plane_ = plane; }

  // The shapes of the image layer, anew: those lines, or targets while `IsBusy`.
  void DrawMarks();
  // Takes them away.
  void RefreshViewCells();
  // Into another cell that shows `view`.
  void DrawReferenceLine(MprView plane, MprView view, TgbImageMatrixCell& cell) const;
  void DrawTarget(MprView view, TgbImageMatrixCell& cell) const;

  void SetLineColor(platform::Color color) { border_pen_.color = color; }
  void SetSlabLineColor(platform::Color color) { plane_pen_.color = color; }
  void SetActiveLineColor(platform::Color color) { target_pen_.color = color; }

  // False without a font; the labels also for images without a plane.
  bool DrawThicknessTexts();
  bool DrawViewLabels();
  // What those write for one view.
  std::u16string ThicknessText(MprView view) const;
  bool DrawLabels(MprView view, TgbImageLayer& layer, const platform::Font& font) const;
  // For the labels and the measurements of a view. It follows the size of its cell.
  platform::Font GetLabelFont(MprView view) const;

  // The line that was drawn last in an orthogonal view.
  const TgbLineControl& GetLine(MprView view) const { return lines_.at(view); }
  // Targets stand in for the lines. When that ends, the notified thread is told.
  bool IsBusy() const { return shows_targets_; }
  void SetBusy(bool shows_targets);
  platform::ThreadId GetNotifyThreadId() const { return notify_thread_; }
  void SetNotifyThreadId(platform::ThreadId thread) { notify_thread_ = thread; }
  platform::WindowHandle GetNotifyWindow() const { return notify_window_; }
  void SetNotifyWindow(platform::WindowHandle window) { notify_window_ = window; }

 private:
  platform::Font FontFor(const TgbImageMatrixCell& cell) const;
  TgbLineControl DrawPlaneLine(MprView plane, MprView view, TgbImageMatrixCell& cell) const;

  const platform::Font base_font_;
  std::optional<MprView> last_plane_;
  platform::Pen border_pen_{.color = platform::kRed};
  platform::Pen plane_pen_{.color = platform::MakeColor(0, 0, 255), .style = platform::Pen::Style::kDashed};
  platform::Pen target_pen_{.color = platform::kRed, .width = 2};
  bool shows_targets_ = false;
  platform::ThreadId notify_thread_ = 0;
  platform::WindowHandle notify_window_ = 0;
  ByOrthogonalView<TgbLineControl> lines_;
};

}  // namespace NUV_image
