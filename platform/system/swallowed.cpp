/*
 * Rethrows the exception that the caller is handling, to sort it by type, and prints those that
 * aren't a lack of memory.
 */
#include "platform/system/swallowed.h"

#include <cstdio>
#include <cstdlib>
#include <exception>
#include <new>
#include <stdexcept>

namespace platform {
namespace {

[[maybe_unused]] void Report(const char* what, const char* file, int line) {
  std::fprintf(stderr, "%s:%d has swallowed an exception: %s\n", file, line, what);
  // Comes after the printing, so that the reason is known when the program ends.
  if (std::getenv(kSwallowNothingSetting)) std::terminate();
}

}  // namespace

void ReportSwallowed([[maybe_unused]] const char* file, [[maybe_unused]] int line) noexcept {
#ifndef NDEBUG
  try {
    // Works only inside a catch clause: with no exception being handled, this ends the program.
    throw;
  } catch (const std::bad_alloc&) {
  } catch (const std::length_error&) {  // a container's way to say the same
  } catch (const std::exception& exception) {
    Report(exception.what(), file, line);
  } catch (...) {
    Report("of an unknown type", file, line);
  }
#endif
}

}  // namespace platform
