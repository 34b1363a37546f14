// The user's tree of keys, through which a host finds the library of a class.
//
// A key is a path of names joined by "\", and holds texts by their names; the empty name is its default
// value. Letter case doesn't count in either. The tree is one file, "dicom-engine/registry" in the user's
// configuration folder, replaced whole on each change. Any thread and any process may call.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform::registry {

// The environment variable that names another file.
inline constexpr char kFileSetting[] = "DICOM_ENGINE_REGISTRY";

// Both make the key when it isn't there. After false the tree is as it was.
bool CreateKey(std::string_view key);
bool SetValue(std::string_view key, std::string_view name, std::string_view text);

std::optional<std::string> GetValue(std::string_view key, std::string_view name = {});

enum class Deletion { kDone, kNotFound, kFailed };

// With all that lies below it.
Deletion DeleteKey(std::string_view key);

}  // namespace platform::registry
