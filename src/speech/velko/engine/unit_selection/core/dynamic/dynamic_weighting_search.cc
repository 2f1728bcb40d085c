#include <Eigen/Core>
#include <limits>
#include <string>
#include <vector>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/unit_selection/core/dynamic/cost_matrix.h"
#include "speech/velko/engine/unit_selection/core/dynamic/dynamic_weights.h"
#include "speech/velko/engine/unit_selection/core/search/unit_selection_search.h"

namespace speech::velko {
namespace {

// Gives each candidate the cheapest path that ends in it, and the target cost that it has there.
void FindBestPaths(const DynamicWeightingParams& params, const DynamicWeights& weights,
                   const Eigen::MatrixXf& costs, const LatticeSlot* before, LatticeSlot* slot) {
  const int num_before = costs.cols() / slot->unit_slots.size();
  int column = 0;
  for (UnitSlot& candidate : slot->unit_slots) {
    PathEntry best = {std::numeric_limits<float>::max(), 0.0f, 0};
    for (int i = 0; i < num_before; ++i) {
      const auto pair = costs.col(column++);
      const PairCost cost = params.use_cov_weights
                                ? ComputeDynamicCovCost(weights, pair)
                                : ComputeDynamicCost(weights, params.join_features.size(), pair);
      const float sum = cost.sum + (before == nullptr ? 0.0f : before->paths[i].cost);
      if (sum >= best.cost) continue;
      best = {sum, cost.join_cost, i};
      candidate.target_cost = cost.target_cost;
    }
    slot->paths.push_back(best);
  }
}

void WriteWeights(const DynamicWeightingParams& params, const Eigen::VectorXf& weights,
                  TreeMap* features) {
  int i = 0;
  for (const std::string& name : params.join_features) features->set(name, weights[i++]);
  for (const std::string& name : params.target_features) features->set(name, weights[i++]);
}

}  // namespace

bool UnitSelectionSearch::DynamicWeightingSearchLattice() {
  if (!has_diagnostics_) {
    LOG_ERROR("Diag must be set to run DynamicWeightingSearchLattice.");
    return false;
  }
  DynamicWeightingParams params;
  Lattice lattice;
  if (!params.Read(params_) || !BuildLattice(settings_, left_out_, utterance_, &lattice))
    return false;

  std::vector<DynamicWeights> weights(lattice.size());
  for (size_t i = 0; i < lattice.size(); ++i) {
    const LatticeSlot* const before = i == 0 ? nullptr : &lattice[i - 1];
    Eigen::MatrixXf costs;
    bool is_built;
    WithJoinCosts([&](const auto& join_costs) {
      is_built = BuildCostMatrix(voice_, params, *items_[i]->unit_scores, join_costs[i], before,
                                 lattice[i], &costs);
    });
    if (!is_built || !ComputeDynamicWeights(costs, params, &weights[i])) return false;
    if (params.use_cov_weights && costs.minCoeff() < 0.0f) {
      LOG_ERROR("c has a negative value:%f", costs.minCoeff());
      return false;
    }
    FindBestPaths(params, weights[i], costs, before, &lattice[i]);
  }

  WritePath(TraceBack(&lattice, CheapestEntry(lattice)), "path_0");
  for (size_t i = 0; i < lattice.size(); ++i) {
    WriteWeights(params, weights[i].vector, items_[i]->add("path_0")->add("dynamic_weights"));
  }
  return true;
}

}  // namespace speech::velko
