#include "speech/tts/engine/neural_network/lstm_portable/optimizer.h"

#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace lstm_portable {
namespace {

using Eigen::MatrixXf;

TEST(Optimizer, Steps) {
  const struct {
    std::string options;
    bool has_reference;
    std::vector<float> gradients;
    float weight;  // after them, from 1, with a learning rate of 0.5
  } cases[] = {
      {"", false, {2}, 0},
      {"gradient_limit: 0.5", false, {7}, -2.5f},
      {"gradient_limit: 0.5", false, {12}, -4},
      {"weight_limit: 0.5", false, {-100}, 10},
      {"adagrad_options { initial_accumulator_value: 7 }", false, {3, 3}, 0.325f},
      {"adagrad_options { initial_accumulator_value: 0 }", false, {0, 2}, 0.5f},
      {"momentum_options { momentum: 0.5 }", false, {2, 0, 0}, -0.75f},
      {"regularizer_options { l2_regularizer_rate: 0.2 }", false, {0, 1}, 0.31f},
      {"regularizer_options { l2_regularizer_rate: 0.2 }", true, {0}, 1.3f},  // toward 4
  };
  for (const auto& test : cases) {
    OptimizerSpec spec;
    ASSERT_TRUE(google::protobuf::TextFormat::ParseFromString(test.options, &spec));
    Optimizer optimizer(spec);
    optimizer.set_learning_rate(0.5f);
    const MatrixXf reference = MatrixXf::Constant(1, 2, 4);
    MatrixXf weights = MatrixXf::Ones(1, 2);
    for (const float gradient : test.gradients) {
      optimizer.Update("w", MatrixXf::Constant(1, 2, gradient),
                       test.has_reference ? &reference : nullptr, &weights);
    }
    EXPECT_TRUE(weights.isApproxToConstant(test.weight, 1e-5f)) << test.options << ": " << weights;
  }
}

}  // namespace
}  // namespace lstm_portable
