// Optimizer: how training changes parameters.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_OPTIMIZER_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_OPTIMIZER_H_

#include <Eigen/Core>
#include <string>
#include <unordered_map>

#include "speech/tts/engine/neural_network/lstm_portable/model.pb.h"

namespace lstm_portable {

// Takes steps against the gradient. Its options are independent of each other:
//
//   gradient_limit, weight_limit   above 0: keeps gradients or weights between -10 and 10
//   adagrad_options                takes smaller steps for values that have changed much
//   regularizer_options            pulls weights toward 0 or those of a reference model
//   momentum_options               goes on in the direction of earlier steps
class Optimizer {
 public:
  explicit Optimizer(const OptimizerSpec& spec) : spec_(spec) {}

  float learning_rate() const { return learning_rate_; }
  void set_learning_rate(float learning_rate) { learning_rate_ = learning_rate; }

  // Changes the parameter `name` by one step. `reference` has the values that the regularizer pulls
  // it to; null stands for 0.
  void Update(const std::string& name, Eigen::MatrixXf gradient, const Eigen::MatrixXf* reference,
              Eigen::MatrixXf* weights);

 private:
  const OptimizerSpec spec_;
  float learning_rate_ = 0;
  // By the parameter's name: sums of squared gradients, and the last steps.
  std::unordered_map<std::string, Eigen::MatrixXf> adagrad_accumulators_, momentum_velocities_;
};

}  // namespace lstm_portable

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_OPTIMIZER_H_
