#pragma once

// Compiles a function a second time, for processors with AVX2, where it is several times as fast. The
// choice is made while the program loads, which is too early for the thread sanitizer.
#if defined(__x86_64__) && !defined(__clang__) && !defined(__SANITIZE_THREAD__)
#define WITH_WIDE_VECTORS [[gnu::target_clones("avx2", "default"), gnu::flatten]]
#else
#define WITH_WIDE_VECTORS
#endif
