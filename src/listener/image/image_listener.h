#pragma once

#include <atomic>
#include <functional>
#include <optional>
#include <vector>

#include "include/engine/records.h"
#include "listener/image/mouse_handler.h"

namespace NUV_image {

// What the user is doing in the image view: which image is current, the layout, the mouse tool and its drag.
// It turns the input of image mode into requests. For the listener thread, but for the shared values.
class TgbImageOperationListener {
 public:
  // Borrows both, and asks the engine for its images.
  TgbImageOperationListener(TgbImageEngine& engine, TgbImageInstanceModule& module);

  void Handle(const Input& input);
  // One cell, with all images on show and the one that the set starts with in it. Not drawn yet.
  void BeginAnew();
  // Gives the images the geometry of their presentation states: the one at `chosen`, if any, also when it
  // keeps its own view.
  void ApplyDisplayedArea(std::int32_t chosen);
  // After a change of the view: puts overlays, annotations and reference lines over it again. `resend` also
  // takes away those that are switched off.
  void Refresh(bool resend = false, bool draw = true);
  // For a drag whose release will go elsewhere.
  void CancelDrag();
  // Another partner may be sent back from where this one was.
  void ForgetPartner() { partners_view_.reset(); }

  TgbMouseHandler& mouse() { return mouse_; }
  // The stack index of an image on show; -1 for any other index.
  std::int32_t MappedIndex(std::int32_t index) const;

  std::int32_t GetImageCount() const { return image_count_; }
  std::int32_t columns() const { return columns_; }
  std::int32_t rows() const { return rows_; }
  std::int32_t current_index() const { return current_index_; }
  // Other names of these three.
  std::int32_t GetSharedValue1() const { return columns(); }
  std::int32_t GetSharedValue2() const { return rows(); }
  std::int32_t GetSharedValue3() const { return current_index(); }

 private:
  // The mouse.
  void HandleMouse(const Input& input);
  void Press(std::uint32_t buttons, platform::Point point);
  void Drag(platform::Point point);
  void Release(platform::Point point);
  void ToggleSingleCell(platform::Point point);
  void TurnWheel(const Input& input);

  // Each of these answers whether the command is one of its own.
  bool HandleViewCommand(const Input& input);
  bool HandleGraphicsCommand(const Input& input);
  bool HandlePagingCommand(const Input& input);
  bool HandleCellCommand(const Input& input);
  bool HandleCouplingCommand(const Input& input);
  bool HandleAlways(const Input& input);

  void Resize(const platform::Rect& rect);
  void Capture(platform::WindowHandle target, platform::Size size);
  void SetLayout(std::int32_t columns, std::int32_t rows);
  void Reset(const Input& input);
  void UseAutomaticWindows();
  void HideGraphics(bool hide);
  void Step(bool (TgbEngineNavigatorObject::*request)());
  void ShowImage(std::int32_t index);
  std::int32_t NearestOnShow(std::int32_t stack_index) const;
  void SetSubset(bool on);
  void ReloadAfterMarks();
  void PassBarrier(platform::LParam flag);

  // A partner.
  void SendView(platform::WindowHandle partner);
  void SendPlanes(platform::WindowHandle partner);
  void FollowPlane(const Input& input);
  void FollowPartner(const Input& input);
  // Answers the stack index of the image at a partner's place, or -1. It gets that of the image on show.
  using FindImage = std::function<std::int32_t(std::int32_t shown)>;
  // False when there is none.
  bool Follow(FindImage find);
  bool FollowAgain();
  void RefreshReferenceLines(bool shown, bool draw);

  // These ask the engine. The second answers whether the number of images has changed.
  void ReloadCurrentIndex();
  bool ReloadImages();

  void SetCurrentIndex(std::int32_t index);
  void ReportShownImage();
  void ReportImageCount();
  bool ShowsState() const { return module_.GetPresentationStateIndex(MappedIndex(current_index_)) > 0; }
  bool ShowsGraphics() const { return overlays_shown_ || annotations_shown_; }

  TgbImageEngine& engine_;
  TgbImageInstanceModule& module_;
  TgbMouseHandler mouse_;

  std::vector<std::int32_t> stack_indexes_;  // of the images on show, in rising order
  std::atomic<std::int32_t> image_count_ = 0;
  std::atomic<std::int32_t> columns_ = 1;
  std::atomic<std::int32_t> rows_ = 1;
  std::atomic<std::int32_t> current_index_ = 0;
  bool overlays_shown_ = true;
  bool annotations_shown_ = true;
  bool reference_lines_shown_ = true;
  bool state_was_shown_ = false;  // when the host last heard of the view

  MouseTool chosen_tool_ = MouseTool::kZoom;
  bool dragging_ = false;
  MovePace pace_;
  std::int32_t told_index_ = -1;  // of the image that a partner was last told of
  struct PartnersView {
    ViewStateRecord view;
    bool was_sent_back;
  };
  std::optional<PartnersView> partners_view_;
  // Before an image has been read, its place is only supposed. So a partner's place is looked for again with
  // each that is, until somebody pages.
  struct Following {
    FindImage find;
    std::int32_t home;   // where the viewer was, and stays when the place turns out to have no image
    std::int32_t model;  // the last image on show that was no guess: `find` gets it
    std::int32_t shown;  // what was found last; a full grid may have to begin before it
  };
  std::optional<Following> following_;
  // During a drag a partner may answer that it has no such image. The release then goes where that says,
  // unless the drag has gone on.
  struct WayBack {
    std::int32_t from;
    std::int32_t to;
  };
  std::optional<WayBack> sent_back_;
  // A zoom of the grid that was too large for the enlarged cell, and what took its place.
  struct HeldZoom {
    double wanted;
    double shown;
  };
  std::optional<HeldZoom> held_zoom_;
};

}  // namespace NUV_image
