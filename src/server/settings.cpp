#include "server/settings.h"

#include <filesystem>

#include "platform/system/program.h"
#include "platform/system/settings_file.h"
#include "platform/windows/window.h"

namespace NUV_image {
namespace {

constexpr std::int32_t kPaletteDepth = 8;
constexpr platform::Color kYellow = platform::MakeColor(255, 255, 0);

void ReadColors(ViewerOptions& options) {
  const platform::SettingsFile file(platform::ProgramFolder() + "Qoravis.INI");
  options.SetOverlayColor(file.Integer("General", "OverlayColor", platform::kWhite));
  options.SetGraphicAnnotationColor(file.Integer("General", "GraphicAnnotationColor", kYellow));
  options.SetMeasurementColor(file.Integer("General", "MeasurementColor", kYellow));
  options.SetActiveMeasurementColor(file.Integer("General", "ActiveMeasurementColor", platform::kWhite));
  options.SetOverlayROIBoundary(file.Boolean("General", "OverlayROIBoundary", true));
}

void ReadSwitches(ViewerOptions& options) {
  const platform::SettingsFile file(
      std::filesystem::path(platform::ProgramPath()).replace_extension(".INI").native());
  options.SetTandemData(file.Boolean("General", "TandemData", false));
  options.SetMPRSynchronize(file.Boolean("MPR", "Synchronize", true));
  options.SetUseWindowLevelMinMax(file.Boolean("MPR", "UseWindowLevelMinMax", false));
}

}  // namespace

void ReadSettings(platform::WindowHandle window, ViewerOptions& options) {
  if (platform::ColorDepth(window) > kPaletteDepth) ReadColors(options);
  ReadSwitches(options);
}

}  // namespace NUV_image
