#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <utility>

namespace platform {

// The objects of a kind, by handles that fit 32 bits. A handle is never 0, and a stale one finds nothing.
// Any thread may call.
template <typename T>
class HandleTable {
 public:
  // The table of the process. It never ends, since threads may outlive `main`. Not for use outside this
  // library, where it could be a second one.
  static HandleTable& Instance() {
    static HandleTable& table = *new HandleTable;
    return table;
  }

  std::uint32_t Add(std::shared_ptr<T> object) {
    const std::lock_guard lock(mutex_);
    while (++latest_ == 0 || objects_.contains(latest_)) continue;
    objects_.emplace(latest_, std::move(object));
    return latest_;
  }

  std::shared_ptr<T> Find(std::uint32_t handle) const {
    const std::lock_guard lock(mutex_);
    const auto found = objects_.find(handle);
    return found == objects_.end() ? nullptr : found->second;
  }

  // Answers what the handle stood for.
  std::shared_ptr<T> Remove(std::uint32_t handle) {
    const std::lock_guard lock(mutex_);
    const auto entry = objects_.extract(handle);
    return entry ? entry.mapped() : nullptr;
  }

 private:
  mutable std::mutex mutex_;
  std::unordered_map<std::uint32_t, std::shared_ptr<T>> objects_;
  std::uint32_t latest_ = 0xFFFF;  // so that no small number passes for a handle
};

}  // namespace platform
