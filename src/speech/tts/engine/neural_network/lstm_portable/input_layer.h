// Layers that compute nothing and only hold an output for others.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_INPUT_LAYER_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_INPUT_LAYER_H_

#include <string>
#include <vector>

#include "speech/tts/engine/neural_network/lstm_portable/layer.h"

namespace lstm_portable {

// An input of the network. With `constant_activation` it repeats a column in place of those
// after it that are entirely zero.
class InputLayer : public Layer {
 public:
  using Layer::Layer;

  void SetOutput(Oneof values);

  bool GetParameters(std::vector<Parameter>* /*parameters*/) const override { return true; }
  // Ends the process unless the output has the right size.
  void ForwardPass() override;
  Oneof OutputActivations(const std::string& endpoint) const override;

 private:
  Oneof output_;
};

// Gives 1 in every column, so that its weights are what the receiving layer adds to each.
class BiasLayer : public InputLayer {
 public:
  using InputLayer::InputLayer;

  void ResetForNewSequence(int steps) override;
};

}  // namespace lstm_portable

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_INPUT_LAYER_H_
