#pragma once

#include <cstdlib>

#include "platform/system/shared_file.h"
#include "tests/scratch_folder.h"

// While it lives named mappings are made in this folder, where no other test meets them.
class SharedFolder : public ScratchFolder {
 public:
  SharedFolder() { setenv(platform::SharedFile::kFolderSetting, path().c_str(), true); }
  ~SharedFolder() { unsetenv(platform::SharedFile::kFolderSetting); }

  bool IsEmpty() const { return std::filesystem::is_empty(path()); }
};
