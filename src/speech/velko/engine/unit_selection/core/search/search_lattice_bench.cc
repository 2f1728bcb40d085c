// The search for the cheapest path through 60 slots of 100 units, against the costs of all joins
// between them.

#include <benchmark/benchmark.h>

#include <random>
#include <type_traits>
#include <vector>

#include "speech/velko/engine/unit_selection/core/search/paths.h"
#include "speech/velko/engine/unit_selection/core/testing/smallest_unit_voice.h"
#include "speech/velko/engine/unit_selection/cost_functions/join_costs.h"

namespace speech::velko {
namespace {

constexpr int kNumSlots = 60, kNumCandidates = 100;

// Units whose pitch and spectra differ as in speech, and a few that were recorded in a row.
template <typename T>
std::vector<IOUnitOf<T>> MakeUnits() {
  std::mt19937 random(1);
  std::normal_distribution<float> normal;
  std::vector<IOUnitOf<T>> units(kNumSlots * kNumCandidates);
  for (size_t i = 0; i < units.size(); ++i) {
    units[i] = {};
    units[i].unit.id = i;
    units[i].unit.prev_unit_id = random() % 4 == 0 ? i - random() % (2 * kNumCandidates) : -1;
    units[i].prosody.val_f0_first = 120 + 15 * normal(random);
    units[i].prosody.val_f0_last = 120 + 15 * normal(random);
    for (T& coefficient : units[i].frame_mfc_first) coefficient = 10 * normal(random);
    for (T& coefficient : units[i].frame_mfc_last) coefficient = 10 * normal(random);
  }
  return units;
}

template <typename T>
Lattice MakeLattice(const std::vector<IOUnitOf<T>>& units) {
  Lattice lattice(kNumSlots);
  for (size_t i = 0; i < units.size(); ++i) {
    const float target_cost = i % kNumCandidates / 5 * 5;  // of 20 models, the best first
    lattice[i / kNumCandidates].unit_slots.push_back({&units[i].unit, target_cost});
  }
  return lattice;
}

template <typename JoinCost, typename T>
void AllJoins(benchmark::State& state) {
  const SmallestVoice voice(std::is_same_v<T, int8_t>);
  const JoinCost join_cost(voice.settings(), "a-s");
  const std::vector<IOUnitOf<T>> units = MakeUnits<T>();
  for (auto _ : state) {
    float sum = 0.0f;
    for (size_t i = kNumCandidates; i < units.size(); ++i) {
      const size_t before = (i / kNumCandidates - 1) * kNumCandidates;
      for (size_t k = 0; k < kNumCandidates; ++k) {
        sum += join_cost(units[before + k].unit, units[i].unit);
      }
    }
    benchmark::DoNotOptimize(sum);
  }
}

template <typename JoinCost, typename T>
void Search(benchmark::State& state) {
  const SmallestVoice voice(std::is_same_v<T, int8_t>);
  const JoinCost join_cost(voice.settings(), "a-s");
  const std::vector<IOUnitOf<T>> units = MakeUnits<T>();
  const Lattice candidates = MakeLattice(units);
  for (auto _ : state) {
    Lattice lattice;
    for (const LatticeSlot& slot : candidates) {
      lattice.push_back(slot);
      ExtendBestPaths(join_cost, &lattice);
    }
    benchmark::DoNotOptimize(lattice.back().paths.data());
  }
}

BENCHMARK(AllJoins<JoinCostD, float>)->Name("search_d/baseline");
BENCHMARK(Search<JoinCostD, float>)->Name("search_d/search");
BENCHMARK(AllJoins<JoinCostDI, int8_t>)->Name("search_di/baseline");
BENCHMARK(Search<JoinCostDI, int8_t>)->Name("search_di/search");

}  // namespace
}  // namespace speech::velko
