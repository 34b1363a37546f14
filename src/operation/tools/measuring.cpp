/*
 * Turns the measurement operations into work on cells. The two CellsOf overloads bring shown
 * images and MPR views into the same form, so that one Measurer, made for a single call, serves
 * both; what must last longer is in the gesture that the operation refers to. The statistics and
 * the detaching of the MPR views go to the texts and sets directly, without a Measurer.
 */
#include "operation/tools/measuring.h"

#include <cmath>

#include "mpr/views/control.h"
#include "operation/tools/measurer.h"
#include "platform/wide_bytes.h"

namespace NUV_image {
namespace {

using enum EngineMessage;

// A move gives way only to the one right behind it: the last before a press or a release counts.
bool IsOvertaken(EngineMessage number, const MeasurementCommand& command) {
  return std::holds_alternative<measuring::Move>(command) && IsQueued(number, command.index());
}

std::vector<MeasuredCell> CellsOf(const std::vector<ShownImage>& images) {
  std::vector<MeasuredCell> cells;
  for (const ShownImage& shown : images) cells.push_back({shown.cell, shown.image});
  return cells;
}

// A view without a cell is left out. The image stays null, which is how the Measurer knows that it
// can't calibrate here.
std::vector<MeasuredCell> CellsOf(TgbDrawMPRControl& control, std::span<const MprView> views) {
  std::vector<MeasuredCell> cells;
  for (const MprView view : views) {
    if (TgbImageMatrixCell* cell = control.GetViewCell(view))
      cells.push_back({*cell, control.GetBuffer(view)});
  }
  return cells;
}

// Both arrays and the record's shown and names must keep one order, minimum, maximum, mean,
// deviation, because a single index runs through them all.
void Configure(TgbStatisticsFunctions& statistics, const StatisticsRecord& record) {
  using Statistics = TgbStatisticsFunctions;
  static constexpr std::array kSwitches{&Statistics::SetShowMin, &Statistics::SetShowMax,
                                        &Statistics::SetShowMean, &Statistics::SetShowStdDev};
  static constexpr std::array kNames{&Statistics::SetMinName, &Statistics::SetMaxName,
                                     &Statistics::SetMeanName, &Statistics::SetStdDevName};
  // A factor of 0, below 0 or not finite becomes 1.
  statistics.SetSUVFactor(record.factor > 0 && std::isfinite(record.factor) ? record.factor : 1);
  for (std::size_t i = 0; i < kSwitches.size(); ++i) {
    (statistics.*kSwitches[i])(record.shown[i]);
    // An empty name leaves the one that was there.
    const std::u16string name = platform::WideTextIn(platform::BytesOf(record.names[i]));
    if (!name.empty()) (statistics.*kNames[i])(name);
  }
}

}  // namespace

bool IMAGE_ENGINE_OPERATION<kMeasure>::Execute(const OperationSetting& setting) {
  TgbImageMatrixCell* cell = setting.LeadingCell();
  TgbImageInstance* image = setting.ImageOf(cell);
  // This comes before the check for an image, so that it also works when the leading cell has
  // none.
  if (const auto* show = std::get_if<measuring::Show>(&command); show && !setting.ShowsSingleCell()) {
    setting.matrix().ShowMeasurements(show->on);
    return TgbImageEngineOperarionBasis(setting).PaintWindow();
  }
  if (!image || !setting.ShowsSingleCell() || IsOvertaken(kMeasure, command)) return true;
  return Measurer(setting, gesture, {{*cell, *image, image}}).RunCommand(command);
}

bool IMAGE_ENGINE_OPERATION<kMeasureMpr>::Execute(const OperationSetting& setting) {
  if (IsOvertaken(kMeasureMpr, command)) return true;
  return Measurer(setting, gesture, CellsOf(views, kOrthogonalViews)).RunCommand(command);
}

bool IMAGE_ENGINE_OPERATION<kDetachMprMeasurements>::Execute(const OperationSetting&) {
  for (const MprView view : kAllViews) views.GetBuffer(view).GetMeasurementObjects().Detach();
  return true;
}

bool IMAGE_ENGINE_OPERATION<kStatisticsSettings>::Execute(const OperationSetting& setting) {
  Configure(setting.module().GetStatistics(), record);
  // Every image gets new texts, also one that isn't shown now. Attaching and painting concern only
  // cells, and come after, so that they find the new texts.
  for (TgbImageInstance* image : setting.AllImages()) image->UpdateAreaMeasurementTexts();
  for (const MprView view : kAllViews) {
    if (views) views->GetBuffer(view).UpdateAreaMeasurementTexts();
  }
  for (const MeasuredCell& shown : views ? CellsOf(*views, kAllViews) : CellsOf(setting.Shown()))
    shown.Redraw();
  return TgbImageEngineOperarionBasis(setting).PaintWindow();
}

}  // namespace NUV_image
