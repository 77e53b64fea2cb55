// Taking entries out of a large ordered map against doing so in a small one.

#include "compare.h"
#include "engine/base/ordered_map.h"

namespace {

constexpr int removals = 10'000;

// Maps of `size` entries, each emptied one entry at a time, as many as it takes.
class FilledMaps {
  public:
    explicit FilledMaps(int size) : size_(size), maps_(removals / size) {}
    void Fill() {
        for (auto& map : maps_) {
            for (int i = 0; i < size_; ++i) map.Set(i, i);
        }
    }
    void Empty() {
        for (auto& map : maps_) {
            for (int i = 0; i < size_; ++i) map.Remove((i * 7919) % size_);
        }
    }

  private:
    int size_;
    std::vector<engine::OrderedMap<int, int>> maps_;
};

void RemoveFromOrderedMap(benchmark::State& state) {
    FilledMaps large(10'000), small(100);
    std::vector<double> ratios;
    for (auto _ : state) {
        large.Fill();
        small.Fill();
        const double cost = CpuSeconds([&] { small.Empty(); });
        ratios.push_back(CpuSeconds([&] { large.Empty(); }) / cost);
    }
    std::ranges::sort(ratios);
    state.counters["ratio"] = ratios[ratios.size() / 2];
}
BENCHMARK(RemoveFromOrderedMap)->Iterations(51);

}  // namespace
