// The commands that show and save the modules of a file.
#include <iostream>

#include "tests/modules/all.h"
#include "tests/probe/probe.h"

namespace probe {
namespace {

using NUV_dicom::TanDicomFileObject;

// The title is printed after the reading, so a file that fails leaves only its complaint.
void PrintModules(const std::string& name, bool whole, bool with_title) {
  const TanDicomFileObject file = ReadFile(name, whole);
  if (with_title) std::cout << "# " << name << '\n';
  ForEachModule([&](auto&& set) {
    if (set.Load(file)) std::cout << DescribeSet(set) << '\n';
  });
}

// Modules that refuse, as those do that are only ever read, are named.
void SaveModules(const std::string& name, const std::string& base, const std::string& out,
                 Arguments numbers) {
  const TanDicomFileObject source = ReadFile(name);
  TanDicomFileObject target = ReadFile(base);
  ForEachModule([&](auto&& set) {
    // Compared as text, so a number must be typed just as Shown writes it.
    const std::string number = Shown(set.GetModuleNumber());
    const bool wanted = numbers.empty() || std::ranges::count(numbers, number) > 0;
    // The order counts: a module that isn't wanted is not even loaded, one that doesn't load from
    // the source is passed over in silence, and only a refused save is named.
    if (wanted && set.Load(source) && !set.Save(target.GetContent())) std::cout << number << " not saved\n";
  });
  WriteAs(target, out, target.GetContentKind());
}

}  // namespace

int ModulesCommand(Arguments args) {
  // Without any words this stays true, which keeps the subspan below from cutting an empty span.
  const bool whole = args.empty() || args[0] != "--up-to-pixels";
  if (!whole) args = args.subspan(1);
  if (args.empty()) return kWrongUsage;
  // One failing file turns this to 1 for good, while the files behind it still get their turn.
  int code = 0;
  for (const std::string& name : args)
    code |= Attempt(name, [&] { PrintModules(name, whole, args.size() > 1); });
  return code;
}

int SaveCommand(Arguments args) {
  if (args.size() < 3) return kWrongUsage;
  return Attempt(args[0], [&] { SaveModules(args[0], args[1], args[2], args.subspan(3)); });
}

}  // namespace probe
