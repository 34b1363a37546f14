#include "stack/images/corner_texts.h"

#include "platform/system/file_system.h"

namespace ndl {

void CornerTexts::Reset(const std::string& program_folder, std::int32_t image_count) {
  settings_file_ = program_folder + "Qoravis.ini";
  extra_settings_files_ = platform::SearchFolder(program_folder, "Qoravis.*.ini").files;
  for (std::string& name : extra_settings_files_) name.insert(0, program_folder);

  set_.Resize(image_count);
  extra_sets_.Resize(extra_settings_files_.size());
  for (std::int32_t k = 0; k < extra_sets_.Count(); ++k) extra_sets_.At(k).Resize(image_count);
}

}  // namespace ndl
