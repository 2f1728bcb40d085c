// The comparison of an item with 300 models of a voice that weighs phones' positions by 100
// patterns, against one that looks for the nearest pattern each time.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>
#include <vector>

#include "speech/velko/engine/ling_arch/builder/phon_pos.h"
#include "speech/velko/engine/unit_selection/cost_functions/target_costs.h"

namespace speech::velko {
namespace {

struct Example {
  TargetWeightsModel weights;
  IOModel target;
  std::vector<IOModel> models;

  Example() {
    std::mt19937 random(1);
    // Vowels and consonants of one syllable, some of them at the edge of a word.
    const auto position = [&random] {
      const uint8_t type = 1 + random() % 3, number = type == 1 ? 0 : 1 + random() % 4;
      return PhonPos{static_cast<uint8_t>(random() % 2), type, number, 0};
    };
    for (int i = 0; i < 100; ++i) {
      weights.phon_pos.patterns.push_back({position(), position(), position(), position(), 1.0f});
    }
    for (int i = 0; i < 300; ++i) {
      IOModel model = {};
      model.left = position();
      model.right = position();
      for (uint8_t& feature : model.features) feature = random() % 4;
      models.push_back(model);
    }
    target = models[0];
  }
};

void NearestPattern(benchmark::State& state) {
  const Example example;
  for (auto _ : state) {
    for (const IOModel& model : example.models) {
      float nearest = 1e9f;
      for (const PhonPosWeights::Pattern& pattern : example.weights.phon_pos.patterns) {
        nearest = std::min(nearest, PhonPosCost(example.target.left, pattern.wanted_left) +
                                        PhonPosCost(example.target.right, pattern.wanted_right) +
                                        PhonPosCost(model.left, pattern.found_left) +
                                        PhonPosCost(model.right, pattern.found_right));
      }
      benchmark::DoNotOptimize(nearest);
    }
  }
}

void TargetCost(benchmark::State& state) {
  const Example example;
  for (auto _ : state) {
    ModelTargetCost cost(example.weights, example.target);
    for (const IOModel& model : example.models) benchmark::DoNotOptimize(cost(model));
  }
}

BENCHMARK(NearestPattern)->Name("target_cost/baseline");
BENCHMARK(TargetCost)->Name("target_cost/all_features");

}  // namespace
}  // namespace speech::velko
