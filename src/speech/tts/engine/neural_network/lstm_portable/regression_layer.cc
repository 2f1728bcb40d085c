#include "speech/tts/engine/neural_network/lstm_portable/regression_layer.h"

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/lstm_portable/activation.h"

namespace lstm_portable {

using Eigen::MatrixXf;

double RegressionLayer::NumValues(double steps) const {
  const Connection& first = in_connections_[0];
  return 2 * steps * first.source->num_output_units(first.source_endpoint);
}

bool RegressionLayer::GetParameters(std::vector<Parameter>* /*parameters*/) const {
  SOFT_CHECK_CMP_MSG(in_connections_.size(), 2, ==, "Sources of layer " << name());
  const auto units = [this](int i) {
    return in_connections_[i].source->num_output_units(in_connections_[i].source_endpoint);
  };
  SOFT_CHECK_CMP_MSG(units(0), units(1), ==, "Sources of layer " << name());
  SOFT_CHECK_CMP_MSG(units(0), 0, >, "Sources of layer " << name());
  return IsKnownActivation(spec_.activation());
}

void RegressionLayer::ForwardPass() {
  const auto input = [this](const Connection& connection) {
    MatrixXf values = ToDense(connection.source->OutputActivations(connection.source_endpoint));
    Activate(spec_.activation(), values);
    return values;
  };
  first_input_ = input(in_connections_[0]);
  second_input_ = input(in_connections_[1]);
}

Oneof RegressionLayer::OutputActivations(const std::string& /*endpoint*/) const {
  LOG(FATAL) << "Layer " << name() << " has no output.";
  return {};
}

void RegressionLayer::BackwardPass() {
  const float multiplier = spec_.GetExtension(RegressionLayerSpec::ext).loss_multiplier();
  const auto add_error = [&](const Connection& connection, const MatrixXf& own,
                             const MatrixXf& other) {
    MatrixXf error = multiplier * (own - other);
    Gradient(spec_.activation(), own, error);
    AddError(connection, error);
  };
  add_error(in_connections_[0], first_input_, second_input_);
  add_error(in_connections_[1], second_input_, first_input_);
}

}  // namespace lstm_portable
