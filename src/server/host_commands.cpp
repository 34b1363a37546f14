/*
 * Decodes the records that a host sends as copied data and passes them to the viewer.
 * `HandleHostCommand` picks a handler from a table by the low word of the kind. The handler reads
 * a fixed record from the start of the bytes, sometimes with text behind it, and then calls the
 * engine, posts to the listener thread or queues work with `InTurn`. False means that the data was
 * refused or a step failed; true can also mean that the command has no bearing on the present
 * state. Work given to `InTurn` captures copies, not the command, which only borrows the host's
 * bytes.
 */
#include "server/host_commands.h"

#include "operation/coupling/matching.h"
#include "platform/wide_bytes.h"

namespace NUV_image {
namespace {

struct HostCommand {
  // Nothing when the bytes are too few.
  template <typename T>
  std::optional<T> Read() const {
    // Each read starts again at the first byte, and bytes beyond the record are allowed.
    return platform::ByteCursor(data.bytes).Read<T>();
  }

  // The text from that byte on. Nothing when it doesn't end inside the record.
  std::optional<std::string> TextAt(std::size_t offset) const {
    platform::ByteCursor cursor(data.bytes);
    // Fails when the record before the text is itself cut short.
    if (!cursor.Take(offset)) return std::nullopt;
    return std::optional<std::string>(platform::ReadCStringFromBuffer(cursor));
  }

  Viewer& viewer;
  const platform::CopyData& data;
  platform::WParam wparam;
};

bool SetPalette(const HostCommand& command) {
  const auto palette = command.Read<PaletteRecord>();
  return palette && command.viewer.InTurn([=](Viewer& viewer) { viewer.engine().PostPalette(*palette); });
}

bool ScrollInTandem(const Viewer& viewer, const PartnersPlace& place) {
  return platform::PostToThread(viewer.listener().id(), Command::kFollowPartner, 0, 0,
                                std::make_unique<PartnersPlace>(place));
}

bool TakeView(const HostCommand& command) {
  Viewer& viewer = command.viewer;
  const auto view = command.Read<ViewStateRecord>();
  if (!view) return false;
  const std::optional<IMAGE_PLANE_DATA>& partner = viewer.partners_stack();
  // A view that can't be applied here is still handled, so the answer is true.
  if ((partner && HasLeft(*partner)) || !viewer.listener().IsImageMode()) return true;
  // The partner's view is converted to our own stack when its stack is known, and is otherwise
  // taken as it is.
  const ViewStateRecord own =
      partner ? ViewForOwn(*view, *partner, StackGeometry(viewer.engine().images())) : *view;
  // Each step runs only if the one before it succeeded. The tandem scroll gets the view as it was
  // sent, not the converted one.
  return viewer.engine().draw().PostImageRecord(own) && viewer.Tell(Command::kViewTaken) &&
         viewer.Tell(Command::kRedraw) && ScrollInTandem(viewer, {*view, partner});
}

bool TakePlanes(const HostCommand& command) {
  Viewer& viewer = command.viewer;
  std::vector<IMAGE_PLANE_DATA> runs;
  platform::ByteCursor cursor(command.data.bytes);
  while (const auto run = cursor.Read<IMAGE_PLANE_DATA>()) runs.push_back(*run);
  // No bytes at all is a valid, empty set of planes. Bytes too few for even one run are refused,
  // while a cut-off run after whole ones is ignored.
  if (runs.empty() && !command.data.bytes.empty()) return false;
  // Without planes of our own there is nothing to link to, which isn't a failure.
  if (!StackGeometry(viewer.engine().images()).HasPlanes()) return true;

  auto set = std::make_unique<TgbLinkedImageSet>();
  set->SetPlanes(runs);
  return platform::PostToThread(viewer.listener().id(), Command::kLinkedImageSet, 0, 0, std::move(set)) &&
         viewer.Tell(Command::kRepaint);
}

bool TakeTandem(const HostCommand& command) {
  const auto partner = command.Read<TandemRecord>();
  if (!partner) return false;
  // Stored before the check whether it concerns us, because `TakeView` needs it to convert later
  // views.
  command.viewer.partners_stack() = partner->stack;
  TgbImageEngine& engine = command.viewer.engine();
  const bool has_left = HasLeft(partner->stack);
  // A partner that has left is passed on even when our images have no planes.
  const bool concerns_us = has_left || StackGeometry(engine.images()).HasPlanes();
  const bool done = !concerns_us || engine.PostTandemRecord(*partner);
  // Without a place: what the former one was told is over. Behind the record, which moves our images.
  command.viewer.Tell(Command::kFollowPartner, 0, has_left);
  // Only the engine's answer counts; the result of the message above is not part of it.
  return done;
}

bool Fuse(const HostCommand& command, std::int32_t cell, std::int32_t drop) {
  // The size comes packed in `wparam`, the first dimension in the low word and the second in the
  // high word.
  const platform::Size size{platform::LowWord(command.wparam), platform::HighWord(command.wparam)};
  const auto rows = platform::ByteCursor(command.data.bytes).Take(platform::Canvas::ByteCount(size));
  // A size of zero needs no bytes, so `Take` alone would accept it; `IsEmpty` turns it away. The
  // rows are copied, since the request must not depend on the host's buffer.
  return rows && !size.IsEmpty() &&
         command.viewer.engine().fusion().PostFusion({cell, size, {rows->begin(), rows->end()}, drop});
}

bool TakeCellPicture(const HostCommand& command) {
  return Fuse(command, platform::HighWord(command.data.kind), 0);
}

bool TakeMprCellPicture(const HostCommand& command) {
  const std::int32_t both = platform::HighWord(command.data.kind);
  // The high word holds drop * `kMprCells` + cell, so `kMprCells` + 1 stands for cell 1 with drop
  // 1.
  return Fuse(command, both % kMprCells, both / kMprCells);
}

bool PrintOnPaper(const HostCommand& command) {
  const auto request = command.Read<PaperRequest>();
  // `sizeof` doesn't evaluate its operand, so this is valid even when the record wasn't read. The
  // test below covers both.
  const auto printer = command.TextAt(sizeof *request);
  return request && printer && command.viewer.InTurn([=](Viewer& viewer) {
    viewer.engine().cells().PostPrintMatrix(*printer, request->copies);
  });
}

bool StartVideo(const HostCommand& command) {
  const auto request = command.Read<VideoRequest>();
  // The destination is a fixed array, so it must contain a terminating zero before it can be used
  // as text. One that starts with the zero is empty and refused as well.
  if (!request || std::ranges::count(request->destination, 0) == 0 || !*request->destination) return false;
  return command.viewer.InTurn([=, window = command.wparam](Viewer& viewer) {
    // The mode is asked for when the work runs, not when the command arrives.
    viewer.engine().StartAviExport(*request, window, viewer.listener().IsMPRMode());
  });
}

bool SetMeasurementText(const HostCommand& command) {
  return command.viewer.InTurn([text = platform::WideTextIn(command.data.bytes)](Viewer& viewer) {
    viewer.engine().measurement().PostMeasurementText(text);
  });
}

bool Calibrate(const HostCommand& command) {
  const auto reference = command.Read<CalibrationRecord>();
  if (!reference) return false;
  // The successful read above guarantees at least `sizeof *reference` bytes, which `subspan`
  // requires. What follows them is the unit.
  const std::u16string unit = platform::WideTextIn(command.data.bytes.subspan(sizeof *reference));
  return command.viewer.InTurn([=](Viewer& viewer) {
    // Outside image mode the calibration is dropped at this point, after the command has been
    // accepted.
    if (viewer.listener().IsImageMode())
      viewer.engine().measurement().PostMeasurementCommand(reference->length, unit);
  });
}

bool SetStatistics(const HostCommand& command) {
  const auto settings = command.Read<StatisticsRecord>();
  return settings && command.viewer.InTurn([=](Viewer& viewer) {
    viewer.engine().measurement().PostMeasurementRecord(*settings);
  });
}

// Only where a line of our own shows can the two turn theirs together.
bool TakeHover(const HostCommand& command) {
  const auto hover = command.Read<HoverRecord>();
  // Outside MPR mode the answer is false, unlike in `TakePoint`, which answers true there.
  return hover && command.viewer.listener().IsMPRMode() &&
         command.viewer.engine().mpr().sight().At(platform::UnpackPoint(hover->mouse)).line &&
         command.viewer.Tell(Command::kMprPartnerHover, hover->mouse, hover->pivot);
}

bool TakeVolumeBox(const HostCommand& command) {
  constexpr std::array kCommands{Command::kPartnerBoxX, Command::kPartnerBoxY, Command::kPartnerBoxZ};
  const auto box = command.Read<VolumeBoxRecord>();
  // A message carries two numbers, so the box goes out as three, one for each axis, with extent
  // and centre in fixed point. A missing record ends the loop before the first.
  for (std::size_t axis = 0; box && axis < kCommands.size(); ++axis)
    command.viewer.Tell(kCommands[axis], ToFixedPoint(box->extent[axis]), ToFixedPoint(box->centre[axis]));
  return box.has_value();
}

bool TakeSpacings(const HostCommand& command) {
  constexpr std::array kCommands{Command::kPartnerSpacingX, Command::kPartnerSpacingY,
                                 Command::kPartnerSpacingZ};
  // The three doubles take 24 bytes; fewer are refused and nothing is told.
  const auto spacings = command.Read<std::array<double, kCommands.size()>>();
  for (std::size_t axis = 0; spacings && axis < kCommands.size(); ++axis)
    command.viewer.Tell(kCommands[axis], 0, ToFixedPoint((*spacings)[axis]));
  return spacings.has_value();
}

bool TakePoint(const HostCommand& command) {
  const auto point = command.Read<TgbTriangulationPoint>();
  if (!point) return false;
  const TgbNUVImageThreadListener& listener = command.viewer.listener();
  if (!listener.IsMPRMode()) return true;
  // `wparam` travels along as the question that comes with the partner's point.
  const PointExchange exchange{.partners = point, .question = command.wparam};
  return platform::PostToThread(listener.id(), Command::kTriangulationPoint, 0, 0,
                                std::make_unique<PointExchangeMessage>(exchange, /*is_behind_picks=*/false));
}

// The two modes are fixed for each table entry, and the viewer's mode picks between them when the
// work runs. The screen entry, for instance, prints `kMprViews` in MPR mode and `kScreen`
// otherwise.
template <PrintMode kOfImages, PrintMode kInMprMode>
bool StartPrint(const HostCommand& command) {
  const auto range = command.Read<DicomPrintRequest>();
  const auto folder = command.TextAt(sizeof *range);
  if (!range || !folder || folder->empty()) return false;
  return command.viewer.InTurn([=](Viewer& viewer) {
    const PrintMode mode = viewer.listener().IsMPRMode() ? kInMprMode : kOfImages;
    viewer.engine().StartDicomPrint(*folder, mode, *range);
  });
}

bool StartStackCreation(const HostCommand& command) {
  const auto request = command.Read<StackCreationRequest>();
  const auto folder = command.TextAt(sizeof *request);
  if (!request || !folder || folder->empty()) return false;
  return command.viewer.InTurn(
      [=](Viewer& viewer) { viewer.engine().StartStackCreation(*folder, *request); });
}

// The search takes the first match, so a kind should be listed only once.
constexpr std::pair<Record, bool (*)(const HostCommand&)> kHostCommands[] = {
    {Record::kPalette, SetPalette},
    {Record::kViewState, TakeView},
    {Record::kPlanes, TakePlanes},
    {Record::kTandem, TakeTandem},
    {Record::kCellPicture, TakeCellPicture},
    {Record::kMprCellPicture, TakeMprCellPicture},
    {Record::kPrintPaper, PrintOnPaper},
    {Record::kVideo, StartVideo},
    {Record::kMprHover, TakeHover},
    {Record::kVolumeBox, TakeVolumeBox},
    {Record::kSpacings, TakeSpacings},
    {Record::kTriangulationPoint, TakePoint},
    {Record::kMeasurementText, SetMeasurementText},
    {Record::kCalibration, Calibrate},
    {Record::kStatistics, SetStatistics},
    {Record::kPrintRange, StartPrint<PrintMode::kRange, PrintMode::kRangeInWholeView>},
    {Record::kPrintMarked, StartPrint<PrintMode::kMarked, PrintMode::kMarkedInWholeView>},
    {Record::kPrintScreen, StartPrint<PrintMode::kScreen, PrintMode::kMprViews>},
    {Record::kStackCreation, StartStackCreation},
};

}  // namespace

bool HandleHostCommand(Viewer& viewer, const platform::CopyData& data, platform::WParam wparam) {
  for (const auto& [kind, handle] : kHostCommands) {
    // Only the low word names the kind, because the picture commands use the high word for their
    // cell.
    if (kind == Record{platform::LowWord(data.kind)}) return handle({viewer, data, wparam});
  }
  // An unknown kind is ignored and not reported as a failure.
  return true;
}

}  // namespace NUV_image
