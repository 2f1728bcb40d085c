#include "speech/tts/engine/neural_network/lstm_portable/layer_kinds.h"

#include "speech/tts/engine/neural_network/lstm_portable/aligner_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/context_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/convolution_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/ctc_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/dropout_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/input_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/lstm_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/multi_distribution_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/output_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/pooling_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/recurrent_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/regression_layer.h"
#include "speech/tts/engine/neural_network/lstm_portable/stacking_layer.h"

namespace lstm_portable {
namespace {

std::unique_ptr<Layer> NewOutputLayer(const LayerSpec& spec, const LayerContext& context) {
  const OutputLayerSpec& output_spec = spec.GetExtension(OutputLayerSpec::ext);
  if (output_spec.HasExtension(MultiDistributionLayerSpec::ext)) {
    return std::make_unique<MultiDistributionLayer>(spec, context);
  }
  if (output_spec.HasExtension(CTCLayerSpec::ext)) {
    return std::make_unique<CTCLayer>(spec, context);
  }
  if (output_spec.HasExtension(AlignerLayerSpec::ext)) {
    return std::make_unique<AlignerLayer>(spec, context);
  }
  if (output_spec.HasExtension(RecurrentOutputLayerSpec::ext)) {
    return std::make_unique<RecurrentOutputLayer>(spec, context);
  }
  return std::make_unique<OutputLayer>(spec, context);
}

}  // namespace

std::unique_ptr<Layer> NewLayer(const LayerSpec& spec, const LayerContext& context) {
  const auto is = [&](const auto& kind) { return spec.HasExtension(kind); };
  if (is(InputLayerSpec::ext)) return std::make_unique<InputLayer>(spec, context);
  if (is(OutputLayerSpec::ext)) return NewOutputLayer(spec, context);
  if (is(LSTMLayerSpec::ext)) return std::make_unique<LSTMLayer>(spec, context);
  if (is(RecurrentLayerSpec::ext)) return std::make_unique<RecurrentLayer>(spec, context);
  if (is(ContextLayerSpec::ext)) return std::make_unique<ContextLayer>(spec, context);
  if (is(ConvolutionLayerSpec::ext)) return std::make_unique<ConvolutionLayer>(spec, context);
  if (is(RegressionLayerSpec::ext)) return std::make_unique<RegressionLayer>(spec, context);
  if (is(DropoutLayerSpec::ext)) return std::make_unique<DropoutLayer>(spec, context);
  if (is(PoolingLayerSpec::ext)) return std::make_unique<PoolingLayer>(spec, context);
  if (is(StackingLayerSpec::ext)) return std::make_unique<StackingLayer>(spec, context);
  return std::make_unique<Layer>(spec, context);
}

}  // namespace lstm_portable
