#include "speech/tts/engine/neural_network/lstm_portable/layer.h"

#include <utility>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/lstm_portable/activation.h"
#include "speech/tts/engine/neural_network/lstm_portable/matrix_product.h"

namespace lstm_portable {

using Eigen::MatrixXf;

int Layer::num_output_units(const std::string& endpoint) const {
  return endpoint == kDefaultOutputEndpoint ? spec_.num_units() : 0;
}

void Layer::ConnectFrom(Layer* source, const std::string& source_endpoint,
                        const std::string& own_endpoint) {
  in_connections_.push_back({source, source_endpoint, own_endpoint});
  source->receivers_.push_back(this);
}

const std::string& Layer::shared_name() const {
  return spec_.has_shared_name() ? spec_.shared_name() : spec_.name();
}

std::string Layer::param_name(const std::string& parameter) const {
  return shared_name() + "_" + parameter;
}

std::string Layer::param_name(const Connection& connection) const {
  std::string name = shared_name();
  if (connection.own_endpoint != kDefaultInputEndpoint) name += "." + connection.own_endpoint;
  name += "_" + connection.source->shared_name();
  if (connection.source_endpoint != kDefaultOutputEndpoint) {
    name += "." + connection.source_endpoint;
  }
  return name;
}

bool Layer::GetParameters(std::vector<Parameter>* parameters) const {
  return IsKnownActivation(spec_.activation()) && GetWeights(parameters);
}

bool Layer::GetWeights(std::vector<Parameter>* parameters) const {
  SOFT_CHECK_MSG(!in_connections_.empty(), "Nothing leads to layer " << name());
  for (const Connection& connection : in_connections_) {
    const int cols = connection.source->num_output_units(connection.source_endpoint);
    SOFT_CHECK_MSG(cols > 0, "Unknown endpoint: " << connection.source_endpoint);
    parameters->push_back(NewParameter(param_name(connection), num_input_units(), cols));
  }
  return true;
}

Layer::Parameter Layer::NewParameter(const std::string& name, int rows, int cols) const {
  Parameter parameter = {name, rows, cols, {}};
  if (spec_.has_weights_spec()) parameter.initial_values.push_back(spec_.weights_spec());
  return parameter;
}

bool Layer::IsZeroInput(size_t column) const {
  return column < zero_input_columns_->size() && (*zero_input_columns_)[column];
}

void Layer::ResetForNewSequence(int steps) {
  batch_size_ = steps == 0 ? model_->batch_size() : 1;
  unclocked_bptt_steps_ = steps == 0 ? model_->bptt_steps() : steps;
  const int period = spec_.clock_period();
  bptt_steps_ = unclocked_bptt_steps_ / period + (unclocked_bptt_steps_ % period != 0);
}

void Layer::ForwardPass() {
  y_ = CalculateInput();
  Activate(spec_.activation(), y_);
}

MatrixXf Layer::CalculateInput() const {
  MatrixXf sum = MatrixXf::Zero(num_input_units(), unclocked_bptt_steps_ * batch_size_);
  for (const Connection& connection : in_connections_) {
    const MatrixXf& weights = model_->param(param_name(connection));
    const auto add = [&](const auto& values) { AddProduct(weights, values, sum); };
    std::visit(add, connection.source->OutputActivations(connection.source_endpoint));
  }
  if (spec_.clock_period() != 1) {
    MatrixXf computed(sum.rows(), bptt_steps_ * batch_size_);
    for (int t = 0; t < bptt_steps_; ++t) {
      computed.middleCols(t * batch_size_, batch_size_) =
          sum.middleCols(t * spec_.clock_period() * batch_size_, batch_size_);
    }
    sum = std::move(computed);
  }
  if (spec_.backwards()) sum.rowwise().reverseInPlace();
  return sum;
}

MatrixXf Layer::ToNetworkColumns(MatrixXf values) const {
  CHECK_EQ(values.cols(), bptt_steps_ * batch_size_) << " in layer " << name();
  if (spec_.clock_period() != 1) {
    MatrixXf held(values.rows(), unclocked_bptt_steps_ * batch_size_);
    for (int t = 0; t < unclocked_bptt_steps_; ++t) {
      held.middleCols(t * batch_size_, batch_size_) =
          values.middleCols(t / spec_.clock_period() * batch_size_, batch_size_);
    }
    values = std::move(held);
  }
  if (spec_.backwards()) values.rowwise().reverseInPlace();
  return values;
}

Oneof Layer::OutputActivations(const std::string& endpoint) const {
  CHECK_EQ(endpoint, kDefaultOutputEndpoint);
  return ToNetworkColumns(y_);
}

}  // namespace lstm_portable
