/*
 * Looks up the C library's untranslated description of an error number.
 */
#include "platform/error_text.h"

#include <cstring>

namespace platform {

std::string SystemErrorText(int error) {
  const char* text = strerrordesc_np(error);
  // Zero has a description too, "Success", so it is tested separately.
  return error != 0 && text ? text : "";
}

}  // namespace platform
