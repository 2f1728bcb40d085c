#include "speech/tts/engine/neural_network/lstm_portable/lstm_layer.h"

#include <algorithm>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/lstm_portable/activation.h"
#include "speech/tts/engine/neural_network/lstm_portable/matrix_product.h"

namespace lstm_portable {
namespace {

using Eigen::MatrixXf;

// The blocks of x.
constexpr int kOutputGate = 0, kCellInput = 1, kForgetGate = 2, kInputGate = 3;

}  // namespace

struct LSTMLayer::Weights {
  const MatrixXf &w_mh, &w_lc, &w_fc, &w_oc;
  const MatrixXf* w_ph;  // null without a projection
};

LSTMLayer::LSTMLayer(const LayerSpec& spec, const LayerContext& context)
    : Layer(spec, context),
      lstm_spec_(spec.GetExtension(LSTMLayerSpec::ext)),
      num_cells_(spec.num_units()),
      num_recurrent_units_(std::max(0, lstm_spec_.num_recurrent_units())),
      feedback_(has_projection() ? projections_ : cell_outputs_) {}

int LSTMLayer::num_output_units(const std::string& endpoint) const {
  if (endpoint == "recurrent") return num_recurrent_units_;
  const bool has_cells =
      endpoint == kDefaultOutputEndpoint || endpoint == "state" || endpoint == "state_activation";
  return has_cells ? num_cells_ : 0;
}

double LSTMLayer::NumValues(double steps) const {
  return steps * (7.0 * num_cells_ + num_recurrent_units_);
}

bool LSTMLayer::GetParameters(std::vector<Parameter>* parameters) const {
  for (const ActivationType type :
       {lstm_spec_.gate_activation(), lstm_spec_.cell_input_activation(),
        lstm_spec_.cell_output_activation(), lstm_spec_.projection_activation()}) {
    if (!IsKnownActivation(type)) return false;
  }
  if (!GetWeights(parameters)) return false;

  Parameter w_mh = NewParameter(param_name("w_mh"), 4 * num_cells_,
                                has_projection() ? num_recurrent_units_ : num_cells_);
  if (spec_.has_weights_spec() || lstm_spec_.has_output_gate_weights_spec()) {
    const auto choose = [this](bool is_set, const RandomMatrixSpec& own) {
      return is_set ? own : DefaultRandomMatrixSpec();
    };
    const LSTMLayerSpec& spec = lstm_spec_;
    w_mh.initial_values = {
        choose(spec.has_output_gate_weights_spec(), spec.output_gate_weights_spec()),
        choose(spec.has_input_weights_spec(), spec.input_weights_spec()),
        choose(spec.has_forget_gate_weights_spec(), spec.forget_gate_weights_spec()),
        choose(spec.has_input_gate_weights_spec(), spec.input_gate_weights_spec())};
  }
  parameters->push_back(w_mh);
  if (has_projection()) {
    Parameter w_ph = NewParameter(param_name("w_ph"), num_recurrent_units_, num_cells_);
    if (lstm_spec_.has_recurrent_weights_spec()) {
      w_ph.initial_values = {lstm_spec_.recurrent_weights_spec()};
    }
    parameters->push_back(w_ph);
  }
  for (const char* peephole : {"w_lc", "w_oc", "w_fc"}) {
    parameters->push_back(NewParameter(param_name(peephole), num_cells_, 1));
  }
  return true;
}

void LSTMLayer::ResetForNewSequence(int steps) {
  Layer::ResetForNewSequence(steps);
  for (StepMatrix* values : {&cell_states_, &cell_state_activations_, &cell_outputs_}) {
    values->Reset(num_cells_, batch_size_, bptt_steps_);
  }
  projections_.Reset(num_recurrent_units_, batch_size_, bptt_steps_);
}

LSTMLayer::Weights LSTMLayer::GetStepWeights() const {
  return {param("w_mh"), param("w_lc"), param("w_fc"), param("w_oc"),
          has_projection() ? &param("w_ph") : nullptr};
}

void LSTMLayer::ForwardPass() {
  gates_ = CalculateInput();
  const Weights weights = GetStepWeights();
  for (int t = 1; t <= bptt_steps_; ++t) {
    if (IsHeld(t)) {
      RepeatStep(t);
    } else {
      ComputeStep(t, weights);
    }
  }
}

void LSTMLayer::ComputeStep(int t, const Weights& weights) {
  auto x = gates_.middleCols((t - 1) * batch_size_, batch_size_);
  const auto block = [&](int index) { return x.middleRows(index * num_cells_, num_cells_); };
  auto input_gate = block(kInputGate), forget_gate = block(kForgetGate),
       cell_input = block(kCellInput), output_gate = block(kOutputGate);
  const auto previous_cells = cell_states_.step(t - 1);
  auto cells = cell_states_.step(t), cell_activations = cell_state_activations_.step(t),
       outputs = cell_outputs_.step(t), projections = projections_.step(t);

  AddProduct(weights.w_mh, feedback_.step(t - 1), x);
  input_gate += weights.w_lc.col(0).asDiagonal() * previous_cells;
  Activate(lstm_spec_.gate_activation(), input_gate);
  forget_gate += weights.w_fc.col(0).asDiagonal() * previous_cells;
  Activate(lstm_spec_.gate_activation(), forget_gate);
  Activate(lstm_spec_.cell_input_activation(), cell_input);
  cells = (input_gate.cwiseProduct(cell_input) + forget_gate.cwiseProduct(previous_cells))
              .cwiseMax(-lstm_spec_.cell_limit())
              .cwiseMin(lstm_spec_.cell_limit());

  output_gate += weights.w_oc.col(0).asDiagonal() * cells;
  Activate(lstm_spec_.gate_activation(), output_gate);
  cell_activations = cells;
  Activate(lstm_spec_.cell_output_activation(), cell_activations);
  outputs = output_gate.cwiseProduct(cell_activations);

  if (weights.w_ph != nullptr) {
    projections.setZero();
    AddProduct(*weights.w_ph, outputs, projections);
    Activate(lstm_spec_.projection_activation(), projections);
  }
}

void LSTMLayer::RepeatStep(int t) {
  gates_.middleCols((t - 1) * batch_size_, batch_size_) =
      gates_.middleCols((t - 2) * batch_size_, batch_size_);
  for (StepMatrix* values :
       {&cell_states_, &cell_state_activations_, &cell_outputs_, &projections_}) {
    values->step(t) = values->step(t - 1);
  }
}

void LSTMLayer::UpdateSequence(int column, bool reset) {
  cell_states_.UpdateSequence(column, reset);
  feedback_.UpdateSequence(column, reset);
}

Oneof LSTMLayer::OutputActivations(const std::string& endpoint) const {
  const auto gate = [this](int index) {
    return ToNetworkColumns(gates_.middleRows(index * num_cells_, num_cells_));
  };
  if (endpoint == "input_gate") return gate(kInputGate);
  if (endpoint == "forget_gate") return gate(kForgetGate);
  if (endpoint == "output_gate") return gate(kOutputGate);
  if (endpoint == "state") return ToNetworkColumns(cell_states_.pass());
  if (endpoint == "state_activation") return ToNetworkColumns(cell_state_activations_.pass());
  if (endpoint == "recurrent") return ToNetworkColumns(projections_.pass());
  CHECK(endpoint == kDefaultOutputEndpoint) << "Unknown endpoint: " << endpoint;
  return ToNetworkColumns(cell_outputs_.pass());
}

void LSTMLayer::SetDenseOutput(const std::string& endpoint, const MatrixXf& values) {
  CHECK(endpoint == kDefaultOutputEndpoint || endpoint == "recurrent")
      << "Unknown endpoint: " << endpoint;
  (endpoint == "recurrent" ? projections_ : cell_outputs_).SetPass(values);
}

// From the last step to the first, each adds to the errors of the one before it.
void LSTMLayer::BackwardPass() {
  MatrixXf cell_errors = TakeError("state"), output_errors = TakeError(kDefaultOutputEndpoint);
  projection_errors_ = TakeError("recurrent");
  MatrixXf& feedback_errors = has_projection() ? projection_errors_ : output_errors;
  gate_errors_.resize(4 * num_cells_, bptt_steps_ * batch_size_);
  const Weights weights = GetStepWeights();
  const MatrixXf through_feedback = weights.w_mh.transpose();
  const MatrixXf through_projection = has_projection() ? weights.w_ph->transpose() : MatrixXf();
  for (int t = bptt_steps_; t > 0; --t) {
    const auto step = [this](MatrixXf& errors, int t) {
      return errors.middleCols((t - 1) * batch_size_, batch_size_);
    };
    auto outputs = step(output_errors, t), cells = step(cell_errors, t);
    if (has_projection()) {
      auto projections = step(projection_errors_, t);
      Gradient(lstm_spec_.projection_activation(), projections_.step(t), projections);
      AddProduct(through_projection, projections, outputs);
    }
    ComputeGateErrors(t, weights, outputs, cells);
    if (t == 1) break;
    const auto gates = step(gate_errors_, t), gate_values = step(gates_, t);
    const auto block = [this](const auto& values, int index) {
      return values.middleRows(index * num_cells_, num_cells_);
    };
    AddProduct(through_feedback, gates, step(feedback_errors, t - 1));
    step(cell_errors, t - 1) += block(gate_values, kForgetGate).cwiseProduct(cells) +
                                weights.w_fc.col(0).asDiagonal() * block(gates, kForgetGate) +
                                weights.w_lc.col(0).asDiagonal() * block(gates, kInputGate);
  }
  SetInputError(gate_errors_);
}

void LSTMLayer::ComputeGateErrors(int t, const Weights& weights,
                                  const Eigen::Ref<const MatrixXf>& output_errors,
                                  Eigen::Ref<MatrixXf> cell_errors) {
  const int column = (t - 1) * batch_size_;
  const auto value = [&](int index) {
    return gates_.block(index * num_cells_, column, num_cells_, batch_size_);
  };
  const auto set_error = [&](int index, ActivationType activation, const auto& error) {
    auto block = gate_errors_.block(index * num_cells_, column, num_cells_, batch_size_);
    block = error;
    Gradient(activation, value(index), block);
    return block;
  };
  const ActivationType gate = lstm_spec_.gate_activation();
  const auto cell_activations = cell_state_activations_.step(t);

  const auto output_gate =
      set_error(kOutputGate, gate, output_errors.cwiseProduct(cell_activations));
  MatrixXf through_output = output_errors.cwiseProduct(value(kOutputGate));
  Gradient(lstm_spec_.cell_output_activation(), cell_activations, through_output);
  cell_errors += through_output + weights.w_oc.col(0).asDiagonal() * output_gate;

  set_error(kCellInput, lstm_spec_.cell_input_activation(),
            cell_errors.cwiseProduct(value(kInputGate)));
  set_error(kForgetGate, gate, cell_errors.cwiseProduct(cell_states_.step(t - 1)));
  set_error(kInputGate, gate, cell_errors.cwiseProduct(value(kCellInput)));

  if (const float limit = lstm_spec_.cell_gradient_limit(); limit > 0) {
    auto errors = gate_errors_.middleCols(column, batch_size_);
    errors = errors.cwiseMax(-limit).cwiseMin(limit);
  }
}

void LSTMLayer::UpdateWeights(const WeightUpdate& update) const {
  if (!spec_.constant_weights()) {
    const float rate = spec_.learning_rate_multiplier();
    const auto errors = [this](int index) {
      return gate_errors_.middleRows(index * num_cells_, num_cells_);
    };
    const auto update_peephole = [&](const char* name, int gate, const auto& cells) {
      update(param_name(name), rate * errors(gate).cwiseProduct(cells).rowwise().sum());
    };
    update(param_name("w_mh"), rate * lstm_spec_.recurrent_learning_rate_multiplier() *
                                   Product(gate_errors_, feedback_.previous().transpose()));
    if (has_projection()) {
      update(param_name("w_ph"), rate * lstm_spec_.projection_learning_rate_multiplier() *
                                     Product(projection_errors_, cell_outputs_.pass().transpose()));
    }
    update_peephole("w_lc", kInputGate, cell_states_.previous());
    update_peephole("w_oc", kOutputGate, cell_states_.pass());
    update_peephole("w_fc", kForgetGate, cell_states_.previous());
  }
  Layer::UpdateWeights(update);
}

void LSTMLayer::SaveMemoryState(MemoryState* states) const {
  InsertOrDie(states, shared_name() + (has_projection() ? ".b_p" : ".cell_outputs"),
              MatrixXf(feedback_.step(0)));
  InsertOrDie(states, shared_name() + ".sc", MatrixXf(cell_states_.step(0)));
}

void LSTMLayer::LoadMemoryState(const MemoryState& states) {
  feedback_.SetState(
      FindOrDie(states, shared_name() + (has_projection() ? ".b_p" : ".cell_outputs")));
  cell_states_.SetState(FindOrDie(states, shared_name() + ".sc"));
}

}  // namespace lstm_portable
