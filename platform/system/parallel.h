#pragma once

#include <cstdint>
#include <functional>

namespace platform {

// Calls `work` once for each index below `count`, on as many cores as the job is worth, and returns when all
// is done. `cost` is about the nanoseconds that one index takes. `work` must not throw.
void ParallelFor(std::int32_t count, std::int64_t cost, const std::function<void(std::int32_t)>& work);

}  // namespace platform
