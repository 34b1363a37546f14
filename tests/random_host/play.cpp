/*
 * Plays a script on two coupled viewers and finds out whether a reset brings them back to what a
 * fresh viewer shows. Play sets up the folders, the watchdog and a Stage, runs the steps, lets
 * both viewers calm down and hands each to Difference, which builds a second Stage to compare
 * with. Shrink repeats all this for ever shorter scripts. The working directory and the
 * environment belong to the whole process, so two plays must not run at once.
 */
#include "tests/random_host/play.h"

#include "platform/output/printer.h"
#include "tests/random_host/viewer.h"
#include "tests/random_host/watchdog.h"
#include "tests/shared_folder.h"

namespace random_host {
namespace {

// A video grows among them. They go with the program.
void KeepTemporaryFilesTogether() {
  static const ScratchFolder folder;
  setenv("TMPDIR", folder.path().c_str(), true);
}

// While it lives pools, jobs, videos and paper all go there.
class WorkingFolder {
 public:
  WorkingFolder() {
    // Entered first, because the job folder's name is then taken relative to it.
    std::filesystem::current_path(folder_.path());
    std::filesystem::create_directory(kJobFolder);
    setenv(platform::Printer::kFolderSetting, kJobFolder, true);
  }
  // This runs before the members are destroyed, so the process has left the folder by the time it
  // goes.
  ~WorkingFolder() { std::filesystem::current_path(before_); }

 private:
  const std::filesystem::path before_ = std::filesystem::current_path();
  const SharedFolder folder_;
};

class Stage {
 public:
  explicit Stage(Watchdog& watchdog) : watchdog_(watchdog) {
    first_.SetPartner(second_);
    second_.SetPartner(first_);
  }

  void Play(const Script& script) {
    for (const Step& step : script) {
      watchdog_.Begin(Describe(step));
      std::visit([this](const auto& known) { Do(known); }, step);
      // Messages that the step has posted are handled before the next step starts.
      platform::PumpMessages();
    }
  }

  // What one tells the other while it calms down may stir that one up again.
  void Calm() {
    watchdog_.Begin("calm down");
    for (Viewer* viewer : {&first_, &second_, &first_, &second_}) viewer->Calm();
  }

  std::array<Viewer*, 2> viewers() { return {&first_, &second_}; }

 private:
  void Do(ChangeViewer) { current_ = current_ == &first_ ? &second_ : &first_; }
  void Do(Lead) {
    for (Viewer* viewer : viewers()) viewer->SetLeading(viewer == current_);
  }
  // Takes the steps that have no overload of their own and gives them to the current viewer.
  void Do(const auto& step) { current_->Do(step); }

  Watchdog& watchdog_;
  // Stands before the viewers because both are built with it.
  SentRecords sent_;
  Viewer first_{sent_}, second_{sent_};
  Viewer* current_ = &first_;
};

std::string Difference(Viewer& used, Watchdog& watchdog) {
  Stage fresh(watchdog);
  fresh.Play({used.origin()});
  fresh.Calm();
  watchdog.Begin("reset");
  const auto got = used.ResetPictures(), wanted = fresh.viewers().front()->ResetPictures();
  const auto same = [](const auto& a, const auto& b) { return std::ranges::equal(a.bytes(), b.bytes()); };
  const auto [at, wanted_at] = std::ranges::mismatch(got, wanted, same);
  // Both must have reached their end: the comparison stops at the shorter list, so with 2 pictures
  // against 3 it would otherwise miss the third.
  if (at == got.end() && wanted_at == wanted.end()) return "";
  return "After " + Describe(used.origin()) + ", picture " + std::to_string(at - got.begin()) +
         " differs. ";
}

}  // namespace

std::string Play(const Script& script) {
  KeepTemporaryFilesTogether();
  const WorkingFolder folder;
  Watchdog watchdog;
  Stage stage(watchdog);
  stage.Play(script);
  stage.Calm();
  std::string differences;
  for (Viewer* viewer : stage.viewers()) differences += Difference(*viewer, watchdog);
  // The stage is destroyed on return, before the watchdog and the folder, so the viewers close
  // under this name.
  watchdog.Begin("close");
  return differences;
}

Script Shrink(Script script) {
  // With 8 steps it tries to cut pieces of 4, then 2, then 1, from the back to the front, and
  // keeps each cut after which the pictures still differ. A single step comes back as it is.
  for (std::size_t length = script.size() / 2; length > 0; length /= 2) {
    for (std::size_t end = script.size(); end >= length; end -= length) {
      Script shorter = script;
      shorter.erase(shorter.begin() + end - length, shorter.begin() + end);
      if (!Play(shorter).empty()) script = std::move(shorter);
    }
  }
  return script;
}

}  // namespace random_host
