#pragma once

#include <string>

#include "engine/clients/draw_image.h"
#include "engine/clients/draw_magnifier.h"
#include "engine/clients/draw_measurement.h"
#include "engine/clients/draw_mpr.h"
#include "engine/clients/fusion.h"
#include "engine/clients/mpr_navigation.h"
#include "engine/clients/navigator.h"
#include "engine/clients/presentation_state.h"
#include "engine/clients/reference_lines.h"
#include "engine/clients/show_matrix.h"
#include "export/print/print_job.h"
#include "include/engine/export_records.h"
#include "include/engine/reslice_records.h"

namespace NUV_image {

// The drawing side of one open viewer: its cells, the thread that runs operations on them in the order in
// which they were posted, the worker, and the clients through which others post.
//
// The host's thread makes, starts and stops it, while no listener runs. Requests may come from any thread.
class TgbImageEngine : private TgbEngineObjectBasis {
 public:
  // Borrows `images` and the font, and starts. Throws "Unable to create image engine" when that fails.
  TgbImageEngine(TgbImageInstanceStack& images, platform::WindowHandle window, const platform::Rect& rect,
                 platform::FontHandle cell_font);
  ~TgbImageEngine();

  // Anew, with one cell that shows the first image.
  bool Start(platform::WindowHandle window, const platform::Rect& rect, platform::FontHandle cell_font);
  // Cancels the jobs, and drops all else that is queued. After a failure the threads run on: keep the engine
  // alive.
  bool Stop();
  const std::string& error_text() const { return error_text_; }

  TgbImageInstanceStack& images() { return pool_.images(); }
  TgbEngineDrawImageObject& draw() { return draw_; }
  TgbEngineDrawPresentationStateObject& presentation() { return presentation_; }
  TgbEngineNavigatorObject& navigator() { return navigator_; }
  TgbEngineShowMatrixObject& cells() { return cells_; }
  TgbEngineDrawMagnifierObject& magnifier() { return magnifier_; }
  TgbEngineDrawMeasurementObject& measurement() { return measurement_; }
  TgbEngineFusionObject& fusion() { return fusion_; }
  TgbEngineReferenceLineObject& reference_lines() { return reference_lines_; }
  TgbEngineDrawMPRObject& mpr() { return mpr_; }
  TgbEngineMPRNavigationObject& mpr_navigation() { return mpr_navigation_; }

  // The host's window, also while the clients are detached from it.
  platform::WindowHandle GetWindow() const { return pool_.images().GetModule().GetOwnWindow(); }
  // The rest of this group is the listener's. A window brings its client area as the rectangle.
  void SetWindow(platform::WindowHandle window);
  void DetachClients() { link_.window = 0; }
  void AttachClients() { link_.window = GetWindow(); }
  const platform::Rect& GetRect() const { return rect_; }
  // False, and the last one stays, for one that can't be painted.
  bool SetRect(const platform::Rect& rect);
  bool SetPresentationSizeMode(SizeMode mode, bool draw);

  SizeMode GetPresentationSizeMode() const { return link_.size_mode; }
  void SetCellRecordTarget(platform::WindowHandle secondary_window, platform::WindowHandle receiver);
  void CancelJob() { link_.CancelJob(); }
  // The first step of `Stop`, which doesn't wait. From now on nothing holds the engine for long.
  void CancelAll();

  bool PostPalette(const PaletteRecord& palette);
  bool PostTandemRecord(const TandemRecord& partner);
  bool PostSecondaryCapture(platform::WindowHandle target, platform::Size size);
  // Of the MPR views.
  bool PostSecondaryCaptureStore(platform::WindowHandle target, platform::Size size);
  bool StartAviExport(const VideoRequest& request, platform::WindowHandle report_window, bool mpr_mode);
  bool PostExportView(platform::WindowHandle target);
  bool StartDicomPrint(std::string folder, PrintMode mode, const DicomPrintRequest& range);
  bool StartStackCreation(std::string folder, const StackCreationRequest& request);
  bool PostMPRSnapshot(platform::Size size);

 private:
  void Run();
  // Leaves nothing of the series on show, here or with a partner.
  void TakeLeave();
  // The engine's own requests reach its window also while the clients are detached.
  OperationSetting OwnSetting(bool draw = true) const;
  bool Fail(std::string text);

  TgbImageMatrix matrix_;
  TgbImageThreadPool pool_;
  EngineLink link_{pool_, thread_};
  platform::Rect rect_;
  std::string error_text_;

  TgbEngineDrawImageObject draw_{link_};
  TgbEngineDrawPresentationStateObject presentation_{link_};
  TgbEngineNavigatorObject navigator_{link_};
  TgbEngineShowMatrixObject cells_{link_};
  TgbEngineDrawMagnifierObject magnifier_{link_};
  TgbEngineDrawMeasurementObject measurement_{link_};
  TgbEngineFusionObject fusion_{link_};
  TgbEngineReferenceLineObject reference_lines_{link_};
  TgbEngineDrawMPRObject mpr_{link_};
  TgbEngineMPRNavigationObject mpr_navigation_{link_};

  platform::MessageThread thread_{EngineMessage::kStop};
};

}  // namespace NUV_image
