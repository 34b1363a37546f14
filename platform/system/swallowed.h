#pragma once

namespace platform {

// When this environment variable is set, a swallowed fault ends the program: for tests that look for faults.
inline constexpr char kSwallowNothingSetting[] = "DICOM_ENGINE_SWALLOW_NOTHING";

// For a catch clause that ends exceptions of any type, expected or not: a fault would vanish there. Except in
// the release, it prints what was caught, and where. Short memory is no fault.
void ReportSwallowed(const char* file = __builtin_FILE(), int line = __builtin_LINE()) noexcept;

}  // namespace platform
