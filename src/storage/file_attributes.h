#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "platform/system/file_properties.h"

namespace NUV_std {

// The attributes of the file at a path. A missing file has none; a change that fails is silent.
class TabFileAttrubutes {
 public:
  explicit TabFileAttrubutes(std::string path) : path_(std::move(path)) {}

  bool IsArchive() const { return Has(platform::kArchive); }
  bool IsHidden() const { return Has(platform::kHidden); }
  bool IsOffline() const { return Has(platform::kOffline); }
  bool IsReadOnly() const { return Has(platform::kReadOnly); }
  bool IsSystem() const { return Has(platform::kSystem); }
  // The file is there and has no attribute.
  bool IsNormal() const { return platform::GetFileAttributes(path_) == 0u; }

  TabFileAttrubutes& SetArchive(bool on) { return Set(platform::kArchive, on); }
  TabFileAttrubutes& SetHidden(bool on) { return Set(platform::kHidden, on); }
  TabFileAttrubutes& SetOffline(bool on) { return Set(platform::kOffline, on); }
  TabFileAttrubutes& SetReadOnly(bool on) { return Set(platform::kReadOnly, on); }
  TabFileAttrubutes& SetSystem(bool on) { return Set(platform::kSystem, on); }
  TabFileAttrubutes& ClearAttributes() { return Set(~0u, false); }

 private:
  bool Has(std::uint32_t bit) const { return platform::GetFileAttributes(path_).value_or(0) & bit; }

  TabFileAttrubutes& Set(std::uint32_t bits, bool on) {
    if (const auto old = platform::GetFileAttributes(path_)) {
      platform::SetFileAttributes(path_, on ? *old | bits : *old & ~bits);
    }
    return *this;
  }

  std::string path_;
};

}  // namespace NUV_std
