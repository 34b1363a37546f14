// An operation is one thing that the engine thread does for a viewer: its parameters, and an `Execute`.
#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "display/cells/matrix.h"
#include "include/engine/engine_message.h"
#include "include/engine/notices.h"
#include "platform/drawing/font.h"
#include "platform/windows/window.h"
#include "render/thread_pool.h"

namespace NUV_image {

// Only the first has an effect: after a redraw the images follow the size of their cells.
enum class SizeMode : std::int32_t { kFit = 1, kTrueSize = 2, kFree = 3 };

struct ShownImage {
  bool KeepsOwnView() const { return image.KeepsOwnView(); }

  TgbImageMatrixCell& cell;
  TgbImageInstance& image;
};

// What the host last heard in each notice; nothing when it has to hear it anew.
using ToldNotices = std::map<Notice, std::optional<std::pair<platform::WParam, platform::LParam>>>;

// The viewer as it was when an operation was asked for. What it refers to outlives the engine thread.
struct OperationSetting {
  TgbImageInstanceStack& images() const { return pool.images(); }
  TgbImageInstanceModule& module() const { return images().GetModule(); }
  TgbImageMatrix& matrix() const { return pool.matrix(); }
  // Null for an index that isn't on show, and so for a cell without an image.
  TgbImageInstance* FindImage(std::int32_t index) const {
    return index >= 0 && index < images().GetCount() ? &images().GetInstance(index) : nullptr;
  }
  TgbImageInstance* ImageOf(const TgbImageMatrixCell* cell) const {
    return cell ? FindImage(cell->GetImageIndex()) : nullptr;
  }
  bool ShowsSingleCell() const { return matrix().IsMaximized() || matrix().GetCount() == 1; }
  // The enlarged cell, or else the first.
  TgbImageMatrixCell* LeadingCell() const {
    return matrix().IsMaximized() ? matrix().GetActiveCell() : matrix().GetCellUnchecked(0);
  }
  // The active cell's image, unless that keeps its own view; else the first on show that doesn't; else the
  // first on show.
  TgbImageInstance* LeadingShownImage() const;
  // The cells that can be seen and show an image, in their order.
  std::vector<ShownImage> Shown() const;
  // Also those that the subset hides.
  std::vector<TgbImageInstance*> AllImages() const;

  // False without a window.
  bool Notify(Notice notice, platform::WParam wparam = 0, platform::LParam lparam = 0) const {
    const bool posted = platform::PostToWindow(window, notice, wparam, lparam);
    if (posted) told[notice] = {wparam, lparam};
    return posted;
  }
  // The next painting tells it, also when it is what the host has heard before.
  void Owe(Notice notice) const { told[notice].reset(); }

  TgbImageThreadPool& pool;
  platform::Bitmap& back_buffer;      // in which the window's picture is put together
  bool& all_painted;                  // false while the window lags behind the cells
  ToldNotices& told;                  // what `Notify` has posted
  std::atomic<bool>& job_cancelled;   // long jobs look at it before each item
  platform::WindowHandle window = 0;  // without one an operation works, but neither paints nor tells
  platform::FontHandle cell_font = 0;
  SizeMode size_mode = SizeMode::kFree;
  bool paint = true;  // false when a later operation will show the outcome
};

// One for each number. This form serves those without parameters; the header of each family has the others.
// Nobody hears what `Execute` answers but the operations that run another one.
template <EngineMessage kMessage>
struct IMAGE_ENGINE_OPERATION {
  bool Execute(const OperationSetting& setting);
};

// Whether the engine thread's queue holds such an operation.
inline bool IsQueued(EngineMessage message) { return platform::PeekMessage(message) != nullptr; }
// Whether the next one of that number has that sub-kind.
inline bool IsQueued(EngineMessage message, platform::WParam sub_kind) {
  const platform::Message* next = platform::PeekMessage(message);
  return next && next->wparam == sub_kind;
}

// One that redraws gives way to a newer one of its own number, so that a burst of requests costs a single
// picture: unless another comes before that which keeps the picture as it is by then, or sends it away.
template <typename... SubKind>
bool GivesWay(EngineMessage message, SubKind... sub_kind) {
  using enum EngineMessage;
  constexpr platform::MessageNumber kKeepers[] = {kToggleOwnView, kExportView,  kCapture,
                                                  kCaptureMpr,    kVideo,       kPrintMatrix,
                                                  kPrintJob,      kMprSnapshot, kStackCreation};
  const platform::Message* next = platform::PeekMessage(message, kKeepers);
  return next && ((next->wparam == sub_kind) && ...);
}

}  // namespace NUV_image
