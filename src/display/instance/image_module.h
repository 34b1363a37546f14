#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "display/instance/calibration.h"
#include "display/instance/current_state.h"
#include "display/instance/image_set_description.h"
#include "display/instance/palette_storage.h"
#include "display/instance/statistics.h"
#include "display/instance/view_settings.h"
#include "display/instance/viewer_options.h"
#include "display/instance/voi_flags.h"
#include "platform/bytes.h"
#include "stack/pixels/measured_pixels.h"

namespace NUV_image {

// With the image in whose samples it counts.
struct ChosenWindow {
  GreyWindow window;
  std::int32_t image;
};

// All that the images of one viewer share, and the way to each image's presentation states.
//
// `image` is an index into the image set. An image that doesn't exist, or hasn't been read yet, has no
// states: it answers -1, false or an empty text, and nothing changes. Any thread may call, but not while it
// holds an image's lock; calibration, statistics, palettes, VOI flags and the chosen window belong to the
// engine thread.
class TgbImageInstanceModule : public ImageSetDescription, public ViewerOptions {
 public:
  // Borrows `image_set`, and derives description, value range and default window from its first image, for
  // which it waits.
  void AttachImageSet(ndl::TanDICOMInstanceStack& image_set);
  // The window that hears of the loader's progress.
  void SetNotificationWindow(platform::WindowHandle window);
  void SetUserBytes(platform::Bytes bytes) { user_bytes_.assign(bytes.begin(), bytes.end()); }

  // All values here, and all windows, are samples of an image's frame. `ToValues` tells what they mean.
  // What a pixel can be, after the modality LUT of the state that was selected last.
  std::int32_t GetMinValue() const { return min_value_; }
  void SetMinValue(std::int32_t value) { min_value_ = value; }
  std::int32_t GetMaxValue() const { return max_value_; }
  void SetMaxValue(std::int32_t value) { max_value_ = value; }
  ValueRange GetValueRange() const { return {min_value_, max_value_}; }
  // The same of that image, whichever was selected.
  ValueRange GetValueRangeOf(std::int32_t image) const;
  double GetRescaleSlope() const { return rescale_slope_.Get(); }
  double GetRescaleIntercept() const { return rescale_intercept_.Get(); }
  bool IsOutputSigned(std::int32_t image) const;
  // The layout of that image's decoded frame.
  FrameLayout LayoutOf(std::int32_t image) const;
  // Of an image whose frame the caller holds, from that decoding. They stay until others are asked for.
  const ndl::MeasuredPixels& GetMeasuredPixels(std::int32_t image, std::uint64_t decoding);

  // What the pixels are. These wait for the loader, and pass over images that it can't decode.
  std::int32_t GetImageValueSpan(std::int32_t image) const;
  std::int32_t GetStackMinimum() const { return StackRange().minimum; }
  std::int32_t GetStackMaximum() const { return StackRange().maximum; }

  // The ends of the window that was drawn with last.
  std::int32_t GetDefaultWindowLow() const { return default_window_low_; }
  void SetDefaultWindowLow(std::int32_t value) { default_window_low_ = value; }
  std::int32_t GetDefaultWindowHigh() const { return default_window_high_; }
  void SetDefaultWindowHigh(std::int32_t value) { default_window_high_ = value; }
  void SetDefaultWindow(const GreyWindow& window);
  // A window of that image in the modality's values, cut to the decimals that its frame tells apart. Under a
  // VOI table it stays as it is.
  GreyWindow ToValues(std::int32_t image, const GreyWindow& window) const;
  // What a window of the image `from` is in the samples of `to`, so that equal values keep equal greys.
  // Nothing when just one of them has a VOI table, whose entries are no values.
  std::optional<GreyWindow> CarryWindow(const GreyWindow& window, std::int32_t from, std::int32_t to) const;
  // From now on all images have that window, but for those that it can't be carried to: they keep what was
  // chosen for them before.
  void ChooseWindow(const ChosenWindow& chosen);
  // In the samples of `image`. Without one it has the window of its own VOI item.
  std::optional<GreyWindow> GetChosenWindow(std::int32_t image) const;
  void ForgetChosenWindows() { chosen_windows_ = {}; }

  bool IsImageReady(std::int32_t image) const;
  CurrentState StateOf(std::int32_t image) const;
  std::int32_t GetPresentationStateIndex(std::int32_t image) const;
  // An index beyond the states selects the image as it was acquired, 0.
  void SelectPresentationState(std::int32_t image, std::int32_t index);
  std::int32_t GetLastSelectedImage() const { return last_selected_image_; }
  std::int32_t GetLastSelectedPresentationState() const { return last_selected_state_; }
  // A line for each state.
  std::string GetPresentationStateLabels(std::int32_t image) const;
  bool HaveEqualPresentationStates(std::int32_t image_a, std::int32_t image_b) const;
  // The first whose current state has one, or -1.
  std::int32_t FindImageWithMaskOperations() const;
  // What the Presentation LUT table of the current state makes of each level that a window of `bits` bits
  // gives, in that same range; empty without such a table.
  std::vector<std::uint16_t> GetPresentationLevels(std::int32_t image, std::int32_t bits) const;
  // Whether what the window makes black is to be white: a presentation state says so, or else the image.
  bool IsNegative(std::int32_t image) const;

  // The VOI items, windows and tables, of an image's current state. Without a shown one the bounds are those
  // of the value range.
  bool HasShownVOI(std::int32_t image) const;
  std::int32_t GetVOILowerBound(std::int32_t image) const { return VOIBounds(image).minimum; }
  std::int32_t GetVOIUpperBound(std::int32_t image) const { return VOIBounds(image).maximum; }
  GreyWindow GetVOIWindow(std::int32_t image) const;
  // The VOI bounds; for the image as it was acquired, widened to hold all its pixels.
  std::int32_t GetWindowLow(std::int32_t image) const { return WindowBounds(image).minimum; }
  std::int32_t GetWindowHigh(std::int32_t image) const { return WindowBounds(image).maximum; }
  // A line for each item: "0" for a window, "1" for a table, "2" for a sigmoid window; then its explanation.
  std::u16string GetVOILutList(std::int32_t image) const;
  // These wait also for an image that hasn't been read yet.
  std::int32_t GetVOIIndex(std::int32_t image) const;
  bool IsVOIShown(std::int32_t image) const;
  void SelectVOI(std::int32_t image, std::int32_t index);
  void EnableVOI(std::int32_t image);
  void DisableVOI(std::int32_t image);

  // Of the file that the image is from: one scale holds for its frames, and says nothing of other files.
  TgbImageCalibration& GetCalibration(std::int32_t image);
  TgbStatisticsFunctions& GetStatistics() { return statistics_; }
  TgbExistedVOILutsInImageSet& GetExistedVOILuts() { return existed_voi_luts_; }
  TgbPaletteColorLutStorage& GetPaletteStorage() { return palettes_; }
  const PaletteTable* GetCurrentPaletteTable() const { return palettes_.GetCurrentTable(); }
  const PaletteTable* GetPaletteTableOfImage(std::int32_t image) const {
    return palettes_.GetFrameTable(image);
  }
  // Whether the viewer's own pictures are coloured. Images that have colours keep them.
  bool ShowsPalette() const {
    return IsMonochrome() && GetCurrentPaletteTable() && GetOwnWindow() &&
           GetCellRecordsOn() == GetOwnWindow();
  }

 private:
  bool Exists(std::int32_t image) const { return image >= 0 && image < GetImageCount(); }
  CurrentState AwaitStateWithVOI(std::int32_t image) const;

  void SetValueRange(ValueRange range);
  void ResetValueRange(const CurrentState& state);
  ValueRange ModalityRange(const CurrentState& state) const;
  std::optional<ValueRange> PixelRange(std::int32_t image) const;
  ValueRange StackRange() const;
  // Of the shown VOI item, or else of all values that the image can have.
  GreyWindow WindowOf(const CurrentState& state) const;
  ValueRange BoundsOf(const CurrentState& state) const;
  ValueRange VOIBounds(std::int32_t image) const;
  ValueRange WindowBounds(std::int32_t image) const;

  std::atomic<std::int32_t> min_value_ = 0, max_value_ = 255;
  std::atomic<std::int32_t> default_window_low_ = 0, default_window_high_ = 255;
  SharedDecimal rescale_slope_ = 1, rescale_intercept_ = 0;
  std::array<std::optional<ChosenWindow>, 2> chosen_windows_;  // without a VOI table, and under one
  std::atomic<std::int32_t> last_selected_image_ = 0, last_selected_state_ = 0;
  std::map<std::string, TgbImageCalibration> calibrations_;  // by file
  TgbStatisticsFunctions statistics_;
  std::pair<std::int32_t, std::uint64_t> measured_{-1, 0};  // the image and its decoding
  ndl::MeasuredPixels measured_pixels_;
  TgbPaletteColorLutStorage palettes_;
  TgbExistedVOILutsInImageSet existed_voi_luts_;
  std::vector<std::uint8_t> user_bytes_;
};

using iIMAGE_MODULE = TgbImageInstanceModule;

}  // namespace NUV_image
