#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace platform {

// A shared library, loaded while this object lives. Whatever came out of it must be gone before that ends.
class Library {
 public:
  // A component's class-factory function is also known by this number.
  static constexpr int kGetClassObjectOrdinal = 2;

  // Looks beside the program, and then where the system looks for libraries. The build calls "X.dll" X.so.
  explicit Library(std::string_view name);

  bool IsLoaded() const { return handle_ != nullptr; }
  // The system's reason why it isn't.
  const std::string& error_text() const { return error_text_; }

  // An exported function; null when there is none.
  void* Find(const char* name) const;
  void* Find(int ordinal) const;

 private:
  std::unique_ptr<void, int (*)(void*)> handle_;
  std::string error_text_;
};

}  // namespace platform
