#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <thread>
#include <vector>

// Times `step(i)` for each iteration, and adds the median and the 99th percentile, in milliseconds. The pause
// before each step doesn't count.
template <typename Step>
void MeasureLatency(benchmark::State& state, Step step, std::chrono::milliseconds pause = {}) {
  using Clock = std::chrono::steady_clock;
  std::vector<double> times;
  for (auto _ : state) {
    if (pause.count() > 0) {
      state.PauseTiming();
      std::this_thread::sleep_for(pause);
      state.ResumeTiming();
    }
    const auto start = Clock::now();
    step(static_cast<int>(times.size()));
    times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
  }
  std::ranges::sort(times);
  state.counters["median"] = times[times.size() / 2];
  state.counters["p99"] = times[times.size() * 99 / 100];
}
