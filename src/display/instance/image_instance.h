#pragma once

#include <cstdint>

#include "display/instance/image_module.h"
#include "display/instance/reference_lines.h"
#include "display/instance/state_property.h"
#include "display/instance/view_accessors.h"
#include "display/measurement/measured_view.h"
#include "include/components/visual_info.h"
#include "stack/frame_handle.h"

namespace NUV_image {

// One image of a stack as a viewer shows it. The engine and the worker use it, one after the other.
class TgbImageInstance : public ViewAccessors, public MeasuredView {
 public:
  // The image set and the module are borrowed. The owner gives it the module before anything else.
  explicit TgbImageInstance(ndl::TanDICOMInstanceStack& image_set) : image_set_(image_set) {}

  ndl::TanDICOMInstanceStack& GetImageStack() const { return image_set_; }
  TgbImageInstanceModule& GetModule() const { return *module_; }
  void SetModule(TgbImageInstanceModule& module) { module_ = &module; }

  // The image's place in the image set.
  std::int32_t GetImageIndex() const { return image_index_; }
  void SetImageIndex(std::int32_t index) { image_index_ = index; }
  // Waits until the frame is decoded. Empty when it can't be, or when the index names no image.
  ndl::FrameHandle GetStackImage() const;
  CurrentState GetState() const { return module_->StateOf(image_index_); }
  bool HasMaskOperation() const {
    const CurrentState state = GetState();
    return state && !state->Operations.MaskOperations.IsEmpty();
  }
  // A pixel's height by its width. Until the image is read, that of the first.
  double GetPixelAspect() const;
  // What writes its corner texts. Null before the image is read, and without that component.
  NUV_image_com::IVisualDicomInfo* GetInformation() const;

  // The image keeps a view and a palette of its own. Clearing this gives it the current palette.
  bool KeepsOwnView() const { return keeps_own_view_; }
  void SetKeepsOwnView(bool on);
  // The user has marked the image: it belongs to the subset.
  bool IsMarked() const { return marked_; }
  void SetMarked(bool marked) { marked_ = marked; }
  // The picture is coloured through a palette.
  bool IsColoured() const { return coloured_; }
  void SetColoured(bool coloured) { coloured_ = coloured; }
  // Other names of these three.
  bool GetViewOption28() const { return KeepsOwnView(); }
  void SetViewOption28(bool on) { SetKeepsOwnView(on); }
  bool GetViewOption29() const { return IsMarked(); }
  void SetViewOption29(bool marked) { SetMarked(marked); }
  bool GetViewOption62() const { return IsColoured(); }
  void SetViewOption62(bool coloured) { SetColoured(coloured); }

  // Whether the file tells how large a pixel of its plane is.
  bool HasSpacing() const;
  // Whether it is a line that no measurement region gives a unit.
  bool NeedsCalibration(const Measurement& measurement) const;
  // Teaches the module how large a pixel of this file is. No text is written anew.
  void CalibrateFrom(const Measurement& line, double length, const std::u16string& unit) const;

  // Makes `target` look like this one, as far as the user has changed it.
  void CopyViewSettingsTo(TgbImageInstance& target) const;
  // The target takes the window that the user has chosen for its like, or else that of its own VOI item.
  void CopyWindowTo(TgbImageInstance& target) const;

  TgbReferenceLines& GetReferenceLines() { return reference_lines_; }
  const TgbReferenceLines& GetReferenceLinesConst() const { return reference_lines_; }
  TgbPresentationStateProperty& GetPresentationStateProperty() { return state_property_; }
  const TgbPresentationStateProperty& GetPresentationStatePropertyConst() const { return state_property_; }

 private:
  const ndl::TanDICOMImageViewMeasurementRegion* FindMeasurementRegion(const platform::RealRect& box) const;
  PixelScale ScaleOf(MeasurementKind kind, const platform::RealRect& box) const override;
  Samples LendSamples() const override;

  ndl::TanDICOMInstanceStack& image_set_;
  TgbImageInstanceModule* module_ = nullptr;
  std::int32_t image_index_ = 0;
  bool keeps_own_view_ = false;
  bool marked_ = false;
  bool coloured_ = false;
  TgbReferenceLines reference_lines_;
  TgbPresentationStateProperty state_property_;
};

using iIMAGE_INSTANCE = TgbImageInstance;

}  // namespace NUV_image
