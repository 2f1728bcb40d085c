// Networks of every kind of layer learn what lowers their loss.

#include <gmock/gmock.h>

#include <string>

#include "speech/tts/engine/neural_network/lstm_portable/test_gradients.h"

namespace lstm_portable {
namespace {

using Eigen::MatrixXf;

constexpr char kInput[] = "layer { name: 'in' num_units: 3 [PACKAGE.InputLayerSpec.ext] {} } ";
constexpr char kLinearOutput[] =
    "layer { name: 'out' num_units: 2 activation: ACTIVATION_LINEAR"
    " [PACKAGE.OutputLayerSpec.ext] { loss_function: LOSS_SQUARED_ERROR } } ";

// in -> l1 -> out
std::string Chain(const std::string& l1, const std::string& l1_endpoint = "") {
  return kInput + ("layer { name: 'l1' " + l1 + " } ") + kLinearOutput +
         "connection { from: 'in' to: 'l1' } connection { from: 'l1" + l1_endpoint +
         "' to: 'out' }";
}

TEST(Training, GradientsOfLayers) {
  const std::string layers[] = {
      "num_units: 4",
      "num_units: 4 activation: ACTIVATION_TANH clock_period: 2",
      "num_units: 4 activation: ACTIVATION_SOFTSIGN backwards: true clock_period: 3",
      "num_units: 4 activation: ACTIVATION_SOFTMAX backwards: true",
      "num_units: 4 activation: ACTIVATION_SOFTPLUS",
      "num_units: 4 activation: ACTIVATION_RECTIFIED_LINEAR",
      "num_units: 3 [PACKAGE.LSTMLayerSpec.ext] {}",
      "num_units: 3 backwards: true clock_period: 2 [PACKAGE.LSTMLayerSpec.ext] {"
      " num_recurrent_units: 2 projection_activation: ACTIVATION_TANH }",
  };
  for (const std::string& layer : layers) ExpectGradients(Chain(layer), SquaredError);
}

}  // namespace
}  // namespace lstm_portable
