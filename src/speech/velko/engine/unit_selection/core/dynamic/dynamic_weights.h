// Weights of costs that follow from the costs themselves. A feature counts as much as it takes part
// in what mainly tells the compared pairs of units apart.

#ifndef SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_DYNAMIC_DYNAMIC_WEIGHTS_H_
#define SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_DYNAMIC_DYNAMIC_WEIGHTS_H_

#include <Eigen/Core>
#include <string>
#include <vector>

#include "speech/velko/engine/common/core/tree_map.h"

namespace speech::velko {

// The subtree "dynamic_weighting_parameters" of a voice's configuration.
struct DynamicWeightingParams {
  // The terms of which costs consist, as diagnostics name them. They must add up to the costs:
  //
  //   join_features { "join_add" "mfc.cost" "f0.cost" "base_type_join_cost" }    of D voices
  //   join_features { "unit_join_cost" "base_type_join_cost" }                   of DI voices
  //   target_features { "left_segment_this_stress" "phon_pos" ... }
  std::vector<std::string> join_features, target_features;

  bool set_weights_to_one = false;
  bool clamp_negative_weights_to_zero = false;
  bool use_cov_weights = false;  // weighs features together instead of each alone
  // How many eigenvectors tell the pairs apart: K, or else as many as make up more than this part
  // of all eigenvalues.
  int num_eigenvectors = -1;
  float cumulative_eigenvalues_ratio = 0.9f;

  // Logs what is missing and returns false.
  bool Read(const TreeMap& configuration);
};

struct DynamicWeights {
  Eigen::VectorXf vector;    // of each feature
  Eigen::MatrixXf subspace;  // the eigenvectors, one in each column
};

// Takes a column of costs for each pair, with a row for each feature: first those of joins. Logs
// and returns false if they have no eigenvectors, because one isn't a number.
bool ComputeDynamicWeights(const Eigen::MatrixXf& costs, const DynamicWeightingParams& params,
                           DynamicWeights* weights);

// What a pair costs by its column and the weights. Costs that are weighed together have no parts.
struct PairCost {
  float sum, join_cost = -1.0f, target_cost = -1.0f;
};
PairCost ComputeDynamicCost(const DynamicWeights& weights, int num_join_features,
                            const Eigen::Ref<const Eigen::VectorXf>& costs);
// For costs that aren't negative.
PairCost ComputeDynamicCovCost(const DynamicWeights& weights,
                               const Eigen::Ref<const Eigen::VectorXf>& costs);

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_DYNAMIC_DYNAMIC_WEIGHTS_H_
