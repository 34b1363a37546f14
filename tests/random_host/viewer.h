#pragma once

#include <map>

#include "tests/random_host/random_input.h"
#include "tests/test_host.h"

namespace random_host {

// The last record of each kind that a viewer has sent.
using SentRecords = std::map<std::uint16_t, Hand>;

// One viewer with its windows. It shows `kAxial` at first.
class Viewer {
 public:
  // Borrows `sent`, and adds to it.
  explicit Viewer(SentRecords& sent);
  ~Viewer();

  void SetPartner(const Viewer& partner) { partners_inbox_ = partner.inbox_.handle(); }

  void Do(const Post& step);
  void Do(const Hand& step);
  void Do(Replay step);
  void Do(Resize step);
  void Do(Load step);
  void Do(Reopen);
  void Do(ColourDepth step) { host_.window.SetColorDepth(step.bits); }
  void Do(Ask step);
  void Do(CatchUp step);

  // Whether its partner is to follow it.
  void SetLeading(bool leads) { leads_ = leads; }

  // Ends drags, modes, jobs and couplings: all that a reset leaves as it is, and that isn't an image's own.
  void Calm();
  // What brings a fresh viewer to the same images.
  Load origin() const { return origin_; }
  // After a reset: the first images as paging brings them, each in each of its presentation states, and a
  // grid.
  std::vector<platform::Bitmap> ResetPictures();

 private:
  platform::Bitmap PictureAfter(std::initializer_list<Post> steps);
  platform::LParam Resolve(const Parameter& parameter) const;
  void FinishWork();
  platform::LParam Overhear(const platform::Message& message);
  platform::LParam PassOn(const platform::Message& message);
  platform::Window::Procedure Bound(platform::LParam (Viewer::*procedure)(const platform::Message&)) {
    return std::bind_front(procedure, this);
  }

  SentRecords& sent_;
  Load origin_;
  bool caught_up_ = false;
  bool leads_ = false;
  std::int32_t views_told_ = 0;
  platform::WindowHandle partners_inbox_ = 0;
  const platform::WindowHandle gone_ = platform::Window(platform::OffScreen{}, {}).handle();
  const platform::Window finish_line_{platform::OffScreen{}, [this](auto&) { return caught_up_ = true; }};
  const platform::Window secondary_{platform::OffScreen{kViewSize}, Bound(&Viewer::Overhear)};
  const platform::Window inbox_{platform::OffScreen{kViewSize}, Bound(&Viewer::PassOn)};
  TestHost host_{kViewSize, Bound(&Viewer::Overhear)};
};

}  // namespace random_host
