/*
 * Gathers the steps of all subjects, runs one by its name, finds the one that belongs to a key,
 * and prints the help. StepOfKey() returns a name with its arguments, the same form that RunStep()
 * reads once it is split into words. The steps are built anew on each call, so nothing is kept
 * between calls.
 */
#include "host/steps/table.h"

#include <iomanip>

namespace host {
namespace {

using namespace platform;

// Holds a pointer to the function rather than its result, which lets the table be constexpr.
struct Subject {
  const char* heading;
  Steps (*steps)();
};
// A function must be listed here for its steps to be run, found by key or shown. The order is that
// of the help and also of the search, where the first match wins.
constexpr Subject kSubjects[] = {
    {"Paging", PagingSteps},
    {"Cells", LayoutSteps},
    {"The view", ViewSteps},
    {"Presentation states", PresentationSteps},
    {"The mouse. Its middle button windows; with the left one it pans, and with the right one it zooms",
     MouseSteps},
    {"Measuring, while one cell is shown", MeasuringSteps},
    {"The lens", LensSteps},
    {"MPR. The wheel moves the slab of the view that was last dragged in, and dragging a line turns it",
     MprSteps},
    {"New stacks, parallel to the plane of the fourth MPR view", ReslicingSteps},
    {"Print jobs", PrintingSteps},
    {"Two viewers. The one that was last given a key, a click or the wheel leads", CouplingSteps},
    {"Captures, videos and paper", ExportSteps},
    {"The program", ProgramSteps},
    {"The engine's own language. \"window\" stands for the viewer's window, and \"a|b\" for two packed words",
     MessageSteps},
};

constexpr std::pair<Key, const char*> kKeyNames[] = {
    {kBackspaceKey, "Backspace"}, {kTabKey, "Tab"}, {kEnterKey, "Enter"},   {kEscapeKey, "Esc"},
    {kHomeKey, "Home"},           {kEndKey, "End"}, {kPageUpKey, "PageUp"}, {kPageDownKey, "PageDown"},
    {kLeftKey, "Left"},           {kUpKey, "Up"},   {kRightKey, "Right"},   {kDownKey, "Down"},
    {kDeleteKey, "Delete"},
};

constexpr int kFormWidth = 30;

Steps AllSteps() {
  Steps all;
  for (const Subject& subject : kSubjects) std::ranges::move(subject.steps(), std::back_inserter(all));
  return all;
}

std::string KeyName(std::uint32_t symbol) {
  for (const auto& [key, name] : kKeyNames) {
    if (key == symbol) return name;
  }
  // A symbol that has no name in the table is taken for a character.
  return std::string(1, static_cast<char>(symbol));
}

void PrintStep(const Step& step) {
  // The sum is formed before <<, so name and parameters are padded as one. setw() cuts nothing: a
  // longer form pushes the effect to the right.
  std::cout << "  " << std::left << std::setw(kFormWidth) << step.name + ' ' + step.parameters << ' '
            << step.effect;
  for (const auto& [symbol, arguments] : step.keys) {
    std::cout << "  [" << KeyName(symbol) << (arguments.empty() ? "" : ": ") << arguments << ']';
  }
  std::cout << std::endl;
}

}  // namespace

void RunStep(Session& session, Arguments words) {
  for (const Step& step : AllSteps()) {
    // Take() leaves the words alone when the name differs, so the search can go on with them.
    if (!words.Take(step.name)) continue;
    step.action(session, words);
    // Checked after the action, so a surplus word makes the step fail though its work is done. An
    // action therefore has to take all the words that belong to it.
    return words.End();
  }
  throw Failure("there is no such step; try --help");
}

std::string StepOfKey(std::uint32_t key) {
  for (const Step& step : AllSteps()) {
    for (const auto& [symbol, arguments] : step.keys) {
      // 'z' gives "tool zoom", and 'h' just "help". Upper and lower case are different keys.
      if (symbol == key) return arguments.empty() ? step.name : step.name + ' ' + arguments;
    }
  }
  return "";
}

void PrintSteps() {
  std::cout << "\nThe steps, and in brackets their keys. Without \"on\" or \"off\" a switch changes over.\n";
  // Goes through the subjects rather than AllSteps(), which would lose the headings.
  for (const Subject& subject : kSubjects) {
    std::cout << '\n' << subject.heading << '\n';
    std::ranges::for_each(subject.steps(), PrintStep);
  }
}

}  // namespace host
