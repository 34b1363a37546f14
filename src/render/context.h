// The parameters that an engine operation carries, and hands on to the worker when it renders.
#pragma once

#include <cstdint>
#include <utility>

namespace NUV_image {

enum class OperationKind : std::uint8_t {
  // The worker runs these.
  kDraw = 0,
  kOverlay = 1,
  kMagnifier = 2,
  kCurve = 3,
  kAnnotation = 4,
  kDisplayedArea = 5,
  kShutter = 6,
  kMPR = 7,
  kMPRNavigation = 14,
  // These stay on the engine thread.
  kMeasurement = 9,
  kFusion = 10,
  kPalette = 11,
  kVideoExport = 12,
  kImageView = 13,
  kBitmapPrint = 15,
  kStatisticsDisplay = 16,
  kPrintJob = 17,
  kStackCreation = 18,
};

// Specialised for each kind, next to the code that gives the values their meaning.
template <OperationKind kKind>
struct OperationParameters;

class iIMAGE_OPERATION_CONTEXT {
 public:
  virtual ~iIMAGE_OPERATION_CONTEXT() = default;

  virtual OperationKind GetKind() const = 0;
};

template <OperationKind kKind>
class TgbImageOperationContext : public iIMAGE_OPERATION_CONTEXT {
 public:
  using Parameters = OperationParameters<kKind>;

  explicit TgbImageOperationContext(Parameters parameters = {}) : parameters_(std::move(parameters)) {}

  OperationKind GetKind() const final { return kKind; }
  void SetParameters(Parameters parameters) { parameters_ = std::move(parameters); }
  const Parameters& parameters() const { return parameters_; }

 private:
  Parameters parameters_;
};

}  // namespace NUV_image
