#pragma once

#include <string_view>

namespace ndl_impl {

// Why an item refused its last values. A new copy of the item has refused nothing; an assignment hands it on.
class ItemError {
 public:
  ItemError() = default;
  ItemError(const ItemError&) {}
  ItemError& operator=(const ItemError&) = default;

  std::string_view text() const { return text_; }
  // Answers `ok`. `complaint` is a constant.
  bool Report(bool ok, std::string_view complaint) {
    text_ = ok ? "" : complaint;
    return ok;
  }

 private:
  std::string_view text_;
};

}  // namespace ndl_impl
