#include "speech/tts/engine/neural_network/lstm_portable/layer.h"

#include <algorithm>
#include <utility>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/lstm_portable/activation.h"
#include "speech/tts/engine/neural_network/lstm_portable/matrix_product.h"

namespace lstm_portable {

using Eigen::MatrixXf;

MatrixXf ToDense(Oneof values) {
  return std::visit([](auto& matrix) { return MatrixXf(std::move(matrix)); }, values);
}

int Layer::num_output_units(const std::string& endpoint) const {
  return endpoint == kDefaultOutputEndpoint ? spec_.num_units() : 0;
}

double Layer::NumValues(double steps) const {
  const auto [padding, stride] = pace();
  const double output_steps = (steps + padding) / stride + 1;  // a part of a step counts as one
  return steps * num_input_units() + output_steps * num_output_units(kDefaultOutputEndpoint);
}

std::string Layer::ConnectFrom(Layer* source, const std::string& source_endpoint,
                               const std::string& own_endpoint) {
  in_connections_.push_back({source, source_endpoint, own_endpoint});
  source->receivers_.push_back(this);
  return param_name(in_connections_.back());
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

std::vector<std::string> Layer::GetConnectionsFrom(const Layer* source,
                                                   const std::string& source_endpoint) const {
  std::vector<std::string> names;
  for (const Connection& connection : in_connections_) {
    if (connection.source == source && connection.source_endpoint == source_endpoint) {
      names.push_back(param_name(connection));
    }
  }
  return names;
}

std::vector<std::string> Layer::GetInternalParameters() const {
  std::vector<Parameter> parameters;
  GetParameters(&parameters);
  std::vector<std::string> names;
  for (const Parameter& parameter : parameters) {
    const bool is_weight =
        parameter.name == param_name("bias") ||
        std::any_of(in_connections_.begin(), in_connections_.end(), [&](const auto& connection) {
          return param_name(connection) == parameter.name;
        });
    if (!is_weight) names.push_back(parameter.name);
  }
  return names;
}

bool Layer::GetWeights(std::vector<Parameter>* parameters) const {
  SOFT_CHECK_MSG(!in_connections_.empty() || has_bias_, "Nothing leads to layer " << name());
  for (const Connection& connection : in_connections_) {
    const int cols = connection.source->num_output_units(connection.source_endpoint);
    SOFT_CHECK_MSG(cols > 0, "Unknown endpoint: " << connection.source_endpoint);
    parameters->push_back(NewParameter(param_name(connection), num_input_units(), cols));
  }
  if (has_bias_) parameters->push_back(NewParameter(param_name("bias"), num_input_units(), 1));
  return true;
}

Layer::Parameter Layer::NewParameter(const std::string& name, int rows, int cols) const {
  Parameter parameter = {name, rows, cols, {}};
  if (spec_.has_weights_spec()) parameter.initial_values.push_back(spec_.weights_spec());
  return parameter;
}

RandomMatrixSpec Layer::DefaultRandomMatrixSpec() const {
  return spec_.has_weights_spec() ? spec_.weights_spec() : model_->model_spec().weights_spec();
}

bool Layer::IsZeroInput(size_t column) const {
  return column < zero_input_columns_->size() && (*zero_input_columns_)[column];
}

void Layer::ResetForNewSequence(int steps) {
  batch_size_ = steps == 0 ? model_->batch_size() : 1;
  if (!in_connections_.empty()) {
    unclocked_bptt_steps_ = in_connections_[0].source->num_output_steps();
  } else {
    unclocked_bptt_steps_ = steps == 0 ? model_->bptt_steps() : steps;
  }
  const int period = spec_.clock_period();
  bptt_steps_ = unclocked_bptt_steps_ / period + (unclocked_bptt_steps_ % period != 0);
}

int Layer::num_output_steps() const {
  const auto [padding, stride] = pace();
  return (unclocked_bptt_steps_ + padding + stride - 1) / stride;
}

void Layer::ForwardPass() {
  y_ = CalculateInput();
  Activate(spec_.activation(), y_);
}

MatrixXf Layer::CalculateInput() const {
  MatrixXf sum = MatrixXf::Zero(num_input_units(), unclocked_bptt_steps_ * batch_size_);
  if (has_bias_) sum.colwise() += param("bias").col(0);
  for (const Connection& connection : in_connections_) {
    const auto add = [&](const auto& values) {
      CHECK_EQ(values.cols(), sum.cols()) << " steps arrive at layer " << name();
      AddProduct(weights(connection), values, sum);
    };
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

MatrixXf Layer::ToOwnColumns(MatrixXf errors) const {
  if (spec_.backwards()) errors.rowwise().reverseInPlace();
  if (spec_.clock_period() == 1) return errors;
  MatrixXf sum = MatrixXf::Zero(errors.rows(), bptt_steps_ * batch_size_);
  for (int t = 0; t < unclocked_bptt_steps_; ++t) {
    sum.middleCols(t / spec_.clock_period() * batch_size_, batch_size_) +=
        errors.middleCols(t * batch_size_, batch_size_);
  }
  return sum;
}

Oneof Layer::OutputActivations(const std::string& endpoint) const {
  CHECK_EQ(endpoint, kDefaultOutputEndpoint);
  return ToNetworkColumns(y_);
}

void Layer::SetDenseOutput(const std::string& endpoint, const MatrixXf& values) {
  CHECK_EQ(endpoint, kDefaultOutputEndpoint);
  CHECK_EQ(values.rows(), y_.rows());
  CHECK_EQ(values.cols(), y_.cols());
  y_ = values;
}

void Layer::BackwardPass() {
  MatrixXf error = TakeError(kDefaultOutputEndpoint);
  Gradient(spec_.activation(), y_, error);
  SetInputError(std::move(error));
}

MatrixXf Layer::TakeError(const std::string& endpoint) {
  const auto arrived = output_errors_.extract(endpoint);
  if (arrived) return ToOwnColumns(std::move(arrived.mapped()));
  return ToOwnColumns(MatrixXf::Zero(num_output_units(endpoint), num_output_steps() * batch_size_));
}

// An input that the layer skipped has no error.
void Layer::SetInputError(MatrixXf error) {
  if (spec_.backwards()) error.rowwise().reverseInPlace();
  if (spec_.clock_period() == 1) {
    input_error_ = std::move(error);
  } else {
    input_error_.setZero(error.rows(), unclocked_bptt_steps_ * batch_size_);
    for (int t = 0; t < bptt_steps_; ++t) {
      input_error_.middleCols(t * spec_.clock_period() * batch_size_, batch_size_) =
          error.middleCols(t * batch_size_, batch_size_);
    }
  }
  for (const Connection& connection : in_connections_) {
    if (!connection.source->NeedsErrors()) continue;
    AddError(connection, Product(weights(connection).transpose(), input_error_));
  }
}

void Layer::AddError(const Connection& connection, const MatrixXf& error) {
  if (!connection.source->NeedsErrors()) return;
  MatrixXf& sum = connection.source->output_errors_[connection.source_endpoint];
  if (sum.size() == 0) {
    sum = error;
  } else {
    sum += error;
  }
}

void Layer::UpdateWeights(const WeightUpdate& update) const {
  const float rate = spec_.learning_rate_multiplier();
  for (const Connection& connection : in_connections_) {
    const auto send = [&](const auto& values) {
      update(param_name(connection), rate * Product(input_error_, values.transpose()));
    };
    std::visit(send, connection.source->OutputActivations(connection.source_endpoint));
  }
  if (has_bias_) update(param_name("bias"), rate * input_error_.rowwise().sum());
}

}  // namespace lstm_portable
