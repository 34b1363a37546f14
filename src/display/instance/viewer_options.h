// What the host's thread, the listener, the engine and the worker of one viewer tell each other.
#pragma once

#include <atomic>
#include <cstdint>

#include "platform/geometry.h"
#include "platform/windows/message.h"

namespace NUV_image {

class TgbLinkedImageSet;

// A number that threads share, cut to four decimals.
class SharedDecimal {
 public:
  SharedDecimal(double number) { Set(number); }

  double Get() const { return units_ / kUnitsPerOne; }
  void Set(double number) { units_ = platform::Truncate(number * kUnitsPerOne); }

 private:
  static constexpr double kUnitsPerOne = 10000;

  std::atomic<std::int32_t> units_;
};

// A presentation state, by its place in the list of an image that has it.
struct ChosenState {
  std::int32_t image = -1;
  std::int32_t state = 0;
};

// Only stored here. Any thread may read and write each of them.
class ViewerOptions {
 public:
  using Color = platform::Color;
  using WindowHandle = platform::WindowHandle;

  // The display scale of the matrix.
  double GetCommonZoom() const { return common_zoom_; }
  void SetCommonZoom(double scale) { common_zoom_ = scale; }
  // 0 is off.
  double GetSharpening() const { return sharpening_.Get(); }
  void SetSharpening(double strength) { sharpening_.Set(strength); }
  // A scale of the views that is kept for them.
  double GetDecimalOption() const { return decimal_option_.Get(); }
  void SetDecimalOption(double number) { decimal_option_.Set(number); }
  // The size of a pixel of the screen, in millimetres.
  double GetDisplayPixelWidth() const { return display_pixel_width_; }
  void SetDisplayPixelWidth(double width) { display_pixel_width_ = width; }
  double GetDisplayPixelHeight() const { return display_pixel_height_; }
  void SetDisplayPixelHeight(double height) { display_pixel_height_ = height; }

  // Drawing refreshes a cell's information texts.
  bool GetDrawOptionA() const { return updates_information_; }
  void SetDrawOptionA(bool updates_information) { updates_information_ = updates_information; }
  // The information texts are visible.
  bool GetDrawOptionB() const { return shows_information_; }
  void SetDrawOptionB(bool shows_information) { shows_information_ = shows_information; }
  // The pan is turned and mirrored with the image.
  bool GetLayersFollowImage() const { return layers_follow_image_; }
  void SetLayersFollowImage(bool on) { layers_follow_image_ = on; }

  // What the user has chosen for all images. Until then, and where an image lacks it, that has its own.
  ChosenState GetChosenState() const { return chosen_state_; }
  void SetChosenState(ChosenState state) { chosen_state_ = state; }
  std::int32_t GetChosenVOI() const { return chosen_voi_; }
  void SetChosenVOI(std::int32_t index) { chosen_voi_ = index; }
  // Every image has an automatic window, and no VOI item.
  bool GetVOIsOff() const { return vois_off_; }
  void SetVOIsOff(bool off) { vois_off_ = off; }
  void ForgetChoices() {
    chosen_state_ = ChosenState();
    chosen_voi_ = 0;
    vois_off_ = false;
  }

  // Which notices the host gets after a refresh.
  bool GetReportShownImage() const { return report_shown_image_; }
  void SetReportShownImage(bool on) { report_shown_image_ = on; }
  bool GetReportMaskState() const { return report_mask_state_; }
  void SetReportMaskState(bool on) { report_mask_state_ = on; }

  // The host's window, also while the viewer neither paints nor tells.
  WindowHandle GetOwnWindow() const { return own_window_; }
  void SetOwnWindow(WindowHandle window) { own_window_ = window; }
  // The secondary window, which shows the cells' second layers, and the window that receives their pixels.
  WindowHandle GetCellRecordsOn() const { return secondary_window_; }
  void SetCellRecordsOn(WindowHandle secondary_window) { secondary_window_ = secondary_window; }
  // The same, unless it is the viewer's own.
  WindowHandle GetOtherWindow() const { return secondary_window_ == own_window_ ? 0 : +secondary_window_; }
  WindowHandle GetCellRecordsWindow() const { return cell_records_window_; }
  void SetCellRecordsWindow(WindowHandle receiver) { cell_records_window_ = receiver; }

  bool IsFusionEnabled() const { return fusion_enabled_; }
  void SetFusionEnabled(bool on) { fusion_enabled_ = on; }
  WindowHandle GetFusionWindow() const { return fusion_window_; }
  void SetFusionWindow(WindowHandle partner) { fusion_window_ = partner; }
  double GetFusionRatio() const { return fusion_ratio_; }
  void SetFusionRatio(double ratio) { fusion_ratio_ = ratio; }

  // How many images had been read when a partner got this stack's planes; -1 before any was sent.
  bool GetPlaneDataLinked() const { return plane_data_linked_; }
  void SetPlaneDataLinked(bool linked) { plane_data_linked_ = linked; }
  std::int32_t GetLinkedPlaneIndex() const { return linked_plane_index_; }
  void SetLinkedPlaneIndex(std::int32_t index) { linked_plane_index_ = index; }
  // The planes of the partners; borrowed.
  TgbLinkedImageSet* GetLinkedImageSet() const { return linked_image_set_; }
  void SetLinkedImageSet(TgbLinkedImageSet* set) { linked_image_set_ = set; }
  bool GetReferenceLinesOn() const { return reference_lines_on_; }
  void SetReferenceLinesOn(bool on) { reference_lines_on_ = on; }

  // From the settings files.
  bool GetTandemData() const { return tandem_data_; }
  void SetTandemData(bool on) { tandem_data_ = on; }
  bool GetMPRSynchronize() const { return mpr_synchronize_; }
  void SetMPRSynchronize(bool on) { mpr_synchronize_ = on; }
  bool GetUseWindowLevelMinMax() const { return use_window_level_min_max_; }
  void SetUseWindowLevelMinMax(bool on) { use_window_level_min_max_ = on; }
  Color GetOverlayColor() const { return overlay_color_; }
  void SetOverlayColor(Color color) { overlay_color_ = color; }
  Color GetGraphicAnnotationColor() const { return annotation_color_; }
  void SetGraphicAnnotationColor(Color color) { annotation_color_ = color; }
  Color GetMeasurementColor() const { return measurement_color_; }
  void SetMeasurementColor(Color color) { measurement_color_ = color; }
  Color GetActiveMeasurementColor() const { return active_measurement_color_; }
  void SetActiveMeasurementColor(Color color) { active_measurement_color_ = color; }
  // A region overlay is outlined; otherwise all that lies outside it is blacked out.
  bool GetOverlayROIBoundary() const { return overlay_roi_boundary_; }
  void SetOverlayROIBoundary(bool outlined) { overlay_roi_boundary_ = outlined; }

 protected:
  // All others outlast the image set.
  void ResetOptionsOfImageSet() {
    display_pixel_width_ = display_pixel_height_ = kUsualPixelSize;
    fusion_ratio_ = kEvenFusion;
  }

 private:
  static constexpr double kUsualPixelSize = 0.28;
  static constexpr double kEvenFusion = 0.5;

  SharedDecimal sharpening_ = 0, decimal_option_ = 0;
  std::atomic<double> common_zoom_ = 1;
  std::atomic<double> display_pixel_width_ = kUsualPixelSize, display_pixel_height_ = kUsualPixelSize;
  std::atomic<bool> updates_information_ = true, shows_information_ = true, layers_follow_image_ = true;
  std::atomic<ChosenState> chosen_state_;
  std::atomic<std::int32_t> chosen_voi_ = 0;
  std::atomic<bool> vois_off_ = false;
  std::atomic<bool> report_shown_image_ = true, report_mask_state_ = true;
  std::atomic<WindowHandle> own_window_ = 0, secondary_window_ = 0, cell_records_window_ = 0;
  std::atomic<WindowHandle> fusion_window_ = 0;
  std::atomic<bool> fusion_enabled_ = false, plane_data_linked_ = false, reference_lines_on_ = false;
  std::atomic<double> fusion_ratio_ = kEvenFusion;
  std::atomic<std::int32_t> linked_plane_index_ = -1;
  std::atomic<TgbLinkedImageSet*> linked_image_set_ = nullptr;
  std::atomic<bool> tandem_data_ = false, mpr_synchronize_ = true, use_window_level_min_max_ = false;
  std::atomic<Color> overlay_color_ = platform::kWhite, annotation_color_ = platform::kWhite;
  std::atomic<Color> measurement_color_ = platform::kWhite, active_measurement_color_ = platform::kWhite;
  std::atomic<bool> overlay_roi_boundary_ = false;
};

}  // namespace NUV_image
