// In the file a key is its quoted path and the number of its values, followed by their quoted names and
// texts.
#include "platform/system/registry.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <iomanip>
#include <map>
#include <sstream>

#include "platform/system/file_lock.h"
#include "platform/system/file_system.h"
#include "platform/text.h"

namespace platform::registry {
namespace {

// Makes "Viewer" and "VIEWER" one entry in a map, which keeps the spelling it was first inserted
// with.
struct IgnoringCase {
  bool operator()(const std::string& a, const std::string& b) const { return Capitals(a) < Capitals(b); }
};
using Values = std::map<std::string, std::string, IgnoringCase>;
using Tree = std::map<std::string, Values, IgnoringCase>;

// Empty for a user without a home.
std::string FilePath() {
  // In order of precedence: the first variable that is set and not empty decides, even if no file
  // is there yet.
  constexpr std::pair<const char*, const char*> kPlaces[] = {{kFileSetting, ""},
                                                             {"XDG_CONFIG_HOME", "/dicom-engine/registry"},
                                                             {"HOME", "/.config/dicom-engine/registry"}};
  for (const auto& [setting, rest] : kPlaces) {
    const char* start = std::getenv(setting);
    if (start && *start) return NativePath(start) + rest;
  }
  return {};
}

// Nothing for a file that is there but unreadable or damaged: a change would lose what it holds.
std::optional<Tree> Read(const std::string& path) {
  const auto content = ReadWholeFile(path);
  // Only a missing file counts as an empty tree, so that the first change can create it.
  if (!content) return errno == ENOENT ? std::optional(Tree()) : std::nullopt;
  std::istringstream in(*content);
  Tree tree;
  for (std::string key, name; in >> std::quoted(key);) {
    Values& values = tree[key];
    std::size_t count = 0;
    in >> count;
    while (count-- > 0 && in >> std::quoted(name)) in >> std::quoted(values[name]);
    // The stream fails when a key has fewer values than its count says. With `"Viewer" 2 "" "cut"`
    // the first pair is read, the second name isn't there, and the whole file counts as damaged.
    if (!in) return std::nullopt;
  }
  return tree;
}

bool Write(const std::string& path, const Tree& tree) {
  std::ostringstream out;
  for (const auto& [key, values] : tree) {
    // A stream would follow the global locale, which may group digits, as in "1,000".
    out << std::quoted(key) << ' ' << std::to_string(values.size()) << '\n';
    for (const auto& [name, text] : values)
      out << "  " << std::quoted(name) << ' ' << std::quoted(text) << '\n';
  }
  const std::string draft_path = path + ".new";
  const File draft = ReplaceFile(draft_path);
  // The draft is flushed before it takes the file's place, so the old tree isn't given up for one
  // that hasn't reached the disk. All writers use the same draft name, so the caller must hold the
  // lock.
  return draft.WriteAt(0, AsBytes(out.view())) && draft.Flush() &&
         MoveFile(draft_path, path, IfExists::kReplace);
}

// Reads, edits and writes the tree under one lock, so that no writer overwrites what another has
// just added. `edit` isn't called when the lock or the tree can't be had.
template <typename Edit>
bool Change(Edit edit) {
  const std::string path = FilePath();
  if (path.empty()) return false;
  std::error_code ignored;  // the lock fails then
  std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
  // The lock has a file of its own because each change puts a new file at `path`: a lock on the
  // old one wouldn't keep out a writer that opens the new one.
  const File lock_file(
      open((path + ".lock").c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, DEFFILEMODE));
  const FileLock lock = FileLock::Wait(lock_file, 0, 1);
  auto tree = lock.IsHeld() ? Read(path) : std::nullopt;
  if (!tree) return false;
  edit(*tree);
  return Write(path, *tree);
}

// False when there was none.
bool Remove(Tree& tree, std::string_view key) {
  // The backslash at the end of both sides limits the match to whole names: "VIEWER\" begins
  // "VIEWER\SERVER\" and the key's own "VIEWER\", but not "VIEWER.1\".
  const std::string start = Capitals(std::string(key)) + '\\';
  return std::erase_if(tree,
                       [&](const auto& entry) { return Capitals(entry.first + '\\').starts_with(start); });
}

}  // namespace

bool CreateKey(std::string_view key) {
  return Change([&](Tree& tree) { tree.try_emplace(std::string(key)); });
}

bool SetValue(std::string_view key, std::string_view name, std::string_view text) {
  return Change([&](Tree& tree) { tree[std::string(key)][std::string(name)] = text; });
}

std::optional<std::string> GetValue(std::string_view key, std::string_view name) {
  // Needs no lock, since changes replace the file whole. A missing key is added to this temporary
  // tree only, and an unreadable file looks like one without values.
  const Values values = Read(FilePath()).value_or(Tree())[std::string(key)];
  const auto found = values.find(std::string(name));
  return found == values.end() ? std::nullopt : std::optional(found->second);
}

Deletion DeleteKey(std::string_view key) {
  // Edits a private copy, just to tell whether the key exists. A damaged file gives no tree here,
  // so the call goes on to `Change`, which reports the failure.
  if (auto tree = Read(FilePath()); tree && !Remove(*tree, key)) return Deletion::kNotFound;
  // Removes again from the tree as read under the lock, which may have changed since the first
  // look.
  return Change([&](Tree& tree) { Remove(tree, key); }) ? Deletion::kDone : Deletion::kFailed;
}

}  // namespace platform::registry
