// What a host with two viewers does, step by step. Each step concerns the viewer whose turn it is.
#pragma once

#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "include/engine/image_processing.h"
#include "tests/random_host/series.h"

namespace random_host {

using NUV_image::Command;
using NUV_image::Record;

// A window, whatever its handle will be. An inbox passes on to its viewer what a partner says.
enum class Place { kView, kSecondary, kInbox, kPartnersInbox, kGone };

struct Parameter {
  Parameter(std::int64_t its_number = 0) : number(its_number) {}
  Parameter(platform::Point point) : number(platform::PackPoint(point)) {}
  Parameter(platform::Size size) : number(platform::PackWords(size.width, size.height)) {}
  Parameter(NUV_image::MouseTool tool) : number(static_cast<std::int64_t>(tool)) {}
  Parameter(Place its_place) : place(its_place) {}

  std::int64_t number = 0;
  std::optional<Place> place;
};

struct Post {
  platform::MessageNumber number;
  Parameter wparam = {}, lparam = {};
};
struct Hand {
  platform::MessageNumber kind;
  std::string bytes;
  Parameter wparam = {};
};
// Hands over a record that one of the viewers has sent, spoilt by that chance.
struct Replay {
  std::uint32_t seed;
};
struct Resize {
  platform::Size size;
};
// Viewers that have loaded a series as `shared` have its pixels in one pool.
struct Load {
  SeriesName series;
  bool shared = false;
};
struct Reopen {};
struct ColourDepth {
  std::int32_t bits;
};
// Calls all of the interface that takes an image or a state, and selects that state.
struct Ask {
  std::int32_t image, state;
};
// Until the viewer has done all that it was told, and then for so many ms.
struct CatchUp {
  std::int32_t pause = 0;
};
struct ChangeViewer {};
// From now on the other viewer is told of each change of this one's view.
struct Lead {};

using Step =
    std::variant<Post, Hand, Replay, Resize, Load, Reopen, ColourDepth, Ask, CatchUp, ChangeViewer, Lead>;
using Script = std::vector<Step>;

inline Script& operator+=(Script& script, const Script& more) {
  script.insert(script.end(), more.begin(), more.end());
  return script;
}

// The only paths that a script names. They count from the folder in which it is played.
inline constexpr char kJobFolder[] = "job";
inline constexpr char kVideoFile[] = "job/video.avi";

// One line.
std::string Describe(const Step& step);

}  // namespace random_host
