#include "server/host_commands.h"

#include "platform/wide_bytes.h"

namespace NUV_image {
namespace {

struct HostCommand {
  // Nothing when the bytes are too few.
  template <typename T>
  std::optional<T> Read() const {
    return platform::ByteCursor(data.bytes).Read<T>();
  }

  Viewer& viewer;
  const platform::CopyData& data;
  platform::WParam wparam;
};

bool SetPalette(const HostCommand& command) {
  const auto palette = command.Read<PaletteRecord>();
  return palette && command.viewer.engine().PostPalette(*palette);
}

bool TakeView(const HostCommand& command) {
  Viewer& viewer = command.viewer;
  const auto view = command.Read<ViewStateRecord>();
  if (!view) return false;
  if (!viewer.listener().IsImageMode()) return true;
  return viewer.engine().draw().PostImageRecord(*view) && viewer.Tell(Command::kRedraw);
}

bool SetMeasurementText(const HostCommand& command) {
  return command.viewer.engine().measurement().PostMeasurementText(platform::WideTextIn(command.data.bytes));
}

bool Calibrate(const HostCommand& command) {
  const auto reference = command.Read<CalibrationRecord>();
  if (!reference) return false;
  const std::u16string unit = platform::WideTextIn(command.data.bytes.subspan(sizeof *reference));
  return !command.viewer.listener().IsImageMode() ||
         command.viewer.engine().measurement().PostMeasurementCommand(reference->length, unit);
}

bool SetStatistics(const HostCommand& command) {
  const auto settings = command.Read<StatisticsRecord>();
  return settings && command.viewer.engine().measurement().PostMeasurementRecord(*settings);
}

constexpr std::pair<Record, bool (*)(const HostCommand&)> kHostCommands[] = {
    {Record::kPalette, SetPalette},
    {Record::kViewState, TakeView},
    {Record::kMeasurementText, SetMeasurementText},
    {Record::kCalibration, Calibrate},
    {Record::kStatistics, SetStatistics},
};

}  // namespace

bool HandleHostCommand(Viewer& viewer, const platform::CopyData& data, platform::WParam wparam) {
  for (const auto& [kind, handle] : kHostCommands) {
    if (kind == Record{platform::LowWord(data.kind)}) return handle({viewer, data, wparam});
  }
  return true;
}

}  // namespace NUV_image
