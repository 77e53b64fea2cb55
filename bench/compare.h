#pragma once
// Costs as multiples of the bare minimum, which are the same on a busy machine.

#include <algorithm>
#include <benchmark/benchmark.h>
#include <ctime>
#include <vector>

template <class F>
double CpuSeconds(F&& run) {
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
    };
    const double begin = now();
    run();
    return now() - begin;
}

// Measures both by turns, so that whatever else the machine does hits them alike. The counter `ratio` is the
// median of all turns.
template <class Ours, class Bare>
void Compare(benchmark::State& state, Ours&& ours, Bare&& bare) {
    std::vector<double> ratios;
    for (auto _ : state) {
        const double bareCost = CpuSeconds(bare);
        ratios.push_back(CpuSeconds(ours) / bareCost);
    }
    const auto middle = ratios.begin() + static_cast<std::ptrdiff_t>(ratios.size() / 2);
    std::nth_element(ratios.begin(), middle, ratios.end());
    state.counters["ratio"] = *middle;
}
