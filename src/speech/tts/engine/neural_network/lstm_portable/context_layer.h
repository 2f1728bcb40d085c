// ContextLayer: shows the layers behind it several steps at a time.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_CONTEXT_LAYER_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_CONTEXT_LAYER_H_

#include <Eigen/Core>
#include <string>
#include <vector>

#include "speech/tts/engine/neural_network/lstm_portable/unweighted_layer.h"

namespace lstm_portable {

// Gives the input as it was so many steps ago, for each of some delays, one block of rows below the
// other. Before the start of a sequence it was zero.
class ContextLayer : public UnweightedLayer {
 public:
  ContextLayer(const LayerSpec& spec, const LayerContext& context);

  int num_output_units(const std::string& endpoint) const override;
  bool GetParameters(std::vector<Parameter>* parameters) const override;
  void ResetForNewSequence(int steps) override;
  void ForwardPass() override;
  void UpdateSequence(int column, bool reset) override;
  void BackwardPass() override;
  void SaveMemoryState(MemoryState* states) const override;
  void LoadMemoryState(const MemoryState& states) override;

 private:
  // The first column of the inputs that a delay shows.
  int FirstColumn(int delay) const { return (delays_.back() - delay) * batch_size_; }

  const ContextLayerSpec context_spec_;
  std::vector<int> delays_;  // increasing
  // Those of the pass, and before them as many steps as the longest delay.
  Eigen::MatrixXf inputs_;
};

}  // namespace lstm_portable

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_CONTEXT_LAYER_H_
