// A whole sequence through a network of either kind. Both take and give a column for each step.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_RUN_SEQUENCE_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_RUN_SEQUENCE_H_

#include <Eigen/Core>
#include <utility>

#include "speech/lstm/lstm_network_cpu.h"
#include "speech/tts/engine/neural_network/lstm_portable/neural_network.h"

namespace lstm_portable {

inline Eigen::MatrixXf RunSequence(const Model& model, Oneof input) {
  const auto network = NeuralNetwork::Create(&model);
  network->ResetForNewSequence(std::visit([](const auto& x) { return x.cols(); }, input));
  network->SetInput(std::move(input));
  network->ForwardPass();
  return network->DenseOutput();
}

inline Eigen::MatrixXf RunFrames(portable_lstm::LstmNetworkCpu* network,
                                 const Eigen::MatrixXf& input) {
  Eigen::MatrixXf output(network->GetOutputCount(), input.cols());
  network->ClearState();
  for (Eigen::Index t = 0; t < input.cols(); ++t) {
    Eigen::VectorXf::Map(network->GetInputBuffer(0), input.rows()) = input.col(t);
    network->Compute();
    output.col(t) = Eigen::VectorXf::Map(network->GetOutputBuffer(0), output.rows());
  }
  return output;
}

}  // namespace lstm_portable

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_RUN_SEQUENCE_H_
