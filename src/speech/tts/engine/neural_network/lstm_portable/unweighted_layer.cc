#include "speech/tts/engine/neural_network/lstm_portable/unweighted_layer.h"

#include "speech/portable/compat/logging.h"

namespace lstm_portable {

bool UnweightedLayer::HasOneSource() const {
  SOFT_CHECK_CMP_MSG(in_connections_.size(), 1, ==, "Sources of layer " << name());
  SOFT_CHECK_CMP_MSG(spec_.clock_period(), 1, ==, "Layer " << name());
  return true;
}

bool UnweightedLayer::GetIdentity(std::vector<Parameter>* parameters) const {
  SOFT_CHECK(spec_.activation() == ACTIVATION_LINEAR);
  if (!HasOneSource() || !GetWeights(parameters)) return false;
  parameters->back().is_identity = true;
  return true;
}

bool UnweightedLayer::CheckSource() const {
  if (!HasOneSource()) return false;
  const Connection& connection = in_connections_[0];
  SOFT_CHECK_CMP_MSG(connection.source->num_output_units(connection.source_endpoint),
                     num_input_units(), ==, "Layer " << name());
  return true;
}

Eigen::MatrixXf UnweightedLayer::SourceOutput() const {
  const Connection& connection = in_connections_[0];
  return ToDense(connection.source->OutputActivations(connection.source_endpoint));
}

}  // namespace lstm_portable
