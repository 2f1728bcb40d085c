// RegressionLayer: makes two parts of a network agree.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_REGRESSION_LAYER_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_REGRESSION_LAYER_H_

#include <Eigen/Core>
#include <string>
#include <vector>

#include "speech/tts/engine/neural_network/lstm_portable/layer.h"

namespace lstm_portable {

// Has two sources and no output. The loss is half the squared difference of their outputs, after
// the activation function, times `loss_multiplier`.
class RegressionLayer : public Layer {
 public:
  using Layer::Layer;

  int num_output_units(const std::string& /*endpoint*/) const override { return 0; }
  double NumValues(double steps) const override;
  bool CanHaveBias() const override { return false; }
  bool GetParameters(std::vector<Parameter>* parameters) const override;
  void ForwardPass() override;
  Oneof OutputActivations(const std::string& endpoint) const override;
  void BackwardPass() override;
  void UpdateWeights(const WeightUpdate& /*update*/) const override {}

 private:
  Eigen::MatrixXf first_input_, second_input_;  // after the activation function
};

}  // namespace lstm_portable

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_REGRESSION_LAYER_H_
