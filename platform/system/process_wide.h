// Objects that all threads share, such as the client of a component.
#pragma once

// Each library has its own of all this.
#pragma GCC visibility push(hidden)
namespace platform {

// Finalisers run before a library's exit handlers when it is unloaded, but after them when the process exits.
inline bool library_is_unloading = false;
[[gnu::destructor]] inline void NoteUnloading() { library_is_unloading = true; }

// The one `T`, made by the first call. It ends when the caller's library is unloaded, but not at exit, where
// other threads may still be using it. Any thread may call.
template <typename T, typename... Arguments>
T& ProcessWide(const Arguments&... arguments) {
  // A destructor, not `atexit`: the thread sanitizer forgets which library such a handler belongs to.
  static const struct Holder {
    ~Holder() {
      if (library_is_unloading) delete object;
    }

    T* const object;
  } holder{new T(arguments...)};
  return *holder.object;
}

}  // namespace platform
#pragma GCC visibility pop
